import { qrPicture } from '../pictures'
import { atStart, remembered } from '../respond'
import type { User } from '../users'
import { attemptsLeft, mockResults } from './mockExams'
import { coverOf, nationalPapers, simulationPaper } from './mockPapers'

interface NationalExam {
  id: number
  subject: number
  title: string
  exam_num: number
  /** The id of the exam's paper. Missing while the paper is still being made. */
  paper?: number
  time: ExamTime
}

interface ExamTime {
  text: string
  begins?: Date
  ends?: Date
}

export const nationalExams: NationalExam[] = []

/**
 * Sets the exams' times by today's date, so that one exam always runs until the end of the month and another begins on
 * the next 16th.
 */
atStart(() => {
  const now = new Date()
  const [year, month] = [now.getFullYear(), now.getMonth()]
  const lastDay = new Date(year, month + 1, 0)
  const thisMonth: ExamTime = {
    text: `${month + 1}月1日 至 ${month + 1}月${lastDay.getDate()}日`,
    ends: new Date(year, month + 1, 1),
  }
  const begins = new Date(year, month + (now.getDate() < 16 ? 0 : 1), 16, 9)
  const nextDay = new Date(begins.getFullYear(), begins.getMonth(), 17)
  const toCome: ExamTime = { text: `${begins.getMonth() + 1}月16日 09:00`, begins, ends: nextDay }

  const exam = (
    id: number,
    subject: number,
    title: string,
    time: ExamTime,
    exam_num: number,
    paper?: number,
  ): NationalExam => ({ id, subject, title, time, exam_num, paper })
  nationalExams.splice(
    0,
    nationalExams.length,
    exam(701, 11, '护士资格全国模考 第三场', thisMonth, 8364, 9701),
    exam(702, 11, '护士资格全国模考 第四场', toCome, 1207, 9702),
    exam(703, 11, '护士资格全国模考 第二场（200题）', { text: '', ends: now }, 15_920, 9703),
    exam(705, 11, '护士资格全国模考 补考场', { text: '' }, 0),
    exam(704, 12, '初级护师全国模考 第一场', thisMonth, 2045, 9704),
  )
})

/** Whether an exam has begun. 1: not yet, 2: in progress, 3: over */
export function statusOf({ time: { begins, ends } }: NationalExam): number {
  const now = new Date()
  if (begins && now < begins) return 1
  return ends && now >= ends ? 3 : 2
}

export const examOf = (id: unknown) => nationalExams.find(exam => exam.id === Number(id))
export const examOfPaper = (paper: unknown) => nationalExams.find(exam => exam.paper === Number(paper))

/** An exam with the fields that lists of exams show. */
export const rowOf = (exam: NationalExam) => ({
  id: exam.id,
  name: exam.title,
  exam_time: exam.time.text,
  status: statusOf(exam),
  exam_num: exam.exam_num,
  chapter_id: exam.paper ?? 0,
})

/** What the page before a national exam shows: the paper, and the user's last result and remaining attempts. */
export function nationalCover(user: User, exam: NationalExam) {
  const { id, title } = exam
  const paper = simulationPaper(exam.paper)
  if (!paper) return { info: { id, title }, lists: [] }
  const { info, lists } = coverOf(paper)
  const last = mockResults(user, paper).at(-1)
  const left = attemptsLeft(user, paper) ?? 0
  return {
    info: {
      ...info,
      id,
      chapter_id: paper.id,
      title,
      // Sent as text, because real servers send some numbers as text.
      status: String(statusOf(exam) === 1 ? 0 : 1),
      exam_id: last?.id ?? '',
      score: last?.score ?? '',
      surplus_num: last ? 0 : 1,
      bu_num: last ? left : left - 1,
    },
    lists,
  }
}

/** The user's result in a national exam. `exam_id` is the id that the exam got when the user handed it in. */
export const nationalResult = (user: User, exam_id: unknown) =>
  nationalPapers.flatMap(paper => mockResults(user, paper)).find(({ id }) => id === Number(exam_id))

/**
 * Groups of users who sit exams together. A link to an exam names the group by `gid`, and by `cid` one of its exams.
 */
const groups = [
  {
    id: 21,
    exams: [
      { cid: 1, id: 704, basic_type: 3 },
      { cid: 2, id: 701, basic_type: 1 },
      { cid: 3, id: 703, basic_type: 1 },
    ],
  },
]

export const groupOf = (gid: unknown) => groups.find(({ id }) => id === Number(gid))

export interface Teacher {
  tid: number
  nickname: string
  img: string
  /**
   * The id of an exam subject. The app's page with this teacher's mock exams shows one subject at a time, and users can
   * share it. For this subject, the shared link leads to the formal exam, for all others to a trial exam.
   */
  formal?: number
}

const teachers: Teacher[] = []
atStart(() => {
  teachers.splice(0, teachers.length, {
    tid: 31,
    nickname: '陈静老师',
    img: qrPicture('陈静老师'),
    formal: 11,
  })
})

export const teacherOf = (tid: unknown) => teachers.find(teacher => teacher.tid === Number(tid))

const tidOf = ({ id }: User) => 20_000 + id

export const teacherRecord = (user: User) => teacherOf(tidOf(user))

/** Saves a teacher's name and the picture of their QR code. Any user becomes a teacher by saving these. */
export function saveTeacher(user: User, record: Pick<Teacher, 'img' | 'nickname'>): Teacher {
  const known = teacherRecord(user)
  if (known) return Object.assign(known, record)
  const teacher = { tid: tidOf(user), ...record }
  teachers.push(teacher)
  return teacher
}

/** What a user has filled in to register for mock exams. The server adds a `number`, which no form shows. */
export const registrations = (user: User) =>
  remembered(user, 'registration', (): { record?: Record<string, unknown> } => ({}))
