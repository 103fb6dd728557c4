import { computed, ref, watch } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import type { Http } from '@/request/api'
import { usePage } from '@/runtime/page'

/**
 * What was found for a text, page by page; `ask` gives one. The hits of a search stay until those of the next are here:
 * never do two stand in one list.
 */
export function useHits<Hit>(
  ask: (keyword: string, page: number, request: Http) => Promise<PageOfList<Hit>>,
) {
  const page = usePage()
  const wanted = ref(false)
  let asked = ''
  let endLoading = () => {}

  const list = usePagedList<Hit, string>(async (number, request) => {
    const keyword = asked
    const hits = await ask(keyword, number, request)
    return hits && { ...hits, info: keyword }
  })

  // A search begins at its first hit, also one that was asked for again below the hits of the last.
  watch(
    () => list.items.value[0],
    () => page.scrollTo(0),
  )

  async function search(keyword: string) {
    // The phone's keyboard would lie over the hits.
    ;(document.activeElement as HTMLElement | null)?.blur()
    asked = keyword
    const first = list.reset({ keep: wanted.value })
    wanted.value = true
    endLoading()
    const end = page.showLoading('搜索中...')
    endLoading = end
    await first
    end()
  }

  /** Shows the hits of a text again; asks only if they aren't here or on their way. */
  async function show(keyword: string) {
    if (keyword !== asked || list.state.value === 'failed') await search(keyword)
    else wanted.value = true
  }

  /** Puts the hits away, also those that are still on their way. */
  function clear() {
    wanted.value = false
    endLoading()
  }

  return {
    list,
    /** What the hits on screen were searched for. */
    keyword: computed(() => list.info.value ?? ''),
    /** A search has answered, and nothing has cleared it. */
    found: computed(() => wanted.value && list.started.value),
    search,
    show,
    clear,
  }
}
