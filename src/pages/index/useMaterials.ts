import { ref } from 'vue'
import type { Advert } from '@/modules/adverts/SlotAdvert.vue'
import type { Article } from '@/modules/articles/ArticleRow.vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $http, $quiet, apis, recordOf } from '@/request/api'
import { untilKnown } from '@/request/reload'
import { within } from '@/utils/clock'

type Row = Article | Advert

/** How long, in ms, the articles wait for the adverts among them. After that, they appear without adverts. */
const patience = 1000

export const isAdvert = (row: Row): row is Advert => 'image' in row && !!row.image

/**
 * Puts the adverts among the first articles: an advert of type 1 after the second article, an advert of type 2 after
 * the fourth. With two adverts, type 2 gets the index 5 instead of 4, because the first advert takes up a row, too.
 */
function withAdverts(articles: Article[], adverts: Advert[]): Row[] {
  const rows: Row[] = [...articles]
  const places: Record<number, number> = { 1: 2, 2: adverts.length > 1 ? 5 : 4 }
  for (const advert of adverts) {
    const place = places[advert.type]
    if (place !== undefined) rows.splice(place, 0, advert)
  }
  return rows
}

export function useMaterials() {
  const category = ref<number>()
  let adverts: Advert[] = []

  const loadAdverts = untilKnown(async request => {
    const res = await request<{ lists?: Advert[] }>(apis.getAdv, { type: 1 })
    adverts = recordOf(res)?.lists?.filter(isAdvert) ?? []
    return !!res
  })
  loadAdverts($quiet)

  const list = usePagedList<Row>(
    async (page, request) => {
      const advertsCame = page === 1 && within(patience, loadAdverts($quiet))
      const answer = recordOf(
        await request<{ lists?: Article[]; total_page?: number }>(apis.indexMaterial, {
          page,
          type: category.value,
        }),
      )
      await advertsCame
      if (!answer) return undefined
      const { lists = [], total_page = 1 } = answer
      return { items: page === 1 ? withAdverts(lists, adverts) : lists, last: page >= total_page }
    },
    { aside: true },
  )

  function choose(id?: number, request = $http) {
    category.value = id
    list.reset({ request })
  }

  return { category, list, choose }
}
