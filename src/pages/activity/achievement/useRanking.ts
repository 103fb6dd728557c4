import { computed, reactive, ref } from 'vue'
import { pageOf, usePagedList } from '@/modules/lists/usePagedList'
import { $quiet, apis } from '@/request/api'
import type { ScoreWallEntry } from './scoreWall'

/** The wall's ranking, which grows by "更多". */
export function useRanking() {
  /** Of the tab on show; the server knows what comes first. */
  const type = ref<number | string>('')

  const list = usePagedList<ScoreWallEntry>(
    async (page, request) => pageOf(await request(apis.achievement_rank, { type: type.value, page })),
    { aside: true },
  )

  return reactive({
    /** Likes move people from page to page: everybody stands here once. */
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
