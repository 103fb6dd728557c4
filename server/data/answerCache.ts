import { remembered } from '../respond'
import type { User } from '../users'

export type CacheKind = 'practice' | 'examination' | 'simulation'

type CachedAnswers = Record<string, string | number>

const cachesOf = (user: User, kind: CacheKind) =>
  remembered(user, `${kind} cache`, () => new Map<number, CachedAnswers>())

/** Answers of a set that isn't handed in yet, by question; nothing before the first one. */
export const answersOf = (user: User, kind: CacheKind, set: number) => cachesOf(user, kind).get(set)

export const keepAnswers = (user: User, kind: CacheKind, set: number, answers: CachedAnswers) =>
  cachesOf(user, kind).set(set, { ...answersOf(user, kind, set), ...answers })

export const clearAnswers = (user: User, kind: CacheKind, set: number) => cachesOf(user, kind).delete(set)
