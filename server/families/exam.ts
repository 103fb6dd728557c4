/*
 * Answers the requests around chapters and handed-in results. A chapter's questions are sent out,
 * the answers come back through the two handlers built by `handInAs`, and the id in that reply
 * leads to the result reports, the wrong questions and the checked answers. `resultOf` looks a
 * result up by user and kind, so an exam's id doesn't open a practice report. `questionsFor`
 * prepares question lists for the user before they are sent, and `infoOf` builds the header that
 * the question pages share.
 */
import { clearAnswers } from '../data/answerCache'
import { moveToNextSet } from '../data/chapterTree'
import { courseOf, mayUse } from '../data/courses'
import {
  areAnswers,
  type Chapter,
  chapterOf,
  openQuestions,
  questionOf,
  questionsFor,
} from '../data/questions'
import {
  accuracyOf,
  answeredPart,
  checkedAnswers,
  handIn,
  nextChapter,
  type Result,
  resultOf,
  resultsOf,
  scoreOf,
  tallyOf,
  wrongQuestions,
} from '../data/results'
import { picture } from '../pictures'
import { answer, type Call, refuse, success } from '../respond'

/**
 * The title of a course with chapters must contain one of these three names. Otherwise `match`
 * returns null and the request throws.
 */
const bankName = (course_id: number) =>
  `${courseOf(course_id)!.title.match(/护士资格|初级护师|主管护师/)![0]}题库`

/**
 * `chapter_id` carries the chapter's `set_id`, not its `id`. An `index_url` that starts with `/#`
 * gets the origin of the request in front of it, others stay as they are, and a chapter without an
 * advert gets empty strings.
 */
const infoOf = ({ set_id, course_id, name, advert }: Chapter, request: Request) => ({
  id: course_id,
  course_id,
  chapter_id: set_id,
  chapter_name: name,
  top_name: bankName(course_id),
  index_name: advert?.index_name ?? '',
  index_url: advert?.index_url.replace(/^\/#/, `${new URL(request.url).origin}/#`) ?? '',
  doubt_status: course_id === 101 ? 1 : 0,
})

answer('exam/exams', ({ fields, user, request }) => {
  const chapter = chapterOf(fields.chapter_id)
  if (!chapter) return refuse('章节不存在')
  return success({
    info: infoOf(chapter, request),
    lists: questionsFor(user, openQuestions(user, chapter)),
  })
})

const noResult = refuse('考试记录不存在')

answer('exam/wrong_exams', ({ fields, user, request }) => {
  const result = resultOf(user, 'exam', fields.exam_id)
  if (!result) return noResult
  // The rows carry the chapter's `id` as `chapter_id`, while `info.chapter_id` is the `set_id`.
  const { id: chapter_id, course_id } = result.chapter
  const lists = questionsFor(user, wrongQuestions(result))
  return success({
    info: infoOf(result.chapter, request),
    lists: lists.map(question => ({ ...question, course_id, chapter_id })),
  })
})

answer(
  'exam/info',
  ({ fields, user }) => {
    const question = questionOf(Number(fields.id))
    return question ? success({ info: questionsFor(user, [question])[0] }) : refuse('题目不存在')
  },
  'guest',
)

answer('exam/parse', ({ fields, user, request }) => {
  const result = resultOf(user, 'exam', fields.exam_id)
  if (!result) return noResult
  return success({ info: infoOf(result.chapter, request), lists: questionsFor(user, checkedAnswers(result)) })
})

/**
 * Builds the handler for one kind of result. The three checks come before `handIn`, so a refused
 * request stores nothing and leaves the cached answers and the current set alone. The reply's key
 * follows the kind, `exam_id` or `practise_id`, which are the fields that the report handlers
 * read. The answer cache spells its key `practice`, unlike the kind.
 */
const handInAs =
  (kind: 'exam' | 'practise') =>
  ({ fields, user }: Call) => {
    const chapter = chapterOf(fields.chapter_id)
    if (!chapter) return refuse('章节不存在')
    if (!fields.exams?.length) return refuse('请至少做完一题')
    if (!areAnswers(openQuestions(user, chapter), fields.exams)) return refuse('答案有误')
    const { id } = handIn(user, kind, chapter, fields.exams)
    if (kind === 'practise') clearAnswers(user, 'practice', chapter.set_id)
    moveToNextSet(user, chapter)
    return success({ [`${kind}_id`]: id })
  }

answer('exam/exam_action', handInAs('exam'))
answer('exam/practise_action', handInAs('practise'))

const reportOf = (result: Result) => ({
  submit_time: result.submit_time,
  course_title: courseOf(result.chapter.course_id)!.title,
  chapter_name: result.chapter.name,
  score: scoreOf(result),
  total_score: 100,
  correct_rate: accuracyOf(result),
})

const adverts = [
  { image: picture('banner', '错题太多？\n跟着名师过一遍'), url: '/pages/free/free' },
  { image: picture('banner', '考前30天冲刺营'), url: '/pages/course_purchase/course?id=203' },
]

answer('exam/exam_fruit', ({ fields, user }) => {
  const result = resultOf(user, 'exam', fields.exam_id)
  if (!result) return noResult
  // Chapters are compared by identity, so results must share one chapter object. `Math.max` of no
  // scores is -Infinity, so the list has to include the result that was just found.
  const scores = resultsOf(user, 'exam')
    .filter(({ chapter }) => chapter === result.chapter)
    .map(scoreOf)
  const mine_score = Math.max(...scores)
  // The number of adverts follows from the id: result 1 shows none, result 2 one, result 3 two,
  // and result 4 none again.
  return success({
    info: { ...reportOf(result), max_score: 100, average_score: 71.5, mine_score },
    lists: tallyOf(result),
    adverts: adverts.slice(0, (result.id - 1) % 3),
  })
})

answer('exam/practise_fruit', ({ fields, user }) => {
  const result = resultOf(user, 'practise', fields.practise_id)
  if (!result) return refuse('练习记录不存在')
  const { chapter } = result
  // Score, accuracy and tally cover only the answered part, and the scores in `logs` are worked
  // out the same way, so they can be compared.
  const answered = answeredPart(result)
  return success({
    info: {
      ...reportOf(answered),
      buy_status: mayUse(user, chapter.course_id) ? 1 : 0,
      course_id: chapter.course_id,
      chapter_id: chapter.id,
      next_id: nextChapter(chapter)?.id ?? '',
    },
    lists: tallyOf(answered),
    logs: resultsOf(user, 'practise')
      .filter(other => other.chapter === chapter && other !== result)
      .map(other => ({ create_time: other.submit_time, score: scoreOf(answeredPart(other)) })),
  })
})

answer('exam/video_auth', ({ fields }) => success({ auth: `play-${fields.video_id}` }))
