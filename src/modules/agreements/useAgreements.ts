import { computed, type Ref, ref, shallowRef } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import { $http, apis, recordOf, refused } from '@/request/api'
import { usePage } from '@/runtime/page'
import { type AgreementRecord, agreementStates } from './agreements'

export type Role = 'teacher' | 'student'

/** The user, as the portal knows them. */
export interface PortalUserInfo {
  avatar: string
  username: string
  mobile: string
  /** Of teachers; empty until they have certified a company code. */
  company_name?: string
}

interface Wanted {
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
 * The user's agreements in one role, by tab. `text` is what a search field holds: the rows are those of the last search
 * or change of tab, whatever has been typed since.
 */
export function useAgreements(
  role: Role,
  { text, onRefused }: { text?: Ref<string>; onRefused?: () => void } = {},
) {
  const page = usePage()
  const { path, tabs } = roles[role]
  const current = ref(0)
  const wanted = (): Wanted => ({ type: tabs[current.value]!.type, keyword: text?.value })
  const asked = shallowRef(wanted())

  const list = usePagedList(
    async (number): Promise<PageOfList<AgreementRecord, { user?: PortalUserInfo; fields: Wanted }>> => {
      const fields = asked.value
      const res = await $http<{
        info?: PortalUserInfo
        lists?: AgreementRecord[]
        more?: number
        total_page?: number
      }>(path, { page: number, ...fields })
      if (refused(res)) onRefused?.()
      const answer = recordOf(res, 'username', 'company_name', 'classes_name', 'contract_no')
      if (!answer) return undefined
      const { info, lists = [], more, total_page = 1 } = answer
      return {
        items: lists,
        last: role === 'teacher' && !text ? !more : number >= total_page,
        // An empty list may stand for it.
        info: { user: info?.username === undefined ? list.info.value?.user : info, fields },
      }
    },
  )

  function changeTab(index: number) {
    if (index === current.value) return
    current.value = index
    asked.value = wanted()
    list.reset()
  }

  /** What was found before stays until the new rows are here. */
  function search() {
    asked.value = wanted()
    page.scrollTo(0)
    list.reset({ keep: true })
  }

  return {
    tabs: tabs.map(({ name }) => name),
    current,
    list,
    info: computed(() => list.info.value?.user),
    /** What the rows on screen were searched for. */
    mark: computed(() => list.info.value?.fields.keyword ?? ''),
    /** They are about to give way to those of a new search. */
    outdated: computed(
      () => list.started.value && list.state.value === 'loading' && list.info.value?.fields !== asked.value,
    ),
    changeTab,
    search,
  }
}
