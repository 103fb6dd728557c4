import { ref } from 'vue'
import type { Article } from '@/modules/articles/ArticleRow.vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { apis, recordOf } from '@/request/api'

interface Category {
  id: number
  name: string
}

export interface PointArticle extends Article {
  /** 1: the user can unlock the article by sharing it */
  share_status?: number
}

interface MaterialAnswer {
  categories?: Category[]
  lists?: PointArticle[]
  more?: number
}

/** Loads the section "精选考点": articles about topics that often come up in exams, sorted into categories. */
export function usePoints() {
  const categories = ref<Category[]>([])
  const current = ref(0)
  let type = 0

  /**
   * The articles of the chosen category. `info` tells which category the articles on screen belong to: if another
   * category can't be loaded, the highlight returns to this one.
   */
  const list = usePagedList<PointArticle, { type: number; current: number }>(async (page, request) => {
    const info = { type, current: current.value }
    const answer = recordOf(await request<MaterialAnswer>(apis.homeMaterial, { type, page }))
    if (!answer) return undefined
    if (!categories.value.length) categories.value = answer.categories ?? []
    return { items: answer.lists ?? [], last: !answer.more, info }
  })

  async function chooseCategory(id: number, index: number) {
    type = id
    current.value = index
    await list.reset({ keep: true })
    if (list.state.value === 'failed' && list.info.value) {
      type = list.info.value.type
      current.value = list.info.value.current
    }
  }

  async function load() {
    if (!list.started.value) await list.next()
  }

  return { categories, current, list, chooseCategory, load, show: load }
}

export type Points = ReturnType<typeof usePoints>
