import { leftover } from '@/request/leftovers'
import { isNumeric, listOf, recordWith } from '@/utils/shapes'

/** The chapter and the question set that the user opened last in a course. The device remembers them. */
interface LastChapter {
  /** The id of the course. */
  id: number
  /** The id of the chapter that was opened last. It contains further chapters or question sets. */
  chapter_id: number
  /** The id of the question set that the user started last in the chapter `chapter_id`. */
  last_id?: number
}

const kept = leftover('corseList', listOf(recordWith<LastChapter>({ id: isNumeric, chapter_id: isNumeric })))

const all = () => kept.read() ?? []

const findLast = (fits: (entry: LastChapter) => boolean) => all().filter(fits).pop()

/** Compares two ids as numbers: ids from a page's address are texts, and so are some that former versions stored. */
const isSame = (one: number | string | undefined, other: number | string | undefined) =>
  Number(one) === Number(other)

export const lastChapters = {
  ofCourse: (id?: string) => Number(findLast(entry => isSame(entry.id, id))?.chapter_id) || 0,

  inChapter: (chapter_id?: string) =>
    Number(findLast(entry => isSame(entry.chapter_id, chapter_id))?.last_id) || 0,

  /** Stores the chapter that the user has just opened in a course. It replaces the last chapter of the same course. */
  remember(entry: LastChapter) {
    const isOld = ({ id }: LastChapter) => isSame(id, entry.id)
    const entries = all()
    kept.store(entries.some(isOld) ? entries.map(old => (isOld(old) ? entry : old)) : [...entries, entry])
  },
}
