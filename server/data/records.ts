import { remembered } from '../respond'
import type { User } from '../users'
import { outlineOf } from './chapterTree'
import { collectedQuestions } from './collected'
import { pastTime, thisYear } from './dates'
import { notedQuestions, questionNotes } from './questionNotes'
import { type Chapter, chapterOf, chapters, questionOf, questionsFor, setOf } from './questions'
import { wrongBook } from './results'

export type RecordKind = 'wrong' | 'note' | 'collect'

interface RecordEntry {
  question: number
  chapter: Chapter
  year: number
  done_answer: string
}

/**
 * An entry in one of a user's three lists of questions has an id of its own: the question's id plus the list's number
 * here.
 */
const firstIds: Record<RecordKind, number> = { wrong: 1_000_000, note: 2_000_000, collect: 3_000_000 }

/**
 * The chapters in which `chapterWith` looks for a question, beginning with the main question bank. The bank's first
 * chapter is left out, because it only repeats questions of the others.
 */
const places = chapters.slice(1)

/**
 * Finds the chapter of a question, for requests that don't name the chapter, like the answers of the daily practice.
 */
export const chapterWith = (question: number) =>
  places.find(({ questions }) => questions.some(({ id }) => id === question))

type Kept = 'note' | 'collect'

const keptQuestions: Record<Kept, (user: User) => number[]> = {
  note: notedQuestions,
  collect: user => [...collectedQuestions(user)],
}

/**
 * For sample data from before the server started: the day on which a user wrote a note on a question or added the
 * question to their collection.
 */
const firstDays: Record<Kept, (user: User, question: number) => string> = {
  note: (user, question) => questionNotes.on(question).find(({ author }) => author === user)!.create_time,
  collect: (_, question) => pastTime(question % 11 ? 30 : 395),
}

/**
 * For each question on which a user has written a note, or which they have added to their collection: the chapter and
 * the year in which they did so. The keys are the ids of the questions.
 */
const placesOf = (user: User, kind: Kept) =>
  remembered(
    user,
    `${kind} places`,
    () =>
      new Map(
        keptQuestions[kind](user).flatMap(question => {
          const chapter = chapterWith(question)
          const year = Number(firstDays[kind](user, question).slice(0, 4))
          return chapter ? [[question, { chapter, year }]] : []
        }),
      ),
  )

/**
 * Saves in which chapter a user has written a note on a question or added it to their collection. `place` is the `id`
 * or the `set_id` of the chapter.
 */
export function keepPlace(user: User, kind: Kept, question: number, place: unknown) {
  const named = setOf(place) ?? chapterOf(place)
  const chapter = named?.questions.some(({ id }) => id === question) ? named : chapterWith(question)
  if (chapter) placesOf(user, kind).set(question, { chapter, year: thisYear() })
}

export const notedIn = (user: User, question: number) =>
  placesOf(user, 'note').get(question)?.chapter ?? chapterWith(question)

const entriesOf = (kind: Kept) => (user: User) =>
  keptQuestions[kind](user).flatMap((question): RecordEntry[] => {
    const place = placesOf(user, kind).get(question)
    return place ? [{ question, ...place, done_answer: '' }] : []
  })

const readers: Record<RecordKind, (user: User) => RecordEntry[]> = {
  wrong: user => [...wrongBook(user)].map(([question, entry]) => ({ question, ...entry })),
  note: entriesOf('note'),
  collect: entriesOf('collect'),
}

/**
 * The years from which the user can choose on the page of one of the three lists (wrong questions, notes, starred
 * questions). These are all years from which any of the three lists has a question. If all three are empty, it is only
 * this year. The page opens with the first year returned, so the years found in its own list come first, beginning with
 * the latest.
 */
export function yearsOf(user: User, kind: RecordKind): number[] {
  const years = [readers[kind], ...Object.values(readers)].flatMap(read =>
    read(user)
      .map(({ year }) => year)
      .sort((a, b) => b - a),
  )
  return years.length ? [...new Set(years)] : [thisYear()]
}

const tops = [
  { type: 1, title: '全部题目', holds: () => true },
  { type: 2, title: '多选题', holds: ({ question }: RecordEntry) => questionOf(question)!.type === 2 },
]

export const topsOf = (user: User, kind: RecordKind) =>
  tops
    .map(({ type, title, holds }) => ({
      type,
      title,
      total_num: readers[kind](user).filter(holds).length,
    }))
    .filter(({ total_num }) => total_num)

const ofYear = (user: User, kind: RecordKind, year: unknown) =>
  readers[kind](user).filter(entry => entry.year === (Number(year) || yearsOf(user, kind)[0]))

export const coursesWith = (user: User, kind: RecordKind, year: unknown) => [
  ...new Set(ofYear(user, kind, year).map(({ chapter }) => chapter.course_id)),
]

/**
 * The id of a chapter without questions. The list of wrong answers shows it all the same, so that testers can see how
 * the app deals with an empty chapter.
 */
const emptyChapter = 1011

export function chaptersWith(user: User, kind: RecordKind, course: number, year: unknown) {
  const entries = ofYear(user, kind, year)
  const count = (sets: Chapter[]) => entries.filter(({ chapter }) => sets.includes(chapter)).length
  return outlineOf(course)
    .map(({ id, name, isParent, sets }) => ({
      id,
      name,
      total_num: count(sets),
      children: isParent ? sets.filter(set => count([set])).map(({ id, name }) => ({ id, name })) : [],
    }))
    .filter(({ id, total_num }) => total_num || (id === emptyChapter && kind === 'wrong'))
}

interface Scope {
  type?: unknown
  course_id?: unknown
  chapter_id?: unknown
  year?: unknown
}

function inScope(user: User, kind: RecordKind, { type, course_id, chapter_id, year }: Scope) {
  const top = tops.find(top => top.type === Number(type))
  if (top) return readers[kind](user).filter(top.holds)
  const chapter = chapterOf(chapter_id)
  const sets =
    outlineOf(Number(course_id)).find(({ id }) => id === Number(chapter_id))?.sets ?? (chapter && [chapter])
  return sets && ofYear(user, kind, year).filter(({ chapter }) => sets.includes(chapter))
}

/**
 * The questions in one part of a user's list of wrong answers, notes or starred questions, for example in one chapter.
 * Undefined if there is no such part.
 */
export const recordQuestions = (user: User, kind: RecordKind, scope: Scope) =>
  inScope(user, kind, scope)?.map(({ question, chapter, done_answer }) => ({
    ...questionsFor(user, [questionOf(question)!])[0]!,
    id: firstIds[kind] + question,
    exam_id: question,
    course_id: chapter.course_id,
    chapter_id: chapter.id,
    done_answer,
  }))

/**
 * Finds a question by its id in one of the user's lists, like the list of questions that the user got wrong. Each list
 * has its own id for the same question.
 */
export const questionIn = (kind: RecordKind, entry: unknown) => questionOf(Number(entry) - firstIds[kind])

/** Takes a question off the user's list of wrong answers, or deletes the user's notes on it. */
export function removeRecord(user: User, kind: 'wrong' | 'note', question: number) {
  if (kind === 'wrong') {
    wrongBook(user).delete(question)
    return
  }
  for (const { id, author } of [...questionNotes.on(question)])
    if (author === user) questionNotes.remove(user, id)
}
