import { leftover } from '@/request/leftovers'
import { isNumeric, listOf, recordWith } from '@/utils/shapes'

/** Where the candidate was last in a course. It is stored on the device. */
interface LastChapter {
  /** The id of the course. */
  id: number
  /** The parent chapter opened last. */
  chapter_id: number
  /** The question set in that chapter that was started last. */
  last_id?: number
}

const kept = leftover('corseList', listOf(recordWith<LastChapter>({ id: isNumeric, chapter_id: isNumeric })))

const all = () => kept.read() ?? []

const findLast = (fits: (entry: LastChapter) => boolean) => all().filter(fits).pop()

/** Entries of former versions hold some numbers as texts. */
const isSame = (one: number | string | undefined, other: number | string | undefined) =>
  Number(one) === Number(other)

export const lastChapters = {
  ofCourse: (id?: string) => Number(findLast(entry => isSame(entry.id, id))?.chapter_id) || 0,

  inChapter: (chapter_id?: string) =>
    Number(findLast(entry => isSame(entry.chapter_id, chapter_id))?.last_id) || 0,

  /** Stores one entry for each course: a new one replaces the old one. */
  remember(entry: LastChapter) {
    const isOld = ({ id }: LastChapter) => isSame(id, entry.id)
    const entries = all()
    kept.store(entries.some(isOld) ? entries.map(old => (isOld(old) ? entry : old)) : [...entries, entry])
  },
}
