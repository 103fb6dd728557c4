/*
 * Gives each kind of record the same set of paths by looping over the kinds. The user goes from
 * courses to chapters to questions and can then answer a question again. A right answer may take
 * the question off the wrong ones.
 */
import { courseOf } from '../data/courses'
import { rewardTask } from '../data/pointsTasks'
import { isAnswer } from '../data/questions'
import {
  chaptersWith,
  coursesWith,
  questionIn,
  type RecordKind,
  recordQuestions,
  removeRecord,
  topsOf,
  yearsOf,
} from '../data/records'
import { normalized } from '../data/results'
import { answer, morePages, refuse, success } from '../respond'

const noQuestion = refuse('题目不存在')

/**
 * Only the first path differs in form between the kinds. The others are built from the kind's
 * name, such as `record/note_exams`.
 */
const indexPaths: Record<RecordKind, string> = {
  wrong: 'record/index',
  note: 'record/note',
  collect: 'record/collect',
}

for (const kind of Object.keys(indexPaths) as RecordKind[]) {
  answer(indexPaths[kind], ({ fields, user }) =>
    success({
      years: yearsOf(user, kind),
      tops: topsOf(user, kind),
      lists: coursesWith(user, kind, fields.year).map(id => ({ id, title: courseOf(id)!.title })),
    }),
  )

  answer(`record/${kind}_chapter`, ({ fields, user }) =>
    courseOf(fields.course_id)
      ? success({ lists: chaptersWith(user, kind, Number(fields.course_id), fields.year) })
      : refuse('课程不存在'),
  )

  answer(`record/${kind}_exams`, ({ fields, user }) => {
    const questions = recordQuestions(user, kind, fields)
    if (!questions) return refuse('章节不存在')
    // `total_num` counts all matching questions, not just those on the page that is sent.
    return success({ ...morePages(questions, fields), total_num: questions.length })
  })

  answer(`record/${kind}_action`, ({ fields, user }) => {
    const question = questionIn(kind, fields.id)
    if (!question) return noQuestion
    if (!isAnswer(question, fields.answer)) return refuse('答案有误')
    // The reward needs a valid answer, not a right one, so it comes after `isAnswer` but before
    // the comparison.
    if (kind === 'wrong') rewardTask(user, 'review')
    const isRight = normalized(question, fields.answer) === question.answer
    // A right answer removes the question only if the app also sends `status` 1. For notes and
    // collected questions, answering changes no records.
    if (kind === 'wrong' && isRight && Number(fields.status) === 1) removeRecord(user, kind, question.id)
    return success()
  })
}

// Collected questions have no such path, since a second `talk/exam_collect` takes a question out
// of the collection.
for (const kind of ['wrong', 'note'] as const)
  answer(`record/${kind}_del`, ({ fields, user }) => {
    const question = questionIn(kind, fields.id)
    if (!question) return noQuestion
    removeRecord(user, kind, question.id)
    return success()
  })
