import { notify } from '../data/channels'
import { collectedQuestions } from '../data/collected'
import { communityAnswers, communityQuestionOf } from '../data/community'
import { noteLike } from '../data/earned'
import { reportError } from '../data/errorReports'
import { offerOf } from '../data/goods'
import { lessonNotes } from '../data/lessonNotes'
import { mallOfferOf } from '../data/mallItems'
import { newsComments, newsOf } from '../data/news'
import { type Note, noteRecord, replyTo, toggleLike } from '../data/noteBoards'
import { questionNotes } from '../data/questionNotes'
import { onQuestion } from '../data/questions'
import { keepPlace } from '../data/records'
import { reviewsOf } from '../data/reviews'
import { courseSoldAs } from '../data/sales'
import { lessonOf, mayWatch } from '../data/videoCourses'
import { answer, type Call, type Envelope, morePages, pageOf, refuse, success } from '../respond'
import type { User } from '../users'

/**
 * Answers a request for all reviews of a course or product. `find` returns this course or product, because the app may
 * send the id of a spec (a variant) or combo (several parts sold together) instead.
 */
const allReviews = (path: string, find: (id: unknown) => { id: number } | undefined, missing: string) =>
  answer(
    path,
    ({ fields }) => {
      const reviewed = find(fields.id)
      if (!reviewed) return refuse(missing)
      const { reviews, labels } = reviewsOf(reviewed.id)
      return success({ labels, ...pageOf(reviews, fields) })
    },
    'guest',
  )

allReviews('talk/evaluation', courseSoldAs, '课程不存在或已下架')
allReviews('talk/goods_evaluation', id => (offerOf(id) ?? mallOfferOf(id))?.product, '商品不存在')

const recordsFor = (user: User, notes: Note[]) => notes.map(note => noteRecord(user, note))

/**
 * The boards that hold the notes of each `type`: the type is the place in this list. Type 1 has two boards, but an id
 * still means only one note, because no two notes have the same id.
 */
const boards: (typeof questionNotes)[][] = [
  [],
  [questionNotes, newsComments],
  [lessonNotes],
  [communityAnswers],
]
const boardsOf = ({ type }: Record<string, any>) => boards[Number(type)] ?? []

const noteOn = (among: (typeof boards)[number], id: unknown) =>
  among.map(board => board.find(id)).find(Boolean)

// The app can ask either of two servers for the notes on a question. The sample server plays both, with the same notes.
for (const path of ['talk/exam_comment', 'second:talk/comment'])
  answer(
    path,
    onQuestion((id, { fields, user }) => success(pageOf(recordsFor(user, questionNotes.on(id)), fields))),
  )

const noText = refuse('请输入内容')
const tooLong = refuse('内容不能超过500字')
const textOf = ({ content }: Record<string, any>) => String(content ?? '').trim()

answer(
  'talk/comment_action',
  onQuestion((id, { fields, user }) => {
    if (!textOf(fields)) return noText
    questionNotes.add(user, id, textOf(fields))
    keepPlace(user, 'note', id, fields.chapter_id)
    return success()
  }),
)

for (const path of ['talk/like_action', 'second:talk/like_action'])
  answer(path, ({ fields, user }) => {
    const note = noteOn(boardsOf(fields), fields.id)
    if (!note) return refuse('内容不存在')
    const isLiked = toggleLike(note, user)
    if (note.author !== user) noteLike(note.author, user, note.content, isLiked)
    return success({ status: isLiked ? 1 : 0 })
  })

for (const path of ['talk/reply_action', 'second:talk/reply_action'])
  answer(path, ({ fields, user }) => {
    // Type 1 stands for notes on questions and articles, type 3 for notes in the community. But the app may send type 3
    // even if the user replies to a note of type 1. So the notes of both types are searched.
    const among = Number(fields.type) === 3 ? [...boards[1]!, ...boards[3]!] : boardsOf(fields)
    const note = noteOn(among, fields.id)
    if (!note) return refuse('内容不存在')
    if (!textOf(fields)) return noText
    return textOf(fields).length > 500 ? tooLong : success({ id: replyTo(note, user, textOf(fields)) })
  })

for (const path of ['talk/comment_del', 'talk/reply_del'])
  answer(path, ({ fields, user }) =>
    boardsOf(fields).some(board => board.remove(user, fields.id)) ? success() : refuse('只能删除自己的内容'),
  )

answer(
  'talk/information',
  ({ user, fields }) => {
    const item = newsOf(fields.id)
    return item ? success(pageOf(recordsFor(user, newsComments.on(item.id)), fields)) : refuse('资讯不存在')
  },
  'user',
)

/**
 * Users' answers to a question in the community. `type` 1: the most liked answers come first, else the newest. Unlike
 * other notes, the answers are sent without `object_id`, the id of what they are about.
 */
answer(
  'talk/question',
  ({ user, fields }) => {
    const question = communityQuestionOf(fields.id)
    if (!question) return refuse('问题不存在')
    const answers = recordsFor(user, communityAnswers.on(question.id)).map(
      ({ object_id, ...answer }) => answer,
    )
    if (Number(fields.type) === 1) answers.sort((a, b) => b.like_num - a.like_num)
    return success(morePages(answers, fields))
  },
  'user',
)

for (const [path, board, subjectOf] of [
  ['talk/information_action', newsComments, newsOf],
  ['talk/question_action', communityAnswers, communityQuestionOf],
] as const)
  answer(
    path,
    ({ user, fields }) => {
      const subject = subjectOf(fields.id)
      if (!subject) return refuse('内容不存在')
      if (!textOf(fields)) return noText
      if (textOf(fields).length > 500) return tooLong
      board.add(user, subject.id, textOf(fields))
      if ('asker' in subject && subject.asker !== user)
        notify(subject.asker, '问答助手', `${user.nickname} 回答了你的问题`)
      return success()
    },
    'user',
  )

const onLesson =
  (respond: (lesson: number, call: Call) => Envelope) =>
  (call: Call): Envelope => {
    const lesson = lessonOf(call.fields.chapter_id)
    return lesson && mayWatch(call.user, lesson) ? respond(lesson.id, call) : refuse('课时不存在或未购买')
  }

answer(
  'talk/video_heart',
  onLesson((id, { fields, user }) => success(pageOf(recordsFor(user, lessonNotes.on(id)), fields))),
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
  onQuestion((id, { fields, user }) => {
    const collected = collectedQuestions(user)
    const type = collected.delete(id) ? 0 : 1
    if (type) {
      collected.add(id)
      keepPlace(user, 'collect', id, fields.chapter_id)
    }
    return success({ type })
  }),
)

function takeReport({ fields }: Call, keep = () => {}) {
  if (!fields.label || !textOf(fields)) return refuse('请完善反馈内容')
  if (textOf(fields).length > 500) return tooLong
  keep()
  return success()
}

answer(
  'talk/exam_rectify',
  onQuestion((id, call) =>
    takeReport(call, () => reportError(call.user, id, String(call.fields.label), textOf(call.fields))),
  ),
)
answer('talk/report_action', call => takeReport(call))
