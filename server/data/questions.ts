import { type Call, type Envelope, refuse } from '../respond'
import type { User } from '../users'
import { collectedQuestions } from './collected'
import { mayUse, sharedChapters } from './courses'
import { type BankQuestion, questionBank, type Topic } from './questionBank'
import { searchable } from './searchable'
import { subjectQuestions } from './subjectQuestions'

export interface Question {
  id: number
  name: string
  type: number
  option: { name: string; value: string; text: string }[]
  answer: string
  [field: string]: unknown
}

/** A chapter of a question bank. The answers of a user who hasn't finished the chapter are saved under its `set_id`. */
export interface Chapter {
  id: number
  set_id: number
  course_id: number
  name: string
  questions: Question[]
  /** The text and the link of the advert that the exam page shows as a strip. */
  advert?: { index_name: string; index_url: string }
}

const letters = ['A', 'B', 'C', 'D', 'E']

const typeOf = ({ options, answer }: BankQuestion) => (!options ? 4 : answer.length > 1 ? 2 : 1)

/**
 * Long papers need more questions than the bank has. So ids above 1000 repeat it: 1001 and 2001 are question 1 again.
 */
const round = 1000

export function questionOf(id: number): Question | undefined {
  const source = (id < round ? searchable : questionBank)[(id % round) - 1]
  if (!source) return undefined
  const { stem, options = [], answer, analyze, point = '', star = 0, more } = source
  return {
    id,
    name: stem,
    type: typeOf(source),
    option: options.map((text, i) => ({ name: letters[i]!, value: letters[i]!, text })),
    answer: options.length ? [...answer].join(',') : answer,
    analyze,
    knowledge_point: point,
    star,
    image: '',
    iv_type: 0,
    img_video: '',
    file_type: 0,
    analyze_file: '',
    ...more,
  }
}

/**
 * Makes a handler for requests about one question, whose id is in `exam_id`. It refuses if there is no such question.
 */
export const onQuestion =
  (respond: (question: number, call: Call) => Envelope) =>
  (call: Call): Envelope => {
    const id = Number(call.fields.exam_id)
    return questionOf(id) ? respond(id, call) : refuse('题目不存在')
  }

/**
 * Whether users can give this answer to a question: it must name existing options, none of them twice, and only one if
 * a single option is right. Typed answers and empty answers are always possible.
 */
export function isAnswer({ type, option }: Question, answer: unknown): boolean {
  if (typeof answer !== 'string') return false
  if (!answer || !option.length) return true
  const values = answer.split(',')
  const isKnown = values.every(
    (given, i) => option.some(({ value }) => value === given) && values.indexOf(given) === i,
  )
  return isKnown && (type !== 1 || values.length === 1)
}

/**
 * Checks the answers that a user hands in: each must be possible for one of these questions, and none of the questions
 * may be answered twice.
 */
export const areAnswers = (questions: Question[], entries: { id: unknown; answer: unknown }[]) =>
  new Set(entries.map(({ id }) => Number(id))).size === entries.length &&
  entries.every(entry =>
    questions.some(question => question.id === Number(entry.id) && isAnswer(question, entry.answer)),
  )

const pick = (wanted: (question: BankQuestion) => boolean, most = Number.POSITIVE_INFINITY) =>
  questionBank.flatMap((source, i) => (wanted(source) ? [questionOf(i + 1)!] : [])).slice(0, most)

const about = (topic: Topic) => pick(source => source.topic === topic)

const many = (count: number) =>
  Array.from(
    { length: count },
    (_, i) => questionOf(round * (1 + Math.floor(i / questionBank.length)) + 1 + (i % questionBank.length))!,
  )
/** Finds questions by their ids. An id is the question's place in `searchable`, counted from 1. */
export const bankQuestions = (...ids: number[]) => ids.map(id => questionOf(id)!)

const numberOf = (question: BankQuestion) => searchable.indexOf(question) + 1

/** All questions on a subject, which is named as in `subjectQuestions`. */
export const questionsOn = (subject: string) => bankQuestions(...subjectQuestions.get(subject)!.map(numberOf))

const onSubjects = [...subjectQuestions.keys()].flatMap(questionsOn)

/**
 * The remaining questions, which are neither in the bank nor in `subjectQuestions`. Most of them ask for the first
 * measure in nursing a patient.
 */
const firstMeasures = searchable
  .slice(questionBank.length)
  .map(question => questionOf(numberOf(question))!)
  .filter(({ id }) => !onSubjects.some(other => other.id === id))

const advert = {
  index_name: '名师备考公开课，限时免费领取',
  index_url: '/#/pages/course_purchase/course?id=1674',
}

const chapter = (
  course_id: number,
  id: number,
  name: string,
  questions: Question[],
  rest: Partial<Chapter> = {},
): Chapter => ({ id, set_id: id, course_id, name, questions, ...rest })

