import { computed, reactive, ref } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $quiet, apis, recordOf } from '@/request/api'
import type { ScoreWallEntry } from './scoreWall'

/** The wall's ranking, which grows by "更多". */
export function useRanking() {
  /** Of the tab on show; the server knows what comes first. */
  const type = ref<number | string>('')

  const list = usePagedList<ScoreWallEntry, { follows: boolean }>(
    async (page, request) => {
      const fields = { type: type.value, page }
      const answer = recordOf(
        await request<{ lists?: ScoreWallEntry[]; more?: number }>(apis.achievement_rank, fields),
      )
      return answer && { items: answer.lists ?? [], last: !answer.more, info: { follows: !!answer.more } }
    },
    { aside: true },
  )

  return reactive({
    /** Likes move people from page to page: everybody stands here once. */
    entries: computed(() => [...new Map(list.items.value.map(entry => [entry.id, entry])).values()]),
    state: list.state,
    isEmpty: list.isEmpty,
    follows: computed(() => !!list.info.value?.follows),
    more: () => list.lookFurther(),
    lookUp: list.lookUp,
    renew: () => list.reset({ keep: true, request: $quiet }),
    open(of: number | string) {
      type.value = of
      return list.reset()
    },
  })
}
