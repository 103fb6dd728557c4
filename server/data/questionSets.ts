import { atStart, remembered } from '../respond'
import { regulars, sampleUser, type User } from '../users'
import { keepAnswers } from './answerCache'
import { pastTime, timeText } from './dates'
import { chaptersHolding } from './doubts'
import { type Question, questionOf } from './questions'
import type { HandedIn } from './results'

/**
 * A question in a set that a user has put together, or in the basket for a new set. `id` belongs to this entry, not to
 * the question.
 */
export interface Entry {
  id: number
  question: Question
}

/** A set of questions that a user put together. */
export interface ComposedSet {
  id: number
  /** A second id of the set. The answers of a user who hasn't finished the set are saved under it. */
  chapter_id: number
  owner: User
  name: string
  entries: Entry[]
  /**
   * Only the owner of the set sees its questions. Other users who open the set are offered the course with this id
   * instead. 0: no course
   */
  course_id?: number
}

/**
 * The answers that a user has handed in for a set. `mode` tells how the user did the set. 1: as practice, 2: as an exam
 */
interface SetResult extends HandedIn {
  id: number
  set: ComposedSet
  mode: number
  seconds: number
  submit_time: string
}

let sets: ComposedSet[] = []
let results: SetResult[] = []
let entryId = 0

const entriesOf = (questions: number[]): Entry[] =>
  questions.map(id => ({ id: ++entryId, question: questionOf(id)! }))

const numbers = (from: number, count: number) => Array.from({ length: count }, (_, i) => from + i)

/** The ids of some of the sample user's sets, by the number of questions in the set. */
const setsOfSize = { 1: 31, 5: 32, 31: 33, 120: 34 } as const

/**
 * The ids of three question sets by another user. The first belongs to a course that the sample user can buy, the
 * second to a course that the sample user owns already, the third to no course.
 */
const foreignSets = { toBuy: 91, owned: 92, none: 93 } as const

const setResults = { practice: 41, exam: 42 } as const

export function addSet(
  owner: User,
  name: string,
  questions: number[],
  more: { id?: number; course_id?: number } = {},
) {
  const id = more.id ?? Math.max(99, ...sets.map(({ id }) => id)) + 1
  const course_id = more.course_id ?? chaptersHolding(questions[0]!)[0]?.course_id
  sets.push({ id, chapter_id: 60_000 + id, owner, name, entries: entriesOf(questions), course_id })
}

const topics = ['循环', '呼吸', '消化', '外科', '妇产', '儿科', '基础', '综合']

atStart(() => {
  sets = []
  results = []
  entryId = 5000

  for (const [i, topic] of [...topics, ...topics, '考前'].entries())
    addSet(sampleUser, `${topic}易错题${i < 8 ? '' : '（二）'}`, numbers(1 + 3 * i, 2 + (i % 6)), {
      id: 11 + i,
    })
  addSet(sampleUser, '只差这一题', [7], { id: setsOfSize[1] })
  addSet(sampleUser, '睡前五题', [2, 7, 15, 24, 29], { id: setsOfSize[5] })
  addSet(sampleUser, '内外妇儿&基础 100%拿下 #2', numbers(15, 31), { id: setsOfSize[31] })
  addSet(sampleUser, '考前最后一遍', [...numbers(1001, 50), ...numbers(2001, 50), ...numbers(3001, 20)], {
    id: setsOfSize[120],
  })
  const somebody = regulars[1]!
  addSet(somebody, '阿美的易错题', [1, 2, 3], { id: foreignSets.toBuy, course_id: 105 })
  addSet(somebody, '阿美的真题', [4, 5], { id: foreignSets.owned, course_id: 101 })
  addSet(somebody, '阿美的笔记题', [6], { id: foreignSets.none, course_id: 0 })

  // The sample user has begun two sets without finishing them: one as practice, one as an exam.
  keepAnswers(sampleUser, 'practice', 60_000 + setsOfSize[31], { 15: 'A', 16: 'A', 21: 'B,A' })
  keepAnswers(sampleUser, 'examination', 60_000 + setsOfSize[5], { 2: 'A', 7: 'D,A', exam_time: 75 })

  const done = composedSet(sampleUser, setsOfSize[5])!
  const answers = new Map([
    [2, 'A'],
    [7, 'E,D,B,A'],
    [15, 'D'],
  ])
  for (const [mode, id, seconds] of [
    [1, setResults.practice, 125],
    [2, setResults.exam, 4210],
  ] as const)
    results.push({
      id,
      set: done,
      mode,
      seconds,
      submit_time: pastTime(4 - mode),
      questions: questionsOf(done),
      answers,
    })
})

/** The question sets that a user has put together, the newest first. */
export const composedSets = (user: User) => sets.filter(({ owner }) => owner === user).reverse()

/** Finds one of the question sets that the user has put together. Undefined if the set belongs to another user. */
export const composedSet = (user: User, id: unknown) => composedSets(user).find(set => set.id === Number(id))

export const anySet = (id: unknown) => sets.find(set => set.id === Number(id))

export const questionsOf = ({ entries }: ComposedSet) => entries.map(({ question }) => question)

/** Finds one of the user's own sets by its `chapter_id`, in the form that is needed for saving unfinished answers. */
export function cachedSet(user: User, chapter_id: unknown) {
  const set = composedSets(user).find(set => set.chapter_id === Number(chapter_id))
  return set && { set_id: set.chapter_id, questions: questionsOf(set) }
}

export function removeSet(set: ComposedSet) {
  sets = sets.filter(other => other !== set)
}

/**
 * Adds questions to a question set, or to the basket in which a user collects questions for a new set. Questions that
 * are already there aren't added again.
 */
export function addTo({ entries }: { entries: Entry[] }, questions: number[]) {
  const missing = questions.filter(id => !entries.some(({ question }) => question.id === id))
  entries.push(...entriesOf(missing))
}

/** Questions that a user has collected for a new set, the newest last. */
export const basketOf = (user: User) =>
  remembered(user, 'basket', () => ({ entries: entriesOf(user === sampleUser ? numbers(3, 25) : []) }))

export const handedInSet = (user: User, id: unknown) =>
  results.find(result => result.id === Number(id) && result.set.owner === user)

export const earlierResults = ({ set, id }: SetResult) =>
  results.filter(result => result.set === set && result.id !== id)

export function handInSet(set: ComposedSet, more: Pick<SetResult, 'mode' | 'seconds' | 'answers'>) {
  const id = Math.max(...results.map(({ id }) => id)) + 1
  const result = { id, set, questions: questionsOf(set), submit_time: timeText(), ...more }
  results.push(result)
  return result
}
