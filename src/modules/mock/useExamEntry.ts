import { $http, apis, recordOf, refused } from '@/request/api'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

type Pairs = Parameters<typeof buildUrl>[1]

/** Leads from a paper's cover into its exam: straight to the room if one was begun and left, else to the login. */
export function useExamEntry() {
  const page = usePage()
  const { busy: asking, alone } = oneAtATime()

  /** `paper`: the id by which the server keeps the answers of an exam that was left. */
  async function enter(paper: number | undefined, query: Pairs, loginQuery = query) {
    const res = await alone(() =>
      $http<{ lists?: object | null }>(apis.cacheSimulation, { chapter_id: paper }),
    )
    // A refusal with an empty record means that nothing is kept. The room asks again anyway.
    const isAnswered = res?.code === 1 || (refused(res) && res.data)
    if (page !== topPage() || !isAnswered) return
    const folder = '/pages/examination_mock'
    const kept = recordOf(res)?.lists
    push(
      kept && !Array.isArray(kept)
        ? buildUrl(`${folder}/examDetail`, query)
        : buildUrl(`${folder}/second`, loginQuery),
    )
  }

  return { asking, enter }
}
