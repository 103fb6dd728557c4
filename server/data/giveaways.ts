import { picture, type Tint, wordsIn } from '../pictures'
import { refuse, success } from '../respond'
import type { User } from '../users'
import { campaignCourses, campaignExams, courseOf, giveCourse, ownedCourses } from './courses'

/** The exam that a user prepares for, as its `type` in `campaignExams`. */
export const examOf = (user: User) => ({ 12: 3, 13: 4 })[user.subject] ?? 2

export const isExam = (type: unknown) => campaignExams.some(exam => exam.type === Number(type))

/**
 * For each exam, the id of a course that the sample user already owns. Campaigns offer this course as a gift, too, so
 * that their lists of gifts also show one that is already claimed.
 */
const known: Record<number, number> = { 2: 101, 3: 204, 4: 201 }

/** The courses that campaigns give away for an exam. */
export const coursesFor = (exam: number) => [
  ...campaignCourses.filter(({ id }) => Math.floor(id / 10) === 40 + exam).map(({ id }) => id),
  known[exam]!,
]

export const hasCourse = (user: User, course: number) => ownedCourses(user).has(course)

/**
 * The courses that a campaign gives away. `id` is the id of the gift, `course` that of the course. The pictures have
 * the campaign's colours.
 */
export const courseGifts = (user: User, exam: number, season: Tint) =>
  coursesFor(exam).map(course => {
    const { title, cover_img, sold } = courseOf(course)!
    return {
      id: 6000 + course,
      course,
      name: title,
      icon: picture('goods', wordsIn(cover_img), season),
      type: 1,
      receive_num: sold,
      status: hasCourse(user, course) ? 1 : 0,
    }
  })

export function claimCourse(user: User, offered: number[], course: number) {
  if (!offered.includes(course)) return refuse('该礼物已下架')
  if (hasCourse(user, course)) return refuse('您已领取过了')
  giveCourse(user, course)
  return success(null, '领取成功')
}

/** Like `claimCourse`, but takes the id that the gift has in `courseGifts` instead of the course's id. */
export const claimGift = (user: User, exam: number, id: unknown) =>
  claimCourse(user, coursesFor(exam), Number(id) - 6000)
