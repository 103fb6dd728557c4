import { remembered } from '../respond'
import type { User } from '../users'
import { resultsOf } from './results'

export type CacheKind = 'practice' | 'examination' | 'simulation'

type CachedAnswers = Record<string, string | number>

/**
 * The answers from exams that, in the sample data, the user has already handed in when the server starts. They belong
 * in this cache, because the server keeps the answers of an exam even after the user has handed it in.
 */
const earlierAnswers = (user: User) =>
  resultsOf(user, 'exam').map(({ chapter, answers }): [number, CachedAnswers] => [
    chapter.set_id,
    { ...Object.fromEntries(answers), exam_time: 45 * answers.size },
  ])

const cachesOf = (user: User, kind: CacheKind) =>
  remembered(user, `${kind} cache`, () => new Map(kind === 'examination' ? earlierAnswers(user) : []))

/** The answers that the server has kept for a question set, by question id. Undefined if there are none. */
export const answersOf = (user: User, kind: CacheKind, set: number) => cachesOf(user, kind).get(set)

export const keepAnswers = (user: User, kind: CacheKind, set: number, answers: CachedAnswers) =>
  cachesOf(user, kind).set(set, { ...answersOf(user, kind, set), ...answers })

export const clearAnswers = (user: User, kind: CacheKind, set: number) => cachesOf(user, kind).delete(set)
