/*
 * Registers answers for the timetable with its reminders and for the page about a person. Both
 * person paths find that person from `member_id` with one helper and refuse if there is nobody.
 * How much of the person's studies is sent depends on the preferences of the person, not of the
 * visitor.
 */
import { follows } from '../data/follows'
import { homeHead, writtenBy } from '../data/homePages'
import { followCode, timetableFor, toggleReminder } from '../data/lessons'
import { preferencesOf } from '../data/preferences'
import { recentStudies } from '../data/study'
import { answer, refuse, success } from '../respond'
import { sampleUser, type User, users } from '../users'

/** The app only reports here that somebody has opened the welfare centre. */
answer('other/welfare', () => success(), 'guest')

answer(
  'other/schedule',
  ({ user }) =>
    success({
      info: { subscribe: user === sampleUser ? 1 : 0, default_er_code: followCode },
      lists: timetableFor(user),
    }),
  'guest',
)

answer(
  'other/schedule_action',
  ({ fields, user }) => (toggleReminder(user, Number(fields.id)) ? success() : refuse('课程不存在')),
  'user',
)

/**
 * A missing or malformed `member_id` becomes NaN, which equals no id, so it finds nobody.
 */
const personOf = (fields: Record<string, any>) => users.find(({ id }) => id === Number(fields.member_id))

function maySeeStudies(user: User, person: User) {
  const { privacy } = preferencesOf(person)
  // Privacy 1 opens the studies to everybody and 3 to users for whom `follows` holds. With any
  // other value, only the person sees them.
  return user === person || privacy === 1 || (privacy === 3 && follows(user, person.id))
}

answer(
  'other/person',
  ({ user, fields }) => {
    const person = personOf(fields)
    if (!person) return refuse('用户不存在')
    const { info, medals } = homeHead(person)
    // The user's own page is tested first, so it gets 2 whatever `follows` would say.
    const follow_status = user === person ? 2 : follows(user, person.id) ? 1 : 0
    const isOpen = maySeeStudies(user, person)
    return success({
      info: { ...info, follow_status, study_status: isOpen ? 1 : 0 },
      medals,
      studies: isOpen ? recentStudies(person) : [],
      total_page: writtenBy(person, { type: 1 }).total_page,
    })
  },
  'phone',
)

answer(
  'other/comment',
  ({ fields }) => {
    const person = personOf(fields)
    return person ? success(writtenBy(person, fields)) : refuse('用户不存在')
  },
  'phone',
)
