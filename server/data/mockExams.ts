import { type Call, type Envelope, refuse, remembered, success } from '../answers'
import { qrPicture } from '../pictures'
import { regulars, type User } from '../users'
import { courseOf, ownedCourses } from './courses'
import { type MockPaper, machinePaper, partsOf } from './mockPapers'
import { areAnswers } from './questions'
import { daysAgo, percent, wrongQuestions } from './results'

/** A paper handed in from the exam room. */
interface MockExam {
  id: number
  paper: MockPaper
  submit_time: string
  /** Marks. */
  score: number
  done_num: number
  correct_num: number
  /** Minutes used. */
  exam_minute: number
  username: string
  admission_number: string
}

/** Marks of earlier exams on the paper that shows them as a line. */
const earlier = [42, 55, 51, 63, 60, 72, 78, 74, 86]

const seeds = (user: User): MockExam[] =>
  earlier.map((score, i) => {
    const paper = machinePaper(7101)!
    const { length } = paper.questions
    return {
      id: 1 + i,
      paper,
      submit_time: daysAgo(4 * (earlier.length - i)),
      score,
      done_num: length,
      correct_num: Math.round((score / 100) * length),
      exam_minute: 29 - i,
      username: user.nickname,
      admission_number: `0${31_415 + 926 * i}`,
    }
  })

const mockExams = (user: User) =>
  remembered(user, 'mock exams', () => (regulars.includes(user) ? seeds(user) : []))

/** What a user handed in of a paper, the newest last. */
export const mockResults = (user: User, paper: MockPaper) =>
  mockExams(user).filter(exam => exam.paper === paper)

/** Nothing where there is no limit. */
export const attemptsLeft = (user: User, paper: MockPaper): number | undefined =>
  paper.attempts === undefined ? undefined : Math.max(0, paper.attempts - mockResults(user, paper).length)

function handIn(user: User, paper: MockPaper, sheet: Call['fields']): MockExam {
  const { questions, total_score } = paper
  const answers = new Map<number, string>(sheet.exams.map(({ id, answer }: any) => [Number(id), answer]))
  const correct_num = questions.length - wrongQuestions({ questions, answers }).length
  const exams = mockExams(user)
  const exam = {
    id: 1 + exams.length,
    paper,
    submit_time: daysAgo(0),
    score: Math.round((total_score * correct_num) / questions.length),
    done_num: answers.size,
    correct_num,
    exam_minute: Number(sheet.exam_time),
    username: String(sheet.username ?? ''),
    admission_number: String(sheet.admission_number ?? ''),
  }
  exams.push(exam)
  return exam
}

/** 1 the score alone, 2 with the earlier ones, 3 with a QR code for the live lesson about it. */
const kindOf = ({ course_id }: MockPaper) => (course_id === undefined ? 3 : course_id === 107 ? 2 : 1)

function reportOf(user: User, exam: MockExam) {
  const { paper, done_num, exam_minute } = exam
  const all = paper.questions.length
  const results = mockResults(user, paper)
  const mine_score = Math.max(...results.map(({ score }) => score))
  return {
    info: {
      submit_time: exam.submit_time,
      course_title: paper.course_id === undefined ? '每月模考' : courseOf(paper.course_id)!.title,
      chapter_name: paper.name,
      score: exam.score,
      total_score: paper.total_score,
      username: exam.username,
      admission_number: exam.admission_number,
      exam_minutes: String(paper.exam_minutes),
      exam_minute,
      surplus_minute: paper.exam_minutes - exam_minute,
      done_rate: String(percent(done_num, all)),
      done_num,
      undone_num: all - done_num,
      correct_num: exam.correct_num,
      max_score: Math.max(96, mine_score),
      average_score: 67.5,
      mine_score,
      type: kindOf(paper),
      course_status: paper.id === 9601 ? 0 : 1,
      course_img: qrPicture('模考直播讲解'),
      course_name: '模考直播讲解：名师带你逐题过一遍',
    },
    lists: [],
    logs: results
      .slice(0, results.indexOf(exam))
      .map(({ submit_time, score }) => ({ create_time: submit_time.slice(0, 16), score })),
  }
}

const noPaper = refuse('试卷不存在')

/** How the exam room is answered, for the papers of one kind. */
export function sittings(paperOf: typeof machinePaper) {
  /** Papers of banks are for those who bought them. */
  const withPaper =
    (respond: (paper: MockPaper, call: Call) => Envelope) =>
    (call: Call): Envelope => {
      const paper = paperOf(call.fields.id)
      if (!paper) return noPaper
      if (paper.course_id && !ownedCourses(call.user).has(paper.course_id)) return refuse('请先购买课程')
      return respond(paper, call)
    }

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

    exam_fruit({ fields, user }: Call): Envelope {
      const exam = mockExams(user).find(({ id }) => id === Number(fields.exam_id))
      return exam && paperOf(exam.paper.id) ? success(reportOf(user, exam)) : refuse('考试记录不存在')
    },
  }
}
