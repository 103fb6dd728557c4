import { leftover } from '@/request/leftovers'
import { isNumeric, listOf, recordWith } from '@/utils/shapes'
import type { VideoChapter } from './videoCourse'

/** The chapter and the lesson that the user opened last in a bought course. The device remembers them. */
interface Entry {
  course_id: number
  /** The chapter opened last. */
  chapter: VideoChapter
  /** The id of the lesson played last. */
  chapterLastId?: number
}

const kept = leftover(
  'video',
  listOf(recordWith<Entry>({ course_id: isNumeric, chapter: recordWith({ id: isNumeric }) })),
)

const all = () => kept.read() ?? []

const isOf = (course: number) => (entry: Entry) => Number(entry.course_id) === Number(course)

function change(course: number, fields: Partial<Entry>) {
  const entries = all()
  if (!entries.some(isOf(course))) return
  kept.store(entries.map(entry => (isOf(course)(entry) ? { ...entry, ...fields } : entry)))
}

/**
 * Remembers the last chapter and lesson of one course only: the first bought course that the user opens on this device.
 * In courses opened later, no chapter is marked, and each chapter begins with its first lesson.
 */
export const lastLessons = {
  /** The id of the chapter to mark as opened last. Before the user has opened any course, that is the first chapter. */
  markedChapter(course: number, chapters: VideoChapter[]): number | undefined {
    const entries = all()
    return entries.length ? Number(entries.find(isOf(course))?.chapter.id) : chapters[0]?.id
  },

  openChapter(course: number, chapter: VideoChapter) {
    if (all().length) change(course, { chapter })
    else kept.store([{ course_id: course, chapter }])
  },

  ofCourse: (course: number) => Number(all().find(isOf(course))?.chapterLastId),

  played: (course: number, lesson: number) => change(course, { chapterLastId: lesson }),
}
