import { answer, pageOf, refuse, success } from '../answers'
import { channelsOf, readAll } from '../data/channels'
import { fansOf, followAll, friendsOf, personFor, suggestionsFor } from '../data/follows'
import { areColleagues, areSchoolmates, placesOf } from '../data/profiles'
import { rankingFor, takeReward } from '../data/ranking'
import { studyReport } from '../data/studyReport'
import { type User, users } from '../users'

/** One page of people; `type` 1 leaves the colleagues of a user, 2 the schoolmates. */
function peoplePage(user: User, people: User[], fields: Record<string, any>) {
  const isMeant = [() => true, areColleagues, areSchoolmates][Number(fields.type) || 0] ?? (() => false)
  const { lists, total_page } = pageOf(
    people.filter(person => isMeant(user, person)),
    fields,
  )
  return {
    lists: lists.map(person => personFor(user, person)),
    more: (Number(fields.page) || 1) < total_page ? 1 : 0,
  }
}

const suggestions = (user: User) =>
  suggestionsFor(user).map(person => ({ ...personFor(user, person), status: 0 }))

answer('message/people', ({ user }) => success({ lists: suggestions(user) }), 'user')

answer('message/friends', ({ user, fields }) => success(peoplePage(user, friendsOf(user), fields)), 'user')

answer(
  'message/fans',
  ({ user, fields }) => {
    const { lists, more } = peoplePage(user, fansOf(user), fields)
    return success({
      lists: lists.map(fan => ({ ...fan, type: fan.type ? 2 : 1 })),
      more,
      ...(Number(fields.page) === 1 && { info: placesOf(user) }),
    })
  },
  'user',
)

answer(
  'message/people_search',
  ({ user, fields }) => {
    const found = users.filter(
      other => other !== user && other.nickname.toLowerCase().includes(String(fields.keyword).toLowerCase()),
    )
    return success(peoplePage(user, found, { page: fields.page, limit: fields.limit }))
  },
  'user',
)

answer(
  'message/follow_patch',
  ({ user, fields }) => {
    const ids = String(fields.ids ?? '')
      .split(',')
      .filter(Boolean)
    return followAll(user, ids.map(Number)) ? success() : refuse('用户不存在')
  },
  'user',
)

/** Counts come as text here. */
answer(
  'message/index',
  ({ user }) =>
    success({ lists: channelsOf(user).map(channel => ({ ...channel, num: String(channel.num) })) }),
  'user',
)

answer(
  'message/read_action',
  ({ user }) => {
    readAll(user)
    return success()
  },
  'user',
)

answer('message/ranking', ({ user, fields }) => {
  const page = Number(fields.page) || 1
  const { rows, ...rest } = rankingFor(user, Number(fields.type))
  const { lists, total_page } = pageOf<unknown>(rows, fields)
  return success({ lists, more: page < total_page ? 1 : 0, ...(page === 1 && rest) })
})

answer('message/ranking_action', ({ user }) => (takeReward(user) ? success() : refuse('奖励已领取')))

answer('message/exam_report', ({ user, fields }) =>
  success({ ...studyReport(user, fields.type === '2' ? 30 : 7), people: suggestions(user) }),
)
