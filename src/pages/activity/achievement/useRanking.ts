import { computed, reactive, ref } from 'vue'
import { pageOf, usePagedList } from '@/modules/lists/usePagedList'
import { $quiet, apis } from '@/request/api'
import type { ScoreWallEntry } from './scoreWall'

/** The ranking of exam results. "更多" loads its next page. */
export function useRanking() {
  /** The `type` of the tab whose ranking is shown. Empty at first: the server then sends the first tab's ranking. */
  const type = ref<number | string>('')

  const list = usePagedList<ScoreWallEntry>(
    async (page, request) => pageOf(await request(apis.achievement_rank, { type: type.value, page })),
    { aside: true },
  )

  return reactive({
    /**
     * The loaded entries without duplicates. If likes change the place of an entry between two loads, the server may
     * send this entry on two pages.
     */
    entries: computed(() => [...new Map(list.items.value.map(entry => [entry.id, entry])).values()]),
    state: list.state,
    isEmpty: list.isEmpty,
    follows: list.follows,
    more: () => list.lookFurther(),
    lookUp: list.lookUp,
    renew: () => list.reset({ keep: true, request: $quiet }),
    open(of: number | string) {
      type.value = of
      return list.reset()
    },
  })
}
