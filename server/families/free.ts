/*
 * Serves the free zone: its front page, the free chapters of a course, and the free items that
 * users can claim, alone or through a group. Chapters, claims and groups are kept by the data
 * modules, and the handlers here shape them for the pages. `itemsFor` joins the list of free items
 * with the user's own claims, so the front page and the claiming page show the same state.
 */
import { dayText } from '../data/dates'
import { freeItemPage, openFreeGroup } from '../data/freeGroups'
import { claimFreeItem, freeClaims, freeItems } from '../data/freeItems'
import { freePictures } from '../data/freePictures'
import { followLink, freeChapters, freeCourses } from '../data/freeZone'
import { subjectGroups } from '../data/subjects'
import { picture } from '../pictures'
import { answer, answerDrawing, refuse, success } from '../respond'
import type { User } from '../users'

/**
 * The number is an index into `freeItems`, so that list needs at least five items. The 4, for
 * example, picks the fifth.
 */
const lastClaims = [
  ['李*', 0],
  ['王**', 1],
  ['小雨', 4],
  ['Nurse_陈', 2],
] as const

const examTypes = subjectGroups.flatMap(({ items }) => items.map(({ id, title }) => ({ type: id, title })))

const itemsFor = (user: User) => {
  const claimed = new Set(freeClaims(user).map(({ id }) => id))
  // `ends` is a function and can't be sent as data. It is called anew for each request, and an
  // item without it gets a `max_time` of 0.
  return freeItems.map(({ ends, ...item }) => ({
    ...item,
    max_time: ends?.() ?? 0,
    receive_status: claimed.has(item.id) ? 1 : 0,
  }))
}

const sharerInfo = ({ id, nickname }: User) => ({ mid: id, nickname })

answer(
  'free/index',
  ({ user, fields }) => {
    // Runs before anything is read for the page, with the fields that the link brought along.
    followLink(user, fields)
    return success({
      info: {
        ...sharerInfo(user),
        ...freeCourses,
        basic_type: user.subject,
        left_icon: picture('banner', '免费题库\n好友助力解锁'),
        left_name: '免费题库',
        left_url: `/pages/free/more?id=${freeCourses.exam_course_id}`,
        right_icon: picture('banner', '解锁攻略\n三步免费学'),
        right_name: '解锁攻略',
        right_url: '/pages/free/freeNav',
      },
      exams: freeChapters(user, freeCourses.exam_course_id).slice(0, 3),
      videos: freeChapters(user, freeCourses.video_course_id).slice(0, 3),
      logs: lastClaims.map(([nickname, i]) => ({ nickname, object_title: freeItems[i]!.object_title })),
      types: examTypes,
      lists: itemsFor(user).map(({ object_type, ...item }) => item),
    })
  },
  'guest',
)

answer(
  'free/more',
  ({ user, fields }) => {
    const lists = freeChapters(user, fields.id)
    // Has to come before the reply, which takes the `course_id` from the first chapter.
    if (!lists.length) return refuse('该课程暂无免费内容')
    return success({
      info: { ...sharerInfo(user), course_id: lists[0]!.course_id, text: '，解锁下一章' },
      lists,
    })
  },
  'guest',
)

answer(
  'free/haves',
  ({ user }) =>
    success({
      lists: freeClaims(user).map(({ id, time }) => {
        // Claims store only the id of an item. If an item that somebody has claimed is removed
        // from `freeItems`, this lookup finds nothing and the user's whole list fails.
        const { image, object_title, object_type } = freeItems.find(item => item.id === id)!
        return { image, object_title, object_type, receive_time: dayText(time) }
      }),
    }),
  'user',
)

answer('free/receive', ({ user }) =>
  success({
    info: { basic_type: user.subject },
    types: examTypes,
    // The page shows gifts as squares, so they get square pictures.
    lists: itemsFor(user).map(item => ({ ...item, image: item.image.replace('/course/', '/goods/') })),
  }),
)
answer('free/receive_action', ({ user, fields }) => claimFreeItem(user, fields))

answer('free/info', ({ user, fields, request }) => freeItemPage(user, fields, request.url))
answer('free/group_action', ({ user, fields }) => openFreeGroup(user, fields.id))

for (const [path, svg] of Object.entries(freePictures)) {
  answerDrawing(path, () => svg)
}