export const chapters: Chapter[] = [
  chapter(
    101,
    1001,
    '入门自测 十道单选题',
    pick(source => typeOf(source) === 1 && !source.more, 10),
  ),
  chapter(101, 1002, '第一章 基础护理知识和技能', about('基础'), { advert }),
  chapter(101, 1003, '第二章 循环系统疾病的护理', about('循环'), {
    set_id: 71003,
    advert: { index_name: '免费专区，好课限时领', index_url: '/pages/free/free' },
  }),
  chapter(101, 1004, '第三章 呼吸系统疾病的护理', about('呼吸'), { set_id: 71004 }),
  chapter(101, 1005, '第四章 消化系统疾病的护理', about('消化')),
  chapter(101, 1006, '第五章 外科疾病的护理', about('外科')),
  chapter(101, 1007, '第六章 妊娠、分娩和产褥期疾病的护理', about('妇产')),
  chapter(101, 1008, '第七章 新生儿和儿童疾病的护理', about('儿科')),
  chapter(101, 1009, '第八章 综合练习', about('综合')),
  chapter(101, 1010, '考前500题', many(500)),
  chapter(101, 1011, '2027年新增考点', []),
  chapter(101, 1012, '护理操作与专科护理', [...firstMeasures, ...onSubjects]),
  chapter(
    102,
    2001,
    '2026年 专业实务',
    pick(({ topic }) => topic !== '综合'),
    { set_id: 72001 },
  ),
  chapter(
    102,
    2002,
    '2026年 实践能力',
    pick(({ topic }) => topic !== '基础'),
    { set_id: 72002 },
  ),
  ...['专业实务', '实践能力'].map((name, i) =>
    chapter(102, 2003 + i, `2025年 ${name}`, about(i ? '外科' : '基础')),
  ),
  chapter(102, 2005, '2024年 仿真模拟卷', about('综合')),
  chapter(103, 3001, '密卷一 基础知识', about('基础')),
  chapter(103, 3002, '密卷二 相关专业知识', about('外科')),
  chapter(103, 3003, '密卷三 专业实践能力', about('循环')),
  chapter(104, 4001, '高频考点 内科', [...about('循环'), ...about('呼吸'), ...about('消化')]),
  chapter(104, 4002, '高频考点 外科', about('外科')),
  chapter(104, 4003, '高频考点 妇产科', about('妇产')),
  chapter(104, 4004, '高频考点 儿科', about('儿科')),
  chapter(104, 4005, '高频考点 首要的护理措施', firstMeasures),
  chapter(104, 4006, '高频考点 护理操作与专科护理', onSubjects),
  chapter(105, 5001, '第一章 护理程序与医院环境', about('基础')),
  chapter(105, 5002, '第二章 循环系统疾病的护理', about('循环')),
  chapter(105, 5003, '第三章 呼吸系统疾病的护理', about('呼吸')),
  chapter(105, 5004, '第四章 消化系统疾病的护理', about('消化')),
  chapter(105, 5005, '考前综合卷', about('综合')),
  chapter(107, 7101, '人机模拟卷一', bankQuestions(22, 1, 8, 13, 15, 7, 14, 30, 29, 52), { set_id: 77101 }),
  chapter(107, 7102, '人机模拟卷二', bankQuestions(16, 24, 32, 40, 21, 37, 52), { set_id: 77102 }),
  chapter(107, 7103, '考前全真卷 240题', many(240), { set_id: 77103 }),
  chapter(179, 1791, '押题卷一 专业实务', [...about('基础'), ...about('综合')]),
  chapter(179, 1792, '押题卷二 实践能力', [...about('循环'), ...about('呼吸'), ...about('消化')]),
  chapter(179, 1793, '押题卷三 专科护理', [...about('外科'), ...about('妇产'), ...about('儿科')]),
]

export const chapterOf = (id: unknown) => chapters.find(chapter => chapter.id === Number(id))

export const setOf = (id: unknown) => chapters.find(chapter => chapter.set_id === Number(id))

/** The id of the chapter that everybody can use without buying or sharing anything. */
export const freeSet = 5001

/**
 * The questions of a chapter that a user can do: all if the chapter is free, or open to the user by a purchase, a
 * membership or sharing. Otherwise only the first five, for a try.
 */
export const openQuestions = (user: User, { id, course_id, questions }: Chapter) =>
  id === freeSet || mayUse(user, course_id) || sharedChapters(user).has(id)
    ? questions
    : questions.slice(0, 5)

/** Adds to each question whether it is in the user's collection. */
export const questionsFor = (user: User, questions: Question[]) =>
  questions.map(question => ({
    ...question,
    collect_status: collectedQuestions(user).has(question.id) ? 1 : 0,
  }))
