import { $http, apis, recordOf, refused } from '@/request/api'
import { oneAtATime } from '@/runtime/oneAtATime'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

type Pairs = Parameters<typeof buildUrl>[1]

/** The way from a cover into its exam: back into the one that was left, else through the login. */
export function useExamEntry() {
  const page = usePage()
  const { busy: asking, alone } = oneAtATime()

  /** `paper`: by which the server keeps the answers. */
  async function enter(paper: number | undefined, query: Pairs, loginQuery = query) {
    const res = await alone(() =>
      $http<{ lists?: object | null }>(apis.cacheSimulation, { chapter_id: paper }),
    )
    // A refusal may carry an empty record: then nothing speaks against a login, and the room asks again.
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
