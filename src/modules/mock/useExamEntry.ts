import { ref } from 'vue'
import { $http, apis, refused } from '@/request/api'
import { usePage } from '@/runtime/page'
import { push, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

type Pairs = Parameters<typeof buildUrl>[1]

/** The way from a cover into its exam: back into the one that was left, else through the login. */
export function useExamEntry() {
  const page = usePage()
  const asking = ref(false)

  /** `paper`: by which the server keeps the answers. */
  async function enter(paper: number | undefined, query: Pairs, loginQuery = query) {
    if (asking.value) return
    asking.value = true
    const res = await $http<{ lists?: unknown } | null>(apis.cacheSimulation, { chapter_id: paper })
    asking.value = false
    if (page !== topPage() || !(res?.code === 1 || (refused(res) && res.data))) return
    const wasLeft = !!res.data?.lists
    const folder = '/pages/examination_mock'
    push(wasLeft ? buildUrl(`${folder}/examDetail`, query) : buildUrl(`${folder}/second`, loginQuery))
  }

  return { asking, enter }
}
