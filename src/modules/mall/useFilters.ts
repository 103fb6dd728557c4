import { reactive } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import { apis, holdsNothing, recordOf } from '@/request/api'
import { useAside } from '@/request/reload'
import { usePage } from '@/runtime/page'

interface FilterGroup {
  name: string
  /** The field that the id of the chosen option is sent in. */
  field: string
  items: { id: number; title: string }[]
  /** Its options aren't shown. */
  folded?: boolean
}

export const sorts = ['综合推荐', '销量', '价格']

/**
 * A list of the shop that the server sorts and filters, by the groups of `kind`; `keyword` is asked for each search.
 */
export function useFilters<Item, Info = unknown>(
  path: string,
  { kind, keyword = () => '' }: { kind?: number; keyword?: () => string } = {},
) {
  const page = usePage()
  const filters = reactive({
    groups: [] as FilterGroup[],
    /** Ids of the ticked options by field. Results follow them with the next search only. */
    ticked: {} as Record<string, number>,
    /** Index in `sorts`; none at first. */
    sort: undefined as number | undefined,
    ascending: false,
    panelShown: false,
    search,
    sortBy,
    tick,
    openPanel,
  })

  /** Later pages belong to the search that the first one was asked for. */
  let fields: Record<string, unknown> = { sort_val: 0 }

  const list = usePagedList<Item, Info>(async (number, request): Promise<PageOfList<Item, Info>> => {
    const res = await request<{ lists?: Item[]; total_page?: number } & Info>(path, {
      ...fields,
      page: number,
    })
    // Who finds nothing may be refused. Rows on screen stay.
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

  /** One option of a group at most: the last of those that are chosen now. */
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
