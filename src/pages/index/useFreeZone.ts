/*
 * Holds the data of the free zone, the lines about what users have claimed there, and the user's
 * own claims. The zone and the claims are two separate sections: the claims are requested when a
 * tab is chosen, and the loading state handed out is that of the zone.
 */
import { computed, reactive, ref } from 'vue'
import { type FreeAnswer, useFreeItems } from '@/modules/free/useFreeItems'
import { apis, recordOf } from '@/request/api'
import { usePage } from '@/runtime/page'
import { useSection } from './useSection'

interface FreeIndex extends FreeAnswer {
  info: FreeAnswer['info'] & {
    left_icon: string
    left_url: string
    right_icon: string
    right_url: string
  }
  logs?: { nickname: string; object_title: string }[]
}

export interface Claim {
  image: string
  object_title: string
  receive_time: string
  /** What the user has claimed. 1: a course, 3: a membership, 2 and 4: goods that were ordered and come by post */
  object_type: number
}

/** Data of the section "免费专区" (free zone). */
export function useFreeZone() {
  const { query } = usePage()
  const zone = ref<FreeIndex>()
  const items = useFreeItems(zone)
  const logs = computed(() =>
    (zone.value?.logs ?? []).map(log => `${log.nickname}领取了【${log.object_title}】`),
  )
  const currentTab = ref<0 | 1>(0)
  const claims = ref<Claim[]>([])

  const section = useSection(
    () => !!zone.value,
    async request => {
      const { sid = null, cid = null, course_id = null } = query
      const answer = recordOf(await request<FreeIndex>(apis.free_index, { sid, cid, course_id }))
      // An answer without `info` is ignored. The result depends on `zone`, so a failed reload
      // still counts as a success while earlier data is there.
      if (answer?.info) zone.value = answer
      return !!zone.value
    },
  )

  const claimsSection = useSection(
    () => claims.value.length > 0,
    async request => {
      const lists = recordOf(await request<{ lists?: Claim[] }>(apis.free_haves))?.lists
      if (lists) claims.value = lists
      // An empty list is a valid answer and counts as a success, although the first function above
      // still reports the claims as not there.
      return !!lists
    },
  )

  function chooseTab(tab: 0 | 1) {
    currentTab.value = tab
    claimsSection.load()
  }

  return reactive({ zone, ...items, logs, currentTab, claims, ...section, chooseTab })
}

export type FreeZone = ReturnType<typeof useFreeZone>
