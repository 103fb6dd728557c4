import { answer, pageOf, refuse, remembered, success } from '../answers'
import { collectedQuestions } from '../data/collected'
import { addNote, addReply, deleteOwn, noteOf, notesOn } from '../data/questionNotes'
import { reviewsOf } from '../data/reviews'

answer(
  'talk/evaluation',
  ({ fields }) => {
    const { reviews, labels } = reviewsOf(fields.id)
    return success({ labels, ...pageOf(reviews, fields) })
  },
  'guest',
)

// The second server tells of the same notes.
for (const path of ['talk/exam_comment', 'second:talk/comment'])
  answer(path, ({ fields, user }) => {
    const notes = notesOn(user, Number(fields.exam_id))
    return success(
      pageOf(
        notes.map(note => ({ ...note, reply_num: note.replies.length })),
        fields,
      ),
    )
  })

answer('talk/comment_action', ({ fields, user }) => {
  addNote(user, Number(fields.exam_id), String(fields.content))
  return success()
})

for (const path of ['talk/like_action', 'second:talk/like_action'])
  answer(path, ({ fields, user }) => {
    const note = noteOf(user, fields.id)
    if (!note) return refuse('笔记不存在')
    note.like_status = note.like_status ? 0 : 1
    note.like_num += note.like_status ? 1 : -1
    return success({ status: note.like_status })
  })

for (const path of ['talk/reply_action', 'second:talk/reply_action'])
  answer(path, ({ fields, user }) => {
    const note = noteOf(user, fields.id)
    return note ? success({ id: addReply(user, note, String(fields.content)) }) : refuse('笔记不存在')
  })

for (const path of ['talk/comment_del', 'talk/reply_del'])
  answer(path, ({ fields, user }) => (deleteOwn(user, fields.id) ? success() : refuse('只能删除自己的内容')))

answer('talk/exam_collect', ({ fields, user }) => {
  const collected = collectedQuestions(user)
  const id = Number(fields.exam_id)
  const type = collected.delete(id) ? 0 : 1
  if (type) collected.add(id)
  return success({ type })
})

for (const path of ['talk/exam_rectify', 'talk/report_action'])
  answer(path, ({ fields, user }) => {
    remembered<unknown[]>(user, path, () => []).push(fields)
    return success()
  })
