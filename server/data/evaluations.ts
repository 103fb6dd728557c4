import { remembered } from '../respond'
import type { User } from '../users'
import { courseOf } from './courses'
import { reviewed } from './study'

export const evaluationLabels = ['讲解清晰', '题目全面', '重点突出', '性价比高', '适合零基础'].map(
  (name, i) => ({ id: i + 1, name }),
)

/**
 * The id of a course's evaluation is the course's own id plus `firstId`. The id of the course's entry in the study list
 * is the course's own id plus `firstEntry`.
 */
const firstId = 8000
const firstEntry = 5000

export function evaluationOf(entryId: unknown) {
  const course = courseOf(Number(entryId) - firstEntry)
  return course && { id: firstId + course.id, course_img: course.cover_img, course_title: course.title }
}

const evaluationsOf = (user: User) =>
  remembered(
    user,
    'evaluations',
    () => [] as { course: number; content: string; labels: string; images: string }[],
  )

/** Saves a user's evaluation of a course. Returns the reason if the evaluation is refused, otherwise undefined. */
export function evaluate(
  user: User,
  { id, content, labels, images }: Record<string, any>,
): string | undefined {
  const course = courseOf(Number(id) - firstId)
  if (!course) return '课程不存在'
  if (!content) return '请完善评价内容'
  if (reviewed(user).has(course.id)) return '您已评价过该课程'
  reviewed(user).add(course.id)
  evaluationsOf(user).push({ course: course.id, content, labels, images })
  return undefined
}
