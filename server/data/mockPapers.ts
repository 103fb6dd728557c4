import { courseOf } from './courses'
import { bankQuestions, chapterOf, chapters, type Question } from './questions'

export interface MockPaper {
  /** Most requests name the paper by this id. For monthly and national papers, the app gets it as `chapter_id`. */
  id: number
  /** The id under which the answers of an unfinished exam are saved. The app gets it as the paper's `info.id`. */
  set_id: number
  /** The question bank that the paper belongs to. Missing for monthly and national papers. */
  course_id?: number
  name: string
  total_score: number
  exam_minutes: number
  /**
   * How often a user may sit the paper: each day if it belongs to a question bank, each month if it is a monthly one,
   * in all if it is a national one. Missing when there is no limit.
   */
  attempts?: number
  questions: Question[]
}

const paper = (
  id: number,
  name: string,
  questions: Question[],
  rest: Partial<MockPaper> = {},
): MockPaper => ({ id, set_id: id, name, total_score: 100, exam_minutes: 100, questions, ...rest })

/** The papers of those question banks that consist only of mock papers. */
const bankPapers = chapters
  .filter(({ course_id }) => courseOf(course_id)!.type === 6)
  .map(({ id, name, questions, set_id, course_id }) =>
    paper(id, name, questions, { set_id, course_id, exam_minutes: questions.length > 100 ? 120 : 30 }),
  )

const offered = (id: number, course_id: number, attempts: number, name: string, questions: Question[]) =>
  paper(id, name, questions, { set_id: 70_000 + id, course_id, attempts })

/** Mock papers that come with ordinary question banks. Users may sit each of them only a few times a day. */
const offeredPapers = [
  offered(8101, 101, 3, '专业实务 模拟卷一', bankQuestions(22, 1, 8, 13, 15, 7, 14, 30, 29, 52)),
  offered(8102, 101, 1, '实践能力 模拟卷一', bankQuestions(2, 10, 38, 44, 37, 21, 29)),
  offered(8103, 101, 0, '实践能力 模拟卷二', bankQuestions(3, 17, 42, 14, 52)),
  offered(8104, 104, 3, '基础知识 模拟卷一', bankQuestions(23, 25, 26, 30, 7, 29)),
  offered(8105, 104, 3, '相关专业知识 模拟卷一', bankQuestions(4, 11, 33, 37, 52)),
]

const machinePapers = [...bankPapers, ...offeredPapers]

/**
 * The exam subjects on the page that lists the mock papers of question banks. `vip_id` is the question bank that users
 * buy to get the papers.
 */
export const mockSubjects = [
  { id: 1, title: '护士资格', vip_id: 101 },
  { id: 2, title: '初级护师', vip_id: 104 },
  { id: 3, title: '主管护师', vip_id: 103 },
].map(subject => ({
  ...subject,
  papers: offeredPapers.filter(({ course_id }) => course_id === subject.vip_id),
}))

/** The monthly mock exams of this month. The last one has no paper yet. */
export const monthlyExams = [
  { id: 601, title: '护士资格 每月模考（上）', paper: 9601 },
  { id: 602, title: '护士资格 每月模考（下）', paper: 9602 },
  { id: 603, title: '初级护师 每月模考', paper: undefined },
]

const monthlyPapers = [
  paper(9601, '专业实务', bankQuestions(24, 1, 8, 13, 15, 30, 7, 52), { attempts: 3 }),
  paper(9602, '实践能力', bankQuestions(6, 12, 20, 34, 21, 14, 29), { attempts: 1 }),
]

/** The papers of the national mock exams. `attempts` counts the exam itself and the make-up exams. */
export const nationalPapers = [
  paper(9701, '专业实务', bankQuestions(9, 1, 13, 15, 30, 8), { attempts: 3 }),
  paper(9702, '实践能力', bankQuestions(2, 10, 38, 44, 37), { attempts: 1 }),
  paper(9703, '专业实务', chapterOf(1010)!.questions.slice(0, 200), { attempts: 1 }),
  paper(9704, '基础知识', bankQuestions(23, 25, 26, 30, 7), { attempts: 2 }),
]

export const machinePaper = (id: unknown) => machinePapers.find(paper => paper.id === Number(id))
/** Finds a paper of a monthly or national mock exam. The app sends the same requests for both kinds of exam. */
export const simulationPaper = (id: unknown) =>
  [...monthlyPapers, ...nationalPapers].find(paper => paper.id === Number(id))
export const cachedPaper = (set_id: unknown) =>
  [...machinePapers, ...monthlyPapers, ...nationalPapers].find(paper => paper.set_id === Number(set_id))

/** The next paper of the same question bank. */
export const nextPaper = ({ id, course_id }: MockPaper) =>
  machinePapers.find(paper => paper.course_id === course_id && paper.id > id)

const kinds = [
  {
    alias_name: '单选题',
    types: [1],
    remark: '每道题有五个备选答案，请从中选择一个最佳答案。',
  },
  {
    alias_name: '多选题',
    types: [2],
    remark: '每道题有五个备选答案，其中有两个或两个以上正确答案，多选、少选、错选均不得分。',
  },
  {
    alias_name: '填空与简答题',
    types: [4, 5],
    remark: '请在答题框内输入答案。填空题按题干要求的格式作答，简答题逐项写出要点。',
  },
]

const order = ['一', '二', '三']

/** The parts of a paper, one for each kind of question it has. The numbers of the questions run through all parts. */
export function partsOf({ id, questions }: MockPaper) {
  let num = 0
  return kinds
    .map(({ types, ...part }) => ({ ...part, exams: questions.filter(({ type }) => types.includes(type)) }))
    .filter(({ exams }) => exams.length)
    .map(({ exams, ...part }, i) => ({
      id: 10 * id + i,
      name: `第${order[i]}部分`,
      ...part,
      exams: exams.map(question => ({ ...question, num: ++num })),
    }))
}

/**
 * What the page before an exam shows of the paper. `sex` is 0, because the server doesn't know whether the user is a
 * man or a woman.
 */
export const coverOf = (paper: MockPaper) => ({
  info: {
    id: paper.set_id,
    name: paper.name,
    total_score: paper.total_score,
    exam_minutes: paper.exam_minutes,
    sex: 0,
  },
  lists: partsOf(paper).map(({ exams, remark, ...part }) => ({ ...part, exam_num: exams.length })),
})
