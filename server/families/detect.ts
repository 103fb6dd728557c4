/*
 * Hands out the quiz of a video lesson and marks the answers. Both calls pass through quizLesson,
 * which lets a user in by study plan or by access to the course. The resulting rate goes to the
 * plan if the lesson is planned, otherwise to the user's own quiz results.
 */
import { mayUse } from '../data/courses'
import { areAnswers, questionsFor } from '../data/questions'
import { percent } from '../data/results'
import { isPlanned, planQuizDone } from '../data/studyPlans'
import { lessonOf, quizOf, quizzesOf } from '../data/videoCourses'
import { answer, refuse, success } from '../respond'
import type { User } from '../users'

/** The lesson, if the user may do its quiz. */
function quizLesson(user: User, id: unknown) {
  const lesson = lessonOf(id)
  // A false from isPlanned is final; mayUse is asked only when it gives null or undefined.
  const mayDo = lesson && (isPlanned(user, lesson.id) ?? mayUse(user, lesson.course_id))
  return mayDo ? lesson : undefined
}

const noQuiz = refuse('课时不存在或未购买')

answer('detect/exams', ({ fields, user }) => {
  const lesson = quizLesson(user, fields.chapter_id)
  if (lesson?.course_id !== Number(fields.course_id)) return noQuiz
  return success({ lists: questionsFor(user, quizOf(lesson)) })
})

for (const path of ['detect/detect_action', 'second:detect/detect_action'])
  answer(path, ({ fields, user }) => {
    const lesson = quizLesson(user, fields.chapter_id)
    if (!lesson) return noQuiz
    const questions = quizOf(lesson)
    const entries: { id: unknown; answer: string }[] = fields.exams ?? []
    if (!areAnswers(questions, entries)) return refuse('答案有误')
    // The order in which options were ticked doesn't matter: "C,A" becomes "A,C". The stored
    // answer isn't sorted, so it must already be in this order to match.
    const sorted = (answer: string) => answer.split(',').sort().join()
    const right = entries.filter(
      entry => sorted(entry.answer) === questions.find(({ id }) => id === Number(entry.id))!.answer,
    )
    const correct_rate = percent(right.length, entries.length)
    if (isPlanned(user, lesson.id)) planQuizDone(user, lesson.id, entries.length, correct_rate)
    else quizzesOf(user).set(lesson.id, correct_rate)
    return success({ correct_rate, correct_num: right.length, error_num: entries.length - right.length })
  })
