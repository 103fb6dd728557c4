import { computed, type Ref, ref, shallowRef } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import { apis, recordOf, refused } from '@/request/api'
import { usePage } from '@/runtime/page'
import { type AgreementRecord, agreementStates } from './agreements'

export type Role = 'teacher' | 'student'

/** What the pages for agreements show about the user. */
export interface PortalUserInfo {
  avatar: string
  username: string
  mobile: string
  /** The teacher's company; students have none. Empty until the server has accepted the company's code. */
  company_name?: string
}

interface Filter {
  type: number
  keyword?: string
}

const tabsOf = (...states: number[]) => [
  { name: '全部', type: -1 },
  ...states.map(type => ({ name: agreementStates[type]!.name, type })),
]

const roles = {
  teacher: { path: apis.contractStaffList, tabs: tabsOf(0, 1, 2, 3, 4) },
  student: { path: apis.contractStudentList, tabs: tabsOf(1, 2, 3, 4) },
}

/**
 * Lists the user's agreements as a teacher or as a student, with tabs to show only those in a certain state.
 * `text` is the content of a search field. While the user types, the list stays: it changes only once they search or
 * choose a tab.
 */
export function useAgreements(
  role: Role,
  { text, onRefused }: { text?: Ref<string>; onRefused?: () => void } = {},
) {
  const page = usePage()
  const { path, tabs } = roles[role]
  const current = ref(0)
  const currentFilter = (): Filter => ({ type: tabs[current.value]!.type, keyword: text?.value })
  const filter = shallowRef(currentFilter())

  const list = usePagedList(
    async (
      number,
      request,
    ): Promise<PageOfList<AgreementRecord, { user?: PortalUserInfo; filter: Filter }>> => {
      const asked = filter.value
      const res = await request<{
        info?: PortalUserInfo
        lists?: AgreementRecord[]
        more?: number
        total_page?: number
      }>(path, { page: number, ...asked })
      if (refused(res)) onRefused?.()
      const answer = recordOf(res, 'company_name', 'classes_name', 'contract_no')
      if (!answer) return undefined
      const { info, lists = [], more, total_page = 1 } = answer
      return {
        items: lists,
        last: role === 'teacher' && !text ? !more : number >= total_page,
        // The server may send an empty list instead of the user's data. Then the data from an earlier answer are kept.
        info: { user: info?.username === undefined ? list.info.value?.user : info, filter: asked },
      }
    },
  )

  function changeTab(index: number) {
    if (index === current.value) return
    current.value = index
    filter.value = currentFilter()
    list.reset()
  }

  function search() {
    filter.value = currentFilter()
    page.scrollTo(0)
    list.change()
  }

  return {
    tabs: tabs.map(({ name }) => name),
    current,
    list,
    info: computed(() => list.info.value?.user),
    /**
     * The search text to highlight in the agreements on screen. They were found by it, even if the user is already
     * typing a new one.
     */
    mark: computed(() => list.info.value?.filter.keyword ?? ''),
    /** Whether the agreements on screen still belong to an earlier search, while the new ones load. */
    outdated: computed(
      () => list.started.value && list.state.value === 'loading' && list.info.value?.filter !== filter.value,
    ),
    changeTab,
    search,
  }
}
