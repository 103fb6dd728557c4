import { ref } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $http, apis, recordOf } from '@/request/api'

interface Category {
  id: number
  name: string
}

export interface Article {
  id: number
  title: string
  /** 1: exam point, 2: hot */
  badge_type?: number
  /** 1: unlocked by sharing */
  share_status?: number
  read_num: number
}

interface MaterialAnswer {
  categories?: Category[]
  lists?: Article[]
  more?: number
}

/** "精选考点" */
export function usePoints() {
  const kao_info = ref<Category[]>([])
  const tabact = ref(0)
  let type = 0

  /** `info`: the category whose articles stand there. */
  const list = usePagedList<Article, { type: number; tabact: number }>(async page => {
    const info = { type, tabact: tabact.value }
    const answer = recordOf(await $http<MaterialAnswer>(apis.homeMaterial, { type, page }))
    if (!answer) return undefined
    if (!kao_info.value.length) kao_info.value = answer.categories ?? []
    return { items: answer.lists ?? [], last: !answer.more, info }
  })

  async function tabclick(id: number, index: number) {
    type = id
    tabact.value = index
    await list.reset({ keep: true })
    if (list.state.value === 'failed' && list.info.value) {
      type = list.info.value.type
      tabact.value = list.info.value.tabact
    }
  }

  async function load() {
    if (!list.started.value) await list.next()
  }

  return { kao_info, tabact, list, tabclick, load, show: load }
}

export type Points = ReturnType<typeof usePoints>
