import { leftover } from '@/request/leftovers'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import type { ChapterRow, CourseRow, SubChapterRow, TopRow } from './recordKinds'

/**
 * The list of questions that the user opened last in one of the tabs: wrong questions, notes or starred questions. The
 * device stores one such entry for each tab.
 */
export type RecordEntry = {
  /** The index of the tab, counted from 0. */
  current: number
  /** The year that the user had chosen in the tab. Missing in entries that older versions of the app stored. */
  year?: string
} & (
  | { top: false; course: CourseRow; chapter: ChapterRow; chapterLast: SubChapterRow | null }
  | { top: true; jump: TopRow }
)

const isTitled = recordWith<{ title: string }>({ title: isText })

const isEntry = (value: unknown): value is RecordEntry =>
  recordWith<RecordEntry>({ current: isNumeric })(value) &&
  (value.top
    ? isTitled(value.jump)
    : isTitled(value.course) && recordWith<ChapterRow>({ id: isNumeric, name: isText })(value.chapter))

const kept = leftover('recordList', listOf(isEntry))

const all = () => kept.read() ?? []

const others = (tab: number) => all().filter(({ current }) => current !== tab)

export const lastLists = {
  ofTab: (tab: number) => all().find(({ current }) => current === tab),
  remember: (entry: RecordEntry) => kept.store([...others(entry.current), entry]),
  forget: (tab: number) => kept.store(others(tab)),
}

export const titleOf = (entry: RecordEntry) =>
  entry.top
    ? entry.jump.title
    : [entry.course.title, entry.chapter.name, entry.chapterLast?.name].filter(Boolean).join(' ')

/** The short name of the list: unlike `titleOf`, it leaves out the name of the course. */
export const nameOf = (entry: RecordEntry) =>
  entry.top ? entry.jump.title : (entry.chapterLast ?? entry.chapter).name
