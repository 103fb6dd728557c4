/*
 * Answers the message centre: people to follow, the ranking, news, community questions, exam
 * information, error reports and notices. Lists that take a page number are cut by `morePages`.
 * Several handlers also mark a channel as read through `readChannels`, naming it by its Chinese
 * title, so fetching such a list changes what the user has unread. `message/read_action` clears
 * everything at once by giving no name.
 */
import { readFile } from 'node:fs/promises'
import { join } from 'node:path'
import { channelRows, readChannels } from '../data/channels'
import { ask, communityAnswers, communityQuestionOf, questionsBy } from '../data/community'
import { errorReportsOf, nameOfQuestion } from '../data/errorReports'
import { examGuide, scoresPage } from '../data/examGuide'
import { fansOf, followAll, friendsOf, personFor, suggestionsFor } from '../data/follows'
import { news, newsCategories, newsOf } from '../data/news'
import { registrationPage } from '../data/newsArticles'
import { notices } from '../data/notices'
import { areColleagues, areSchoolmates, placesOf } from '../data/profiles'
import { rankingFor, takeReward } from '../data/ranking'
import { studyReport } from '../data/studyReport'
import { subjectOf } from '../data/subjects'
import { answer, morePages, refuse, success, webPage } from '../respond'
import { type User, users } from '../users'

/** One page of a list of people. `type` 1: only the user's colleagues, 2: only schoolmates, 0: all. */
function peoplePage(user: User, people: User[], fields: Record<string, any>) {
  // A missing or non-numeric `type` becomes 0 and lets everyone through. A number outside the
  // table, such as 5, gets a test that always fails, so the page is empty rather than unfiltered.
  const isMeant = [() => true, areColleagues, areSchoolmates][Number(fields.type) || 0] ?? (() => false)
  // Filtering has to come before paging. Otherwise a page could hold fewer people than asked for
  // while more of them follow.
  const meant = people.filter(person => isMeant(user, person))
  return morePages(
    meant.map(person => personFor(user, person)),
    fields,
  )
}

/**
 * `status` stands after the spread so that 0 replaces the value from `personFor`.
 */
const suggestions = (user: User) =>
  suggestionsFor(user).map(person => ({ ...personFor(user, person), status: 0 }))

answer('message/people', ({ user }) => success({ lists: suggestions(user) }), 'user')

answer('message/friends', ({ user, fields }) => success(peoplePage(user, friendsOf(user), fields)), 'user')

answer(
  'message/fans',
  ({ user, fields }) => {
    readChannels(user, '我的粉丝')
    // Any truthy `type` from `personFor` is sent as 2 and any other as 1. `info` goes only with an
    // explicit page 1, because spreading `false` adds nothing.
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
    // Letter case is ignored, the user is left out, and an empty keyword matches everyone else.
    const found = users.filter(
      other => other !== user && other.nickname.toLowerCase().includes(String(fields.keyword).toLowerCase()),
    )
    // Only the paging fields are passed on, so a `type` in the request can't narrow the search to
    // colleagues or schoolmates.
    return success(peoplePage(user, found, { page: fields.page, limit: fields.limit }))
  },
  'user',
)

answer(
  'message/follow_patch',
  ({ user, fields }) => {
    // Empty parts are dropped, because `Number('')` is 0 and would be taken for an id: "12,,15"
    // gives 12 and 15.
    const ids = String(fields.ids ?? '')
      .split(',')
      .filter(Boolean)
    return followAll(user, ids.map(Number)) ? success() : refuse('用户不存在')
  },
  'user',
)

answer('message/index', ({ user }) => success({ lists: channelRows(user) }), 'user')

answer(
  'message/read_action',
  ({ user }) => {
    readChannels(user)
    // Each report carries a read mark of its own, which is set here besides the channels'.
    for (const report of errorReportsOf(user)) report.read_status = 1
    return success()
  },
  'user',
)

answer('message/ranking', ({ user, fields }) => {
  // A missing page counts as the first, and only the first page carries the figures that come with
  // the rows.
  const page = Number(fields.page) || 1
  const { rows, ...rest } = rankingFor(user, Number(fields.type))
  return success({ ...morePages<unknown>(rows, fields), ...(page === 1 && rest) })
})

answer('message/ranking_action', ({ user }) => (takeReward(user) ? success() : refuse('奖励已领取')))

// Only the text "2" selects 30 days. Anything else gives 7.
answer('message/exam_report', ({ user, fields }) =>
  success({ ...studyReport(user, fields.type === '2' ? 30 : 7), people: suggestions(user) }),
)

