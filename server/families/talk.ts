import { answer, type Call, type Envelope, pageOf, refuse, remembered, success } from '../answers'
import { collectedQuestions } from '../data/collected'
import { courseOf } from '../data/courses'
import { productOf } from '../data/goods'
import { lessonNotes } from '../data/lessonNotes'
import type { Note } from '../data/noteBoards'
import { questionNotes } from '../data/questionNotes'
import { onQuestion } from '../data/questions'
import { reviewsOf } from '../data/reviews'
import { lessonOf, mayWatch } from '../data/videoCourses'

const allReviews = (path: string, isOnSale: (id: unknown) => unknown, missing: string) =>
  answer(
    path,
    ({ fields }) => {
      if (!isOnSale(fields.id)) return refuse(missing)
      const { reviews, labels } = reviewsOf(fields.id)
      return success({ labels, ...pageOf(reviews, fields) })
    },
    'guest',
  )

allReviews('talk/evaluation', courseOf, '课程不存在或已下架')
allReviews('talk/goods_evaluation', productOf, '商品不存在')

const counted = (notes: Note[]) => notes.map(note => ({ ...note, reply_num: note.replies.length }))

/** `type` 2: notes on lessons */
const boardOf = ({ type }: Record<string, any>) => (Number(type) === 2 ? lessonNotes : questionNotes)

// The second server tells of the same notes.
for (const path of ['talk/exam_comment', 'second:talk/comment'])
  answer(
    path,
    onQuestion((id, { fields, user }) => success(pageOf(counted(questionNotes.on(user, id)), fields))),
  )

const noText = refuse('请输入内容')
const textOf = ({ content }: Record<string, any>) => String(content ?? '').trim()

answer(
  'talk/comment_action',
  onQuestion((id, { fields, user }) => {
    if (!textOf(fields)) return noText
    questionNotes.add(user, id, textOf(fields))
    return success()
  }),
)

for (const path of ['talk/like_action', 'second:talk/like_action'])
  answer(path, ({ fields, user }) => {
    const note = boardOf(fields).find(user, fields.id)
    if (!note) return refuse('笔记不存在')
    note.like_status = note.like_status ? 0 : 1
    note.like_num += note.like_status ? 1 : -1
    return success({ status: note.like_status })
  })

for (const path of ['talk/reply_action', 'second:talk/reply_action'])
  answer(path, ({ fields, user }) => {
    const note = boardOf(fields).find(user, fields.id)
    if (!note) return refuse('笔记不存在')
    return textOf(fields) ? success({ id: boardOf(fields).reply(user, note, textOf(fields)) }) : noText
  })

for (const path of ['talk/comment_del', 'talk/reply_del'])
  answer(path, ({ fields, user }) =>
    boardOf(fields).remove(user, fields.id) ? success() : refuse('只能删除自己的内容'),
  )

const onLesson =
  (respond: (lesson: number, call: Call) => Envelope) =>
  (call: Call): Envelope => {
    const lesson = lessonOf(call.fields.chapter_id)
    return lesson && mayWatch(call.user, lesson) ? respond(lesson.id, call) : refuse('课时不存在或未购买')
  }

answer(
  'talk/video_heart',
  onLesson((id, { fields, user }) => success(pageOf(counted(lessonNotes.on(user, id)), fields))),
)

answer(
  'talk/heart_action',
  onLesson((id, { fields, user }) => {
    if (!textOf(fields)) return noText
    lessonNotes.add(user, id, textOf(fields))
    return success()
  }),
)

answer(
  'talk/exam_collect',
  onQuestion((id, { user }) => {
    const collected = collectedQuestions(user)
    const type = collected.delete(id) ? 0 : 1
    if (type) collected.add(id)
    return success({ type })
  }),
)

const keepReport = (path: string, { fields, user }: Call) => {
  if (!fields.label || !textOf(fields)) return refuse('请完善反馈内容')
  remembered<unknown[]>(user, path, () => []).push(fields)
  return success()
}

answer(
  'talk/exam_rectify',
  onQuestion((_, call) => keepReport('talk/exam_rectify', call)),
)
answer('talk/report_action', call => keepReport('talk/report_action', call))
