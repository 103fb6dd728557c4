import { keeperOf } from '@/modules/answering/answerKeeper'
import { $http, apis, holdsNothing } from '@/request/api'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

type Pairs = Parameters<typeof buildUrl>[1]

/**
 * Opens the exam from the cover page of its paper. An unfinished exam goes on at once. For a new exam, the user first
 * has to log in as a candidate.
 */
export function useExamEntry() {
  const page = usePage()
  const { busy: asking, alone } = oneAtATime()

  /** `paper`: the id under which the server keeps the answers of an unfinished exam. */
  async function enter(paper: number | undefined, query: Pairs, loginQuery = query) {
    const kept = await alone(() =>
      keeperOf('simulation', paper).load(async () => {
        const res = await $http(apis.cacheSimulation, { chapter_id: paper })
        return res?.code === 1 || holdsNothing(res) ? res : undefined
      }),
    )
    if (page !== topPage() || kept === undefined) return
    const folder = '/pages/examination_mock'
    push(kept ? buildUrl(`${folder}/examDetail`, query) : buildUrl(`${folder}/second`, loginQuery))
  }

  return { asking, enter }
}
