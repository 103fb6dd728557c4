import { leftover } from '@/request/leftovers'
import { isNumeric, listOf, recordWith } from '@/utils/shapes'
import type { BookEntry } from './books'

/** The chapter and document that the user opened last in a bought book, as stored on the device. */
interface Entry {
  course_id: number
  chapter: BookEntry
  /** The id of the document that the user opened last in `chapter`. */
  chapterLastId?: number
}

const kept = leftover(
  'book',
  listOf(recordWith<Entry>({ course_id: isNumeric, chapter: recordWith({ id: isNumeric }) })),
)

/**
 * Returns what is stored about a book. The stored list never has more than one entry, for the book that was read last.
 * So for any other book, the result is undefined.
 */
const entryOf = (course: number): Entry | undefined =>
  (kept.read() ?? []).find(({ course_id }) => Number(course_id) === course)

const inChapter = (course: number, chapter: number) => {
  const entry = entryOf(course)
  return Number(entry?.chapter?.id) === chapter ? entry : undefined
}

const keep = (entry: Entry) => kept.store([entry])

export const lastBook = {
  chapter: (course: number) => Number(entryOf(course)?.chapter?.id),

  document: (course: number, chapter: number) => Number(inChapter(course, chapter)?.chapterLastId),

  rememberChapter(course: number, chapter: BookEntry) {
    keep({ ...inChapter(course, chapter.id), course_id: course, chapter })
  },

  rememberDocument(course: number, chapter: number, document: number) {
    const entry = inChapter(course, chapter)
    if (entry) keep({ ...entry, chapterLastId: document })
  },
}
