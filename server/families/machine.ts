/*
 * Serves mock papers: lists subjects and their papers, describes a paper together with the user's
 * past results, and runs practice on its questions. A paper's `course_id` ties it to the question
 * bank that has to be bought. Sitting a paper as an exam is left to the answers that `sittings`
 * builds. Practice is kept in the user's `mockPractices`, which `machine/practise_action` appends
 * to and `machine/practise_fruit` reads back by id.
 */
import { bankFigures, outlineOf } from '../data/chapterTree'
import { courseOf, mayUse } from '../data/courses'
import { timeText } from '../data/dates'
import { answersIn, attemptsLeft, mockResults, sittings } from '../data/mockExams'
import {
  cachedPaper,
  coverOf,
  type MockPaper,
  machinePaper,
  mockSubjects,
  nextPaper,
} from '../data/mockPapers'
import { mockPractices, practisable } from '../data/mockPractices'
import { areAnswers, questionsFor } from '../data/questions'
import { accuracyOf, answeredPart, scoreOf, tallyOf } from '../data/results'
import { answer, refuse, success } from '../respond'
import type { User } from '../users'

answer('machine/index', () => success({ lists: mockSubjects.map(({ id, title }) => ({ id, title })) }))

/**
 * Built once and shared by several handlers, so none of them may change it.
 */
const noPaper = refuse('试卷不存在')
const bought = (user: User, course_id: number) => (mayUse(user, course_id) ? 1 : 0)

answer('machine/info', ({ fields, user }) => {
  // The id can arrive as text, which `===` would never match with a number.
  const subject = mockSubjects.find(({ id }) => id === Number(fields.id))
  if (!subject) return refuse('科目不存在')
  const { papers, vip_id } = subject
  return success({
    info: { buy_status: bought(user, vip_id), vip_id },
    lists: papers.map(({ id, name }) => ({ id, name })),
  })
})

const rule =
  '<p>每套模拟卷每天的考试次数有限，交卷一次计为一次。</p><p>中途退出不计次数，可随时回来继续答题。次数于每日零点恢复。</p>'

/** How many more times the user may sit a question bank's mock paper today, and the offer to buy that bank. */
function offerOf(user: User, paper: MockPaper) {
  // The caller must pass a paper whose `course_id` names an existing course.
  const bank = courseOf(paper.course_id)!
  return {
    // Sent as text, because real servers send some numbers as text.
    surplus_num: String(attemptsLeft(user, paper)),
    bu_num: 0,
    simulation_rule: rule,
    vip_id: bank.id,
    vip_title: bank.title,
    chapter_num: outlineOf(bank.id).length,
    exam_num: bankFigures(user, bank.id).exam_num,
    price: bank.price,
    original_price: bank.original_price,
  }
}

answer('machine/subject', ({ fields, user }) => {
  const paper = machinePaper(fields.id)
  if (!paper) return noPaper
  const bank = courseOf(paper.course_id)!
  // The last entry must be the latest sitting, because `last_score` and `exam_id` below are read
  // from the end of this list.
  const results = mockResults(user, paper)
  const { info, lists } = coverOf(paper)
  // The average is rounded to a whole number: scores of 70 and 85 add up to 155, and 77.5 becomes
  // 78. The test for an empty list below prevents 0 / 0, which would be NaN.
  const sum = results.reduce((sum, { score }) => sum + score, 0)
  return success({
    info: {
      ...info,
      course_title: bank.title,
      type: bank.type,
      buy_status: bought(user, bank.id),
      course_id: bank.id,
      exam_number: results.length,
      average_score: results.length ? Math.round(sum / results.length) : 0,
      last_score: results.at(-1)?.score ?? 0,
      exam_id: results.at(-1)?.id ?? '',
      // The papers of a bank of mock papers (`type` 6) can be taken any number of times, so no attempts are counted.
      ...(bank.type === 6 ? { surplus_num: 0, bu_num: 0 } : offerOf(user, paper)),
    },
    lists,
  })
})

// Each key that `sittings` returns becomes a path under `machine/`, and `machinePaper` is how
// those answers find their paper.
for (const [name, answerer] of Object.entries(sittings(machinePaper))) answer(`machine/${name}`, answerer)

const notBought = refuse('请先购买课程')

answer('machine/practise_exams', ({ fields, user }) => {
  const paper = machinePaper(fields.id)
  if (!paper) return noPaper
  const questions = practisable(user, paper)
  if (!questions.length) return notBought
  // The `id` sent here is the paper's `set_id`, whereas `machine/practise_fruit` sends the paper's
  // own `id` as `chapter_id`.
  const { set_id: id, course_id, name } = paper
  return success({ info: { id, course_id, name }, lists: questionsFor(user, questions) })
})

answer('machine/practise_action', ({ fields, user }) => {
  const paper = cachedPaper(fields.id)
  // A paper without a course is turned away here, because the result page later reads the title
  // from that course.
  if (!paper?.course_id) return noPaper
  const questions = practisable(user, paper)
  // Checked before `areAnswers`, so that an empty submission gets its own message.
  if (!fields.exams?.length) return refuse('请至少做完一题')
  if (!areAnswers(questions, fields.exams)) return refuse('答案有误')
  const practices = mockPractices(user)
  // Ids count up from 1 by the list's length, so they stay unique only while no practice is
  // removed.
  const id = practices.length + 1
  practices.push({
    id,
    paper,
    questions,
    answers: answersIn(fields),
    submit_time: timeText(),
    subject: user.subject,
  })
  return success({ practise_id: id })
})

answer('machine/practise_fruit', ({ fields, user }) => {
  const practice = mockPractices(user).find(({ id }) => id === Number(fields.practise_id))
  if (!practice) return refuse('练习记录不存在')
  const { paper, submit_time } = practice
  // Score, accuracy and tally are all taken from this same part, so that the figures agree.
  const answered = answeredPart(practice)
  return success({
    info: {
      submit_time,
      course_title: courseOf(paper.course_id)!.title,
      chapter_name: paper.name,
      score: scoreOf(answered),
      total_score: 100,
      correct_rate: accuracyOf(answered),
      chapter_id: paper.id,
      next_id: nextPaper(paper)?.id ?? '',
    },
    // The result lists every type of question that the exam can have. "配伍题" is such a type, though this paper has none.
    lists: [...tallyOf(answered), { name: '配伍题', total_num: 0, correct_num: 0, error_num: 0 }],
  })
})
