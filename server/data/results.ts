import { remembered } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { pastTime, thisYear, timeText, today } from './dates'
import { type Chapter, chapterOf, chapters, openQuestions, type Question } from './questions'

export interface Result {
  id: number
  chapter: Chapter
  /** The questions of the chapter that were open to the user. If the chapter was locked, only the first ones were. */
  questions: Question[]
  submit_time: string
  /** The answers that the user handed in, by the question's id. */
  answers: Map<number, string>
  /**
   * The id of the exam that the user was preparing for, as each exam has its own statistics. Missing in sample results.
   */
  subject?: number
}

type Kind = 'exam' | 'practise'

interface Entry {
  id: number | string
  answer: string
}

/**
 * Rewrites a user's answer so that it can be compared with the right one: "C,A" becomes "A,C", and a typed answer that
 * is right but written a little differently becomes the right answer itself.
 */
export function normalized({ type, option, answer }: Question, given = ''): string {
  if (option.length) {
    const order = option.map(({ value }) => value)
    return given
      .split(',')
      .sort((a, b) => order.indexOf(a) - order.indexOf(b))
      .join(',')
  }
  const plain = (text: string) => text.replaceAll('：', ':').replace(/[\s。]/g, '')
  const isRight =
    type === 5
      ? answer.split('、').every(part => plain(given).includes(part))
      : plain(given) === plain(answer)
  return isRight ? answer : given
}

export type HandedIn = Pick<Result, 'questions' | 'answers' | 'subject'>

export const checkedAnswers = ({ questions, answers }: HandedIn) =>
  questions.map(question => ({
    ...question,
    check_answer: normalized(question, answers.get(question.id)),
  }))

/** The questions that were answered wrongly. Those without an answer aren't included. */
export const wrongQuestions = (result: HandedIn) =>
  checkedAnswers(result).filter(({ answer, check_answer }) => check_answer && answer !== check_answer)

/** How many questions were answered, and how many of these answers were right. */
export function answeredIn(results: HandedIn[]) {
  const answered = results.flatMap(checkedAnswers).filter(({ check_answer }) => check_answer)
  return {
    done: answered.length,
    correct: answered.filter(({ answer, check_answer }) => answer === check_answer).length,
  }
}

const wrongAnswer = ({ answer, option }: Question) =>
  option.find(({ value }) => !answer.includes(value))?.value ?? '不记得了'

/** Makes a sample result that was handed in `days` days ago. If `every` is 3, each third answer is wrong. */
function seed(id: number, chapter_id: number, every: number, days: number): Result {
  const chapter = chapterOf(chapter_id)!
  const { questions } = chapter
  const answers = questions.map((question, i): [number, string] => [
    question.id,
    (i + 1) % every ? question.answer : wrongAnswer(question),
  ])
  return { id, chapter, questions, submit_time: pastTime(days), answers: new Map(answers) }
}

const seeds: { [kind in Kind]: () => Result[] } = {
  exam: () => [seed(1, 1005, 3, 12), seed(2, 1002, 4, 6), seed(3, 1003, 5, 2)],
  // The result page differs for these three: a chapter that another one follows, the last chapter of a course, and a
  // chapter of a course that the sample user hasn't bought.
  practise: () => [seed(1, 1005, 3, 9), seed(2, 2005, 6, 4), seed(3, 4001, 4, 1)],
}

export const resultsOf = (user: User, kind: Kind) =>
  remembered(user, `${kind} results`, () => (regulars.includes(user) ? seeds[kind]() : []))

export const resultOf = (user: User, kind: Kind, id: unknown) =>
  resultsOf(user, kind).find(result => result.id === Number(id))

interface WrongQuestion {
  chapter: Chapter
  /** The user's wrong answer. */
  done_answer: string
  year: number
  /** The day on which the user answered the question. */
  day: string
}

/** Questions that the sample user answered wrongly earlier: their chapter's id, how many, and how many years ago. */
const wrongSeeds = [
  [1010, 34, 0],
  [1003, 4, 0],
  [1004, 3, 0],
  [1008, 1, 0],
  [2003, 5, 1],
] as const

function seedWrong(user: User): Map<number, WrongQuestion> {
  if (user !== sampleUser) return new Map()
  return new Map(
    wrongSeeds.flatMap(([id, count, yearsAgo]) => {
      const chapter = chapterOf(id)!
      return chapter.questions.slice(0, count).map((question, i): [number, WrongQuestion] => {
        const day = pastTime(yearsAgo ? 400 : 1 + ((3 * i) % 28)).slice(0, 10)
        const year = Number(day.slice(0, 4))
        return [question.id, { chapter, done_answer: wrongAnswer(question), year, day }]
      })
    }),
  )
}

/** The questions that a user has answered wrongly, by their ids. New ones come last. */
export const wrongBook = (user: User) => remembered(user, 'wrong questions', () => seedWrong(user))

/**
 * Adds the wrong answers of a result to the user's list of wrong answers. `chapterOf` finds the chapter of a question.
 */
export function noteWrong(
  user: User,
  result: HandedIn,
  chapterOf: (question: number) => Chapter | undefined,
) {
  for (const { id, check_answer } of wrongQuestions(result)) {
    const chapter = chapterOf(id)
    if (!chapter) continue
    wrongBook(user).delete(id)
    wrongBook(user).set(id, {
      chapter,
      done_answer: check_answer,
      year: thisYear(),
      day: today(),
    })
  }
}

/** Saves the answers that a user has handed in, and adds the wrong ones to the user's list of wrong answers. */
export function handIn(user: User, kind: Kind, chapter: Chapter, exams: Entry[]): Result {
  const results = resultsOf(user, kind)
  const result = {
    id: 101 + results.length,
    chapter,
    questions: openQuestions(user, chapter),
    submit_time: timeText(),
    subject: user.subject,
    answers: new Map(exams.map(({ id, answer }) => [Number(id), answer])),
  }
  results.push(result)
  noteWrong(user, result, () => chapter)
  return result
}

/** Leaves out the questions without an answer, because users can hand in a practice before they have done all of it. */
export const answeredPart = <T extends HandedIn>(result: T): T => ({
  ...result,
  questions: result.questions.filter(({ id }) => result.answers.get(id)),
})

export const percent = (part: number, whole: number) => (whole ? Math.round((100 * part) / whole) : 0)

/** The percentage of all questions that were answered correctly. */
export const scoreOf = (result: HandedIn) => percent(answeredIn([result]).correct, result.questions.length)

const typeNames = [
  [1, '单选题'],
  [2, '多选题'],
  [4, '填空题'],
  [5, '简答题'],
] as const

/** The percentage of answers that were right. Unlike in `scoreOf`, questions without an answer don't count. */
export function accuracyOf(result: HandedIn): number {
  const { done, correct } = answeredIn([result])
  return percent(correct, done)
}

/** For each type of question in a result: how many there are, and how many were answered correctly and wrongly. */
export function tallyOf(result: HandedIn) {
  return typeNames.flatMap(([wanted, name]) => {
    const questions = result.questions.filter(({ type }) => type === wanted)
    const { done, correct } = answeredIn([{ ...result, questions }])
    return questions.length
      ? [{ name, total_num: questions.length, correct_num: correct, error_num: done - correct }]
      : []
  })
}

export const nextChapter = ({ id, course_id }: Chapter) =>
  chapters.find(chapter => chapter.course_id === course_id && chapter.id > id && chapter.questions.length)
