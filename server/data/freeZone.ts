import { remembered } from '../respond'
import { type User, users } from '../users'
import { setFigures } from './chapterTree'
import { mayUse, sharedChapters } from './courses'
import { chapterOf, freeSet } from './questions'
import { rateOf } from './watched'

interface FreeChapter {
  id: number
  course_id: number
  name: string
  /** What the chapter holds. 1: a set of questions, 3: a video lesson */
  type: 1 | 3
  /**
   * Whether the chapter is open to everybody. If not, it is open only to users who have its course, by a purchase or a
   * membership, or who have shared a link that a friend then opened.
   */
  open: boolean
  unlock_num: number
}

const bank = 105
const lessons = 202

const sets = [freeSet, 5002, 5003, 5004, 5005].map(
  (id, i): FreeChapter => ({
    id,
    course_id: bank,
    name: chapterOf(id)!.name,
    type: 1,
    open: id === freeSet,
    unlock_num: 3206 - 411 * i,
  }),
)

const videos = [
  '水、电解质紊乱：一张表分清高钾和低钾',
  '外科休克病人的护理：补液的先后与观察',
  '麻醉前后护理要点',
  '损伤与烧伤：新九分法怎么算',
  '颅脑损伤病人的体位和引流管护理，这几个数字每年都考',
  '胸部损伤与胸腔闭式引流',
].map(
  (name, i): FreeChapter => ({
    id: 20201 + i,
    course_id: lessons,
    name,
    type: 3,
    open: i < 2,
    unlock_num: 1874 - 206 * i,
  }),
)

const chapters = [...sets, ...videos]

/** The video lessons of the free zone, which are also the lessons of the surgery course. */
export const freeLessons: readonly { id: number; name: string }[] = videos

const isOpen = (user: User, { id, course_id, open }: FreeChapter) =>
  open || mayUse(user, course_id) || sharedChapters(user).has(id)

export const isFree = (user: User, id: number) =>
  chapters.some(chapter => chapter.id === id && isOpen(user, chapter))

/** A course's chapters in the free zone, with the user's progress. Empty when the course isn't in the free zone. */
export function freeChapters(user: User, course: unknown) {
  const found = chapters.filter(({ course_id }) => course_id === Number(course))
  return found.map(({ open, ...chapter }) => {
    const { exercise_num = 0, exam_num = 0 } =
      chapter.type === 1 ? setFigures(user, [chapterOf(chapter.id)!]) : {}
    return {
      ...chapter,
      status: isOpen(user, { ...chapter, open }) ? 1 : 0,
      done_num: exercise_num,
      exam_num,
      view_rate: Math.round(rateOf(user, chapter.id)),
    }
  })
}

export const freeCourses = { exam_course_id: bank, video_course_id: lessons }

const helpersOf = (user: User) => remembered(user, 'free zone helpers', () => new Set<number>())

/**
 * Rewards the user whose shared link a friend has opened: unlocks the shared chapter for that user or, if the link
 * leads to a whole course, its first locked chapter. Each friend can unlock only one chapter for the same user.
 */
export function followLink(friend: User, { sid, cid, course_id }: Record<string, unknown>) {
  const sharer = users.find(({ id }) => id === Number(sid))
  if (!sharer || sharer === friend || helpersOf(sharer).has(friend.id)) return
  const chapter = chapters.find(
    one => !isOpen(sharer, one) && (cid ? one.id === Number(cid) : one.course_id === Number(course_id)),
  )
  if (!chapter) return
  sharedChapters(sharer).add(chapter.id)
  // A friend can open only one chapter for the user, so the friend's id is remembered. But all guests have the id 0: if
  // that were remembered, too, only the first guest could open one.
  if (friend.id) helpersOf(sharer).add(friend.id)
}
