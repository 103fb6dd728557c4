import { reactive } from 'vue'
import { $http, type Http, recordOf } from '@/request/api'
import { type ChapterRow, type CourseRow, recordKinds, type TopRow } from './recordKinds'

interface RecordIndex {
  years?: (string | number)[]
  lists?: CourseRow[]
  tops?: TopRow[]
}

/**
 * The lists of questions in the current tab. Some lists contain questions from all courses, the others belong to one
 * chapter of a course.
 */
export function useRecordTree(firstTab: number) {
  /** Counts the requests for the lists. Only the answer to the latest one is used. */
  let round = 0

  /** Tells the server which tab and year to load. It counts the tabs from 1, but `tree.tab` counts them from 0. */
  const fields = () => ({ type: tree.tab + 1, year: tree.year })

  /** Loads the chapters of a course. Returns `undefined` if that failed. */
  async function chaptersOf({ id }: CourseRow, request = $http) {
    const { chapters } = recordKinds[tree.tab]!
    const res = await request<{ lists: ChapterRow[] }>(chapters, { course_id: id, ...fields() })
    return res?.code === 1 ? (recordOf(res)?.lists ?? []) : undefined
  }

  /**
   * Loads the lists of questions in the current tab. With `keep`, the old rows stay until the new ones arrive, and the
   * courses that the user has unfolded stay unfolded.
   */
  async function load({ keep = false, request = $http } = {}) {
    const asked = ++round
    if (!keep) tree.courses = tree.tops = undefined
    tree.isLoading = !tree.courses
    const res = await request<RecordIndex>(recordKinds[tree.tab]!.index, fields())
    if (asked !== round) return
    const { lists, tops = [], years } = recordOf(res) ?? {}
    if (keep && lists) await keepOpen(lists, request)
    if (asked !== round) return
    tree.isLoading = false
    if (!lists) return
    if (!tree.years.length && years?.length) {
      tree.years = years.map(String)
      tree.year = tree.years[0]!
    }
    tree.courses = lists
    tree.tops = tops
  }

  /**
   * Prepares the new `lists` of courses before they replace the old ones: courses that the user has opened stay open,
   * and their chapters are loaded again.
   */
  async function keepOpen(lists: CourseRow[], request: Http) {
    const before = ({ id }: CourseRow) => tree.courses?.find(course => course.id === id && course.open)
    const loaded = new Map<CourseRow, ChapterRow[] | undefined>()
    await Promise.all(
      lists.filter(before).map(async course => loaded.set(course, await chaptersOf(course, request))),
    )
    for (const course of lists) {
      const old = before(course)
      if (!old) continue
      const wasOpen = ({ id }: ChapterRow) => old.children?.find(chapter => chapter.id === id)?.open
      course.open = true
      course.children = (loaded.get(course) ?? old.children)?.map(chapter => ({
        ...chapter,
        open: wasOpen(chapter),
      }))
    }
  }

  /**
   * Opens or closes a course. If its chapters fail to load, the course stays closed, and the next tap requests them
   * again.
   */
  async function toggle(course: CourseRow) {
    if (course.isLoading) return
    if (course.open) {
      course.open = false
      return
    }
    const { tab, year } = tree
    course.isLoading = true
    const children = course.children?.length ? course.children : await chaptersOf(course)
    course.isLoading = false
    if (!children || tab !== tree.tab || year !== tree.year) return
    // While the chapters were loading, the list of courses may have been loaded again, and then holds new objects. So
    // the tapped course is looked up by its id.
    const row = tree.courses?.find(({ id }) => id === course.id)
    if (row) Object.assign(row, { children, open: true })
  }

  const tree = reactive({
    tab: firstTab,
    /** The chosen year. Empty until the server has sent the years from which the user can choose. */
    year: '',
    years: [] as string[],
    tops: undefined as TopRow[] | undefined,
    courses: undefined as CourseRow[] | undefined,
    isLoading: true,
    load,
    toggle,
  })
  return tree
}
