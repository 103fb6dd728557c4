import { computed, type Ref, ref, shallowRef } from 'vue'

/** One page of a list: its rows and whether more follow. Nothing: the request failed. */
export type PageOfList<Item> = { items: Item[]; last: boolean } | undefined

type PagedListState = 'idle' | 'loading' | 'failed' | 'end'

/**
 * A list that arrives page by page. One request at a time; the page number rises on success only; what was asked for
 * before a reset is dropped when it comes late.
 */
export function usePagedList<Item>(load: (page: number) => Promise<PageOfList<Item>>) {
  const items = ref([]) as Ref<Item[]>
  const state = shallowRef<PagedListState>('idle')
  const started = shallowRef(false)
  let page = 0
  let round = 0

  /** Asks for the next page, unless one is on its way or the end is reached. */
  async function next() {
    if (state.value !== 'end') await lookFurther()
  }

  /** Asks for the next page even past the end: there may be more by now. */
  async function lookFurther() {
    if (state.value !== 'loading') await fetchPage(page + 1, round)
  }

  /** Starts anew at the first page. `keep`: the old rows stay until the new ones are here. */
  async function reset({ keep = false } = {}) {
    round++
    page = 0
    if (!keep) {
      items.value = []
      started.value = false
    }
    await fetchPage(1, round)
  }

  async function fetchPage(wanted: number, asked: number) {
    const wasComplete = wanted > 1 && state.value === 'end'
    state.value = 'loading'
    const answer = await load(wanted)
    if (asked !== round) return
    if (!answer) {
      state.value = wasComplete ? 'end' : 'failed'
      return
    }
    page = wanted
    items.value = wanted === 1 ? answer.items : [...items.value, ...answer.items]
    state.value = answer.last ? 'end' : 'idle'
    started.value = true
  }

  return {
    items,
    state,
    /** The first page is here. */
    started,
    isEmpty: computed(() => started.value && items.value.length === 0),
    next,
    lookFurther,
    reset,
  }
}

export type PagedList<Item = unknown> = ReturnType<typeof usePagedList<Item>>
