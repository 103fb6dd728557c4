import { ref } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $http, apis } from '@/request/api'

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
  categories: Category[]
  lists: Article[]
  more: number
}

/** "精选考点" */
export function usePoints() {
  const kao_info = ref<Category[]>([])
  const tabact = ref(0)
  let type = 0
  /** The category whose articles stand there. */
  let standing = { type, tabact: 0 }

  const list = usePagedList<Article>(async page => {
    const res = await $http<MaterialAnswer>(apis.homeMaterial, { type, page })
    if (res?.code !== 1 || !res.data) return undefined
    if (!kao_info.value.length) kao_info.value = res.data.categories
    return { items: res.data.lists, last: !Number(res.data.more) }
  })

  async function tabclick(id: number, index: number) {
    type = id
    tabact.value = index
    await list.reset({ keep: true })
    // A later tap is on its way.
    if (list.state.value === 'loading') return
    if (list.state.value === 'failed') {
      type = standing.type
      tabact.value = standing.tabact
    } else standing = { type, tabact: tabact.value }
  }

  async function load() {
    if (!list.started.value) await list.next()
  }

  return { kao_info, tabact, list, tabclick, load }
}

export type Points = ReturnType<typeof usePoints>
