import { qrPicture } from '../pictures'
import { type Call, type Envelope, refuse, remembered, success } from '../respond'
import { regulars, type User } from '../users'
import { courseOf, mayUse } from './courses'
import { dayText, monthlyExamDay, pastTime, timeText, today } from './dates'
import { type MockPaper, machinePaper, monthlyExams, partsOf, simulationPaper } from './mockPapers'
import { mockPractices } from './mockPractices'
import { areAnswers, type Question, questionsFor } from './questions'
import {
  accuracyOf,
  answeredIn,
  checkedAnswers,
  type HandedIn,
  percent,
  scoreOf,
  tallyOf,
  wrongQuestions,
} from './results'

/** A mock exam that a user has taken and handed in. */
interface MockExam extends HandedIn {
  id: number
  paper: MockPaper
  submit_time: string
  /** How many minutes the user took. */
  exam_minute: number
  username: string
  admission_number: string
}

/**
 * The exams that each sample user in `regulars` has already taken when the server starts: the paper's id, and how many
 * answers were right. The first paper was taken many times, because the app draws a curve of a user's scores in the
 * same paper. On the second paper, every answer is right. The last two papers are long.
 */
const earlier: [paper: number, right: number][] = [
  ...[4, 5, 5, 6, 6, 7, 8, 7, 9].map((right): [number, number] => [7101, right]),
  [7102, 7],
  [7103, 139],
  [9703, 163],
]

const wrongAnswer = ({ option, answer }: Question) =>
  option.find(({ value }) => !answer.includes(value))?.value ?? '不记得了'

const seeds = (user: User): MockExam[] =>
  earlier.map(([id, right], i) => {
    const paper = (machinePaper(id) ?? simulationPaper(id))!
    const { questions } = paper
    const answers = questions.map((question, at): [number, string] => [
      question.id,
      at < right ? question.answer : wrongAnswer(question),
    ])
    return {
      id: 1 + i,
      paper,
      questions,
      answers: new Map(answers),
      submit_time: pastTime(4 * (earlier.length - i)),
      exam_minute: 29 - i,
      username: user.nickname,
      admission_number: `0${31_415 + 926 * i}`,
    }
  })

const marksOf = (exam: MockExam) => Math.round((exam.paper.total_score * scoreOf(exam)) / 100)

const mockExams = (user: User) =>
  remembered(user, 'mock exams', () => (regulars.includes(user) ? seeds(user) : []))

/** A user's results on a paper, the newest last. */
export const mockResults = (user: User, paper: MockPaper) =>
  mockExams(user)
    .filter(exam => exam.paper === paper)
    .map(exam => ({ ...exam, score: marksOf(exam) }))

/**
 * The papers that a user has really handed in, as exams and as practice. The invented results with which some sample
 * users start are left out.
 */
export const newMocks = (user: User) => [
  ...mockExams(user).slice(regulars.includes(user) ? earlier.length : 0),
  ...mockPractices(user),
]

/** The user's latest scores in monthly and national exams: at most three, from the last 30 days. */
export const recentScores = (user: User): number[] =>
  mockExams(user)
    .filter(({ paper, submit_time }) => simulationPaper(paper.id) && submit_time > dayText(new Date(), -30))
    .slice(-3)
    .map(marksOf)

const isMonthly = (paper: MockPaper) => monthlyExams.some(exam => exam.paper === paper.id)

/** Whether a user has sat one of the monthly exams on the day `since` or later. */
export const satMonthlyExam = (user: User, since: string) =>
  mockExams(user).some(({ paper, submit_time }) => submit_time >= since && isMonthly(paper))

/**
 * The results that use up a user's attempts at a paper. For a paper of a question bank, these are today's results. For
 * a monthly paper, they are those since the current monthly exams began, and for a national paper all results.
 */
export function countedResults(user: User, paper: MockPaper) {
  const since = paper.course_id ? today() : isMonthly(paper) ? dayText(monthlyExamDay()) : ''
  return mockResults(user, paper).filter(({ submit_time }) => submit_time >= since)
}

/** How often the user may still sit a paper. Undefined when there is no limit. */
export const attemptsLeft = (user: User, paper: MockPaper): number | undefined =>
  paper.attempts === undefined ? undefined : Math.max(0, paper.attempts - countedResults(user, paper).length)

export const answersIn = (sheet: Call['fields']) =>
  new Map<number, string>(sheet.exams.map(({ id, answer }: any) => [Number(id), answer]))

function handIn(user: User, paper: MockPaper, sheet: Call['fields']): MockExam {
  const exams = mockExams(user)
  const exam = {
    id: 1 + exams.length,
    paper,
    questions: paper.questions,
    answers: answersIn(sheet),
    submit_time: timeText(),
    subject: user.subject,
    exam_minute: Number(sheet.exam_time),
    username: String(sheet.username ?? ''),
    admission_number: String(sheet.admission_number ?? ''),
  }
  exams.push(exam)
  return exam
}

