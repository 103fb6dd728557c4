import { picture, type Tint, wordsIn } from '../pictures'
import { refuse, success } from '../respond'
import type { User } from '../users'
import { campaignCourses, campaignExams, courseOf, giveCourse, ownedCourses } from './courses'

/** The exam that a user prepares for, as campaigns count them. */
export const examOf = (user: User) => ({ 12: 3, 13: 4 })[user.subject] ?? 2

export const isExam = (type: unknown) => campaignExams.some(exam => exam.type === Number(type))

/** What the sample user has of each exam, so that every list shows a gift that is claimed. */
const known: Record<number, number> = { 2: 101, 3: 204, 4: 201 }

/** The courses that campaigns give away for an exam. */
export const coursesFor = (exam: number) => [
  ...campaignCourses.filter(({ id }) => Math.floor(id / 10) === 40 + exam).map(({ id }) => id),
  known[exam]!,
]

export const hasCourse = (user: User, course: number) => ownedCourses(user).has(course)

/** Courses as claim lists hold them, under ids of their own and with pictures in the season's colours. */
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

/** Hands over a course that is one of a list's. */
export function claimCourse(user: User, offered: number[], course: number) {
  if (!offered.includes(course)) return refuse('该礼物已下架')
  if (hasCourse(user, course)) return refuse('您已领取过了')
  giveCourse(user, course)
  return success(null, '领取成功')
}

/** The same by the id that a list gave it. */
export const claimGift = (user: User, exam: number, id: unknown) =>
  claimCourse(user, coursesFor(exam), Number(id) - 6000)
