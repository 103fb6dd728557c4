import { remembered } from '../answers'
import type { User } from '../users'
import { ownedCourses } from './courses'

const price = 990

/** Video courses whose lessons are also sold one by one, with the ids of these lessons. */
const soldSingly: Record<number, number[]> = { 202: [20201, 20202, 20203, 20204, 20205, 20206] }

/** Lessons that a user bought one by one. */
const boughtLessons = (user: User) => remembered(user, 'lessons', () => new Set<number>())

const lessonsLeft = (user: User, course: number) =>
  ownedCourses(user).has(course)
    ? []
    : (soldSingly[course] ?? []).filter(lesson => !boughtLessons(user).has(lesson))

const basketOf = (total: number, deliver: () => void) => ({
  total,
  promotion: 0,
  vip: 0,
  coupons: { used: [], money: 0 },
  deliver,
})

export const hasLesson = (user: User, course: number, lesson: number) =>
  !!soldSingly[course]?.includes(lesson) && !lessonsLeft(user, course).includes(lesson)

/** Nothing when the lesson isn't for sale, or not any more. */
export const lessonBasket = (user: User, course: number, lesson: number) =>
  lessonsLeft(user, course).includes(lesson)
    ? basketOf(price, () => boughtLessons(user).add(lesson))
    : undefined

/** All lessons that are left: with them the course is complete. */
export function remainingBasket(user: User, course: number) {
  const left = lessonsLeft(user, course).length
  return left ? basketOf(price * left, () => ownedCourses(user).add(course)) : undefined
}
