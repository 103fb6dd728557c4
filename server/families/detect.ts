import { answer, refuse, success } from '../answers'
import { ownedCourses } from '../data/courses'
import { areAnswers, questionsFor } from '../data/questions'
import { lessonOf, quizOf, quizzesOf } from '../data/videoCourses'
import type { User } from '../users'

/** A lesson whose quiz a user may do. */
function quizLesson(user: User, id: unknown) {
  const lesson = lessonOf(id)
  return lesson && ownedCourses(user).has(lesson.course_id) ? lesson : undefined
}

const noQuiz = refuse('课时不存在或未购买')

answer('detect/exams', ({ fields, user }) => {
  const lesson = quizLesson(user, fields.chapter_id)
  if (lesson?.course_id !== Number(fields.course_id)) return noQuiz
  return success({ lists: questionsFor(user, quizOf(lesson)) })
})

answer('detect/detect_action', ({ fields, user }) => {
  const lesson = quizLesson(user, fields.chapter_id)
  if (!lesson) return noQuiz
  const questions = quizOf(lesson)
  const entries: { id: unknown; answer: string }[] = fields.exams ?? []
  if (!areAnswers(questions, entries)) return refuse('答案有误')
  const sorted = (answer: string) => answer.split(',').sort().join()
  const right = entries.filter(
    entry => sorted(entry.answer) === questions.find(({ id }) => id === Number(entry.id))!.answer,
  )
  const correct_rate = Math.round((100 * right.length) / questions.length)
  quizzesOf(user).set(lesson.id, correct_rate)
  return success({ correct_rate, correct_num: right.length, error_num: entries.length - right.length })
})
