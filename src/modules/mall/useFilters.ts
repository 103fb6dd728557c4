import { reactive } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import { apis, holdsNothing, recordOf } from '@/request/api'
import { useAside } from '@/request/reload'
import { usePage } from '@/runtime/page'

interface FilterGroup {
  name: string
  /** The request field that carries the id of the chosen option. */
  field: string
  items: { id: number; title: string }[]
  /** Whether the options of this group of filters are hidden. */
  folded?: boolean
}

export const sorts = ['综合推荐', '销量', '价格']

/**
 * A list of products that the server sorts and filters. `kind`: tells the server which groups of filters to send.
 * `keyword`: returns the text to search for, and is called at each search.
 */
export function useFilters<Item, Info = unknown>(
  path: string,
  { kind, keyword = () => '' }: { kind?: number; keyword?: () => string } = {},
) {
  const page = usePage()
  const filters = reactive({
    groups: [] as FilterGroup[],
    /** The ids of the ticked options, by the `field` of their group. They take effect with the next search. */
    ticked: {} as Record<string, number>,
    /** How the user wants the products sorted, as an index in `sorts`. Undefined until they choose. */
    sort: undefined as number | undefined,
    ascending: false,
    panelShown: false,
    search,
    sortBy,
    tick,
    openPanel,
  })

  /**
   * The request fields of the last search. All pages of its result are loaded with them, even if the user has ticked
   * other options since.
   */
  let fields: Record<string, unknown> = { sort_val: 0 }

  const list = usePagedList<Item, Info>(async (number, request): Promise<PageOfList<Item, Info>> => {
    const res = await request<{ lists?: Item[]; total_page?: number } & Info>(path, {
      ...fields,
      page: number,
    })
    // If a search finds nothing, the server may refuse the request. This counts as an empty list. But if a list is
    // already on screen, a refusal counts as a failure, so that its rows stay.
    if (res?.code !== 1 && (list.started.value || !holdsNothing(res))) return undefined
    const info = recordOf(res)
    return { items: info?.lists ?? [], last: !(Number(info?.total_page) > number), info }
  })

  function search() {
    const { ticked, sort, ascending } = filters
    fields = { ...ticked, keyword: keyword() || undefined, sort, sort_val: ascending ? 1 : 0 }
    filters.panelShown = false
    page.scrollTo(0, 'instant')
    list.reset()
  }

  function sortBy(sort: number) {
    filters.ascending = sort === filters.sort && !filters.ascending
    filters.sort = sort
    search()
  }

  /** Only one option of each filter can be ticked. If the user ticks another one, that replaces the first. */
  function tick({ field }: FilterGroup, ids: number[]) {
    if (ids.length) filters.ticked[field] = ids.at(-1)!
    else delete filters.ticked[field]
  }

  const loadGroups = useAside(async request => {
    const answer = recordOf(await request<{ lists?: FilterGroup[] }>(apis.integralScreen, { type: kind }))
    if (answer?.lists) filters.groups = answer.lists
    return !!answer?.lists
  })

  async function openPanel() {
    await loadGroups()
    filters.panelShown = filters.groups.length > 0
  }

  return { list, filters }
}

export type Filters = ReturnType<typeof useFilters>['filters']
