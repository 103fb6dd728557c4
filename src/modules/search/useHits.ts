import { computed, ref, watch } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import type { Http } from '@/request/api'
import { usePage } from '@/runtime/page'

/**
 * Loads the hits of a search page by page; `ask` requests one page. After a new search, the old hits stay on screen
 * until the new ones replace them.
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

  // Scrolls to the first hit when the hits of a new search arrive. The user may be far down: after a failed search, the
  // button to try again stands below the old hits.
  watch(
    () => list.items.value[0],
    () => page.scrollTo(0),
  )

  async function search(keyword: string) {
    // Closes the phone's keyboard, which would cover the hits.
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

  /** Shows the hits for a text. Searches only if the last search was for another text or has failed. */
  async function show(keyword: string) {
    if (keyword !== asked || list.state.value === 'failed') await search(keyword)
    else wanted.value = true
  }

  /** Hides the hits, also those that are still loading. */
  function clear() {
    wanted.value = false
    endLoading()
  }

  return {
    list,
    /** The search text to which the hits on screen belong. */
    keyword: computed(() => list.info.value ?? ''),
    /** Whether the server has answered a search. `clear` sets this back to false. */
    found: computed(() => wanted.value && list.started.value),
    search,
    show,
    clear,
  }
}
