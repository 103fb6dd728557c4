import { reactive, shallowRef } from 'vue'
import { useReload } from '@/request/reload'
import { usePage } from '@/runtime/page'
import { reportIn, type ScoreInfo, type TypeTally } from './ScoreReport.vue'

export interface PracticeInfo extends ScoreInfo {
  /** The id of the chapter that the user practised. */
  chapter_id: number
  /** The id of the next chapter, if there is one. */
  next_id?: number | ''
  course_id?: number
  buy_status?: 0 | 1
}

interface PracticeReport {
  info: PracticeInfo
  lists: TypeTally[]
}

/**
 * Loads the result of a practice from the endpoint `path`. The id of the practice is in the page's query.
 * `PracticeResult` shows the result.
 */
export function usePracticeResult(path: string) {
  const { practise_id, time } = usePage().query
  const report = shallowRef<PracticeReport>()

  const load = useReload(
    async request => reportIn(await request<PracticeReport>(path, { practise_id }, { type: 'post' })),
    answer => {
      report.value = answer
    },
    { once: true },
  )

  return reactive({ report, load, time })
}
