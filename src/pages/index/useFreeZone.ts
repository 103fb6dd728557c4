import { computed, reactive, ref } from 'vue'
import { type FreeAnswer, useFreeItems } from '@/modules/free/useFreeItems'
import { $http, apis, recordOf } from '@/request/api'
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
  /** 1 and 3 are for learning, 2 and 4 have an order. */
  object_type: number
}

/** "免费专区" */
export function useFreeZone() {
  const { query } = usePage()
  const myFreeData = ref<FreeIndex>()
  const items = useFreeItems(myFreeData)
  const logs = computed(() =>
    (myFreeData.value?.logs ?? []).map(log => `${log.nickname}领取了【${log.object_title}】`),
  )
  const freeCurrent = ref<0 | 1>(0)
  const myFreeList = ref<Claim[]>([])

  const section = useSection(
    () => !!myFreeData.value,
    async () => {
      const { sid = null, cid = null, course_id = null } = query
      const answer = recordOf(await $http<FreeIndex>(apis.free_index, { sid, cid, course_id }))
      if (answer?.info) myFreeData.value = answer
      return !!myFreeData.value
    },
  )

  const claims = useSection(
    () => myFreeList.value.length > 0,
    async () => {
      const lists = recordOf(await $http<{ lists?: Claim[] }>(apis.free_haves))?.lists
      if (lists) myFreeList.value = lists
      return !!lists
    },
  )

  function navFreeChange(tab: 0 | 1) {
    freeCurrent.value = tab
    claims.load()
  }

  return reactive({ myFreeData, ...items, logs, freeCurrent, myFreeList, ...section, navFreeChange })
}

export type FreeZone = ReturnType<typeof useFreeZone>