/**
 * Prepares a news item for sending. `content` and `category` are taken out, so
 * `message/information_info` has to add the content back for the item it shows. A stored path is
 * joined to the origin that the request came to, and an empty `url` stays as it is.
 */
const newsFor = ({ content, category, ...item }: (typeof news)[number], { url }: Request) => ({
  ...item,
  url: item.url && `${new URL(url).origin}/${item.url}`,
})

answer(
  'message/information',
  ({ user, fields, request }) => {
    readChannels(user, '热点资讯')
    // A `type` that is 0, missing or not a number selects the news of all categories.
    const items = news.filter(({ category }) => !Number(fields.type) || category === Number(fields.type))
    const { lists, more } = morePages(items, fields)
    return success({ categories: newsCategories, lists: lists.map(item => newsFor(item, request)), more })
  },
  'user',
)

answer(
  'message/information_info',
  ({ fields, request }) => {
    const item = newsOf(fields.id)
    if (!item) return refuse('资讯不存在')
    // Related items come from the same category and must have `content` of their own. The item
    // being shown is excluded.
    const others = news.filter(other => other.content && other !== item && other.category === item.category)
    return success({
      info: { ...newsFor(item, request), content: item.content },
      items: others.slice(0, 4).map(other => newsFor(other, request)),
    })
  },
  'user',
)

/** Sample pages in place of other websites, like the one where candidates register for the exam. */
for (const [path, file] of [
  [registrationPage, 'registration.html'],
  [scoresPage, 'scores.html'],
] as const)
  answer(
    path,
    async () => webPage(await readFile(join(import.meta.dirname, '../data', file), 'utf8')),
    'guest',
  )

answer(
  'message/question',
  ({ user, fields }) => {
    readChannels(user, '问答助手')
    // Without a nonzero `type` no asker is given. Further down, `asker` is taken apart so that
    // only the avatar and nickname go out, not the whole user.
    const { lists, more } = morePages(questionsBy(Number(fields.type) ? user : undefined), fields)
    return success({
      lists: lists.map(({ asker: { avatar, nickname }, ...question }) => ({
        ...question,
        avatar,
        nickname,
        num: communityAnswers.on(question.id).length,
      })),
      more,
    })
  },
  'user',
)

answer(
  'message/question_info',
  ({ fields }) => {
    const question = communityQuestionOf(fields.id)
    if (!question) return refuse('问题不存在')
    const { avatar, nickname } = question.asker
    const comment_num = communityAnswers.on(question.id).length
    return success({ info: { content: question.content, avatar, nickname, comment_num } })
  },
  'user',
)

answer(
  'message/question_action',
  ({ user, fields }) => {
    const content = String(fields.content ?? '')
    // Trimming serves only this test. The question is stored with its outer spaces, and they count
    // towards the limit, which allows exactly 260 UTF-16 units, so many emoji count as two.
    if (!content.trim()) return refuse('请输入问题')
    if (content.length > 260) return refuse('问题不能超过260字')
    ask(user, content)
    return success()
  },
  'user',
)

// `inquiry_url` leads back to this server, to the scores page registered above.
answer('message/process', ({ user, request }) =>
  success({
    info: {
      ...examGuide,
      basic_name: subjectOf(user.subject)?.title,
      inquiry_url: `${new URL(request.url).origin}/${scoresPage}`,
    },
  }),
)

answer(
  'message/rectify',
  ({ user, fields }) => {
    // Listing the reports leaves them unread. Opening one, or `message/read_action`, marks them.
    const rows = errorReportsOf(user).map(report => ({
      id: report.id,
      content: report.content,
      create_time: report.create_time,
      exam_name: nameOfQuestion(report),
      read_status: report.read_status,
    }))
    return success(morePages(rows, fields))
  },
  'user',
)

answer(
  'message/rectify_info',
  ({ user, fields }) => {
    const report = errorReportsOf(user).find(({ id }) => id === Number(fields.id))
    if (!report) return refuse('纠错不存在')
    // Set before the report is copied into the answer, which therefore already shows it as read.
    report.read_status = 1
    readChannels(user, '我的纠错')
    return success({ info: { ...report, exam_name: nameOfQuestion(report) } })
  },
  'user',
)

answer(
  'message/notice',
  ({ user, fields }) => {
    readChannels(user, '系统消息')
    return success(morePages(notices, fields))
  },
  'user',
)