/**
 * What the result page shows besides the result. 1: nothing, 2: the user's earlier scores, 3: a QR code for the live
 * lesson about the paper
 */
const kindOf = ({ course_id }: MockPaper) => (course_id === undefined ? 3 : course_id === 107 ? 2 : 1)

function reportOf(user: User, exam: MockExam) {
  const { paper, exam_minute } = exam
  const all = paper.questions.length
  const { done: done_num, correct: correct_num } = answeredIn([exam])
  const results = mockResults(user, paper)
  const mine_score = Math.max(...results.map(({ score }) => score))
  return {
    info: {
      submit_time: exam.submit_time,
      course_title: paper.course_id === undefined ? '每月模考' : courseOf(paper.course_id)!.title,
      chapter_name: paper.name,
      score: marksOf(exam),
      total_score: paper.total_score,
      username: exam.username,
      admission_number: exam.admission_number,
      exam_minutes: String(paper.exam_minutes),
      exam_minute,
      surplus_minute: paper.exam_minutes - exam_minute,
      done_rate: String(percent(done_num, all)),
      done_num,
      undone_num: all - done_num,
      correct_num,
      correct_rate: accuracyOf(exam),
      chapter_id: paper.id,
      next_id: '',
      max_score: 100,
      average_score: 67.5,
      mine_score,
      type: kindOf(paper),
      course_status: paper.id === 8105 ? 0 : 1,
      course_img: qrPicture('模考直播讲解'),
      course_name: '模考直播讲解：名师带你逐题过一遍',
    },
    lists: tallyOf(exam),
    logs: results
      .filter(({ id }) => id <= exam.id)
      .map(({ submit_time, score }) => ({ create_time: submit_time.slice(0, 16), score })),
  }
}

const noPaper = refuse('试卷不存在')
const noExam = refuse('考试记录不存在')

/**
 * What the page with the explained answers advertises, by the id of the paper. Without the link `month_url`, the advert
 * is only a line of text.
 */
const offers: Record<number, { month_text: string; month_url?: string }> = {
  7101: { month_text: '名师直播讲解错题，限时解锁', month_url: '/#/pages/course_purchase/course?id=203' },
  9602: { month_text: '本月模考直播讲解，限时解锁', month_url: '/#/pages/course_purchase/course?id=203' },
  7103: { month_text: '本卷讲解视频将于周五上线' },
}

function setInfo({ id, set_id, course_id, name }: MockPaper, request: Request) {
  const { month_text = '', month_url } = offers[id] ?? {}
  return {
    course_id: course_id ?? 101,
    chapter_id: set_id,
    chapter_name: name,
    month_text,
    month_url: month_url ? new URL(month_url, request.url).href : '',
  }
}

/**
 * Makes the functions that answer the exam page's requests. `paperOf` finds a paper by its id: either only papers of
 * question banks, or only monthly and national ones.
 */
export function sittings(paperOf: typeof machinePaper) {
  /**
   * Calls `respond` with the paper that a request names. Refuses the request if the paper doesn't exist, or if it
   * belongs to a question bank that the user doesn't have.
   */
  const withPaper =
    (respond: (paper: MockPaper, call: Call) => Envelope) =>
    (call: Call): Envelope => {
      const paper = paperOf(call.fields.id)
      if (!paper) return noPaper
      if (paper.course_id && !mayUse(call.user, paper.course_id)) return refuse('请先购买课程')
      return respond(paper, call)
    }

  /**
   * Calls `respond` with the exam that a request names. Refuses the request if the user hasn't handed in this exam, or
   * if `paperOf` doesn't know its paper.
   */
  const withExam =
    (respond: (exam: MockExam, call: Call) => Envelope) =>
    (call: Call): Envelope => {
      const { exam_id, practise_id } = call.fields
      const exam = mockExams(call.user).find(({ id }) => id === Number(exam_id ?? practise_id))
      return exam && paperOf(exam.paper.id) ? respond(exam, call) : noExam
    }

  const reviewed = (questionsOf: (exam: MockExam) => Question[]) =>
    withExam((exam, { user, request }) =>
      success({ info: setInfo(exam.paper, request), lists: questionsFor(user, questionsOf(exam)) }),
    )

  return {
    exams: withPaper(paper =>
      success({ info: { id: paper.set_id, exam_minutes: paper.exam_minutes }, lists: partsOf(paper) }),
    ),

    exam_action: withPaper((paper, { fields, user }) => {
      if (!Array.isArray(fields.exams) || !areAnswers(paper.questions, fields.exams))
        return refuse('答案有误')
      if (attemptsLeft(user, paper) === 0) return refuse('考试次数已用完')
      return success({ exam_id: handIn(user, paper, fields).id })
    }),

    exam_fruit: withExam((exam, { user }) => success(reportOf(user, exam))),
    parse: reviewed(checkedAnswers),
    wrong_exams: reviewed(wrongQuestions),
  }
}
