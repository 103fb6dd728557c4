import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { courseOf, giveCourse, ownedCourses, triedCourses } from './courses'
import { freeLessons, isFree } from './freeZone'
import { inCents } from './money'
import { plainBasket } from './orders'

/** The price of a single lesson, in cents. All lessons of a course together cost more than the course. */
export const lessonPrice = 6900

/** Video courses whose lessons are also sold one by one, with the ids of these lessons. */
const soldSingly: Record<number, number[]> = { 202: freeLessons.map(({ id }) => id) }

/** Lessons that a user bought one by one. */
const boughtLessons = (user: User) =>
  remembered(user, 'lessons', () => new Set(user === sampleUser ? [20206] : []))

const lessonsLeft = (user: User, course: number) =>
  ownedCourses(user).has(course)
    ? []
    : (soldSingly[course] ?? []).filter(lesson => !boughtLessons(user).has(lesson) && !isFree(user, lesson))

export const hasLesson = (user: User, course: number, lesson: number) =>
  !!soldSingly[course]?.includes(lesson) && !lessonsLeft(user, course).includes(lesson)

/** What an order of a single lesson costs and gives. Undefined when the lesson isn't sold singly or the user has it. */
export const lessonBasket = (user: User, course: number, lesson: number) =>
  lessonsLeft(user, course).includes(lesson)
    ? plainBasket(lessonPrice, () => {
        boughtLessons(user).add(lesson)
        triedCourses(user).add(course)
      })
    : undefined

/**
 * The purchase of all lessons that the user doesn't have yet. It gives the user the whole course, and never costs more
 * than the course.
 */
export function remainingBasket(user: User, course: number) {
  const left = lessonsLeft(user, course).length
  if (!left) return undefined
  const price = Math.min(lessonPrice * left, inCents(courseOf(course)!.price))
  return plainBasket(price, () => giveCourse(user, course))
}
