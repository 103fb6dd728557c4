import { answer, pageOf, refuse, success } from '../answers'
import { courseOf } from '../data/courses'
import {
  chaptersWith,
  coursesWith,
  isRight,
  type RecordKind,
  recordQuestions,
  removeRecord,
  topsOf,
  years,
} from '../data/records'

const indexPaths: Record<RecordKind, string> = {
  wrong: 'record/index',
  note: 'record/note',
  collect: 'record/collect',
}

for (const kind of Object.keys(indexPaths) as RecordKind[]) {
  answer(indexPaths[kind], ({ fields, user }) =>
    success({
      years,
      tops: topsOf(user, kind),
      lists: coursesWith(user, kind, fields.year).map(id => ({ id, title: courseOf(id)!.title })),
    }),
  )

  answer(`record/${kind}_chapter`, ({ fields, user }) =>
    success({ lists: chaptersWith(user, kind, Number(fields.course_id), fields.year) }),
  )

  answer(`record/${kind}_exams`, ({ fields, user }) => {
    const { lists, total, total_page } = pageOf(recordQuestions(user, kind, fields), fields)
    return success({ lists, more: (Number(fields.page) || 1) < total_page, total_num: total })
  })

  answer(`record/${kind}_action`, ({ fields, user }) => {
    const right = isRight(kind, fields.id, String(fields.answer))
    if (right === undefined) return refuse('题目不存在')
    if (kind === 'wrong' && right && Number(fields.status) === 1) removeRecord(user, kind, fields.id)
    return success()
  })
}

for (const kind of ['wrong', 'note'] as const)
  answer(`record/${kind}_del`, ({ fields, user }) => {
    removeRecord(user, kind, fields.id)
    return success()
  })
