import { markRaw, reactive, ref } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import { recordOf } from '@/request/api'
import { onShow, usePage } from '@/runtime/page'
import { followMoment, toggleFollow } from './follow'
import { type FollowButton, type Person, type PersonRecord, peopleOf } from './people'
import { useSuggestions } from './useSuggestions'

export const followTabs = ['全部', '同事', '校友']
/** The words for the people in each tab, for sentences like "邀请同事关注". */
export const followGroups = ['好友', '同事', '校友']

interface Source {
  path: string
  button: (person: Person) => FollowButton
  /** true: the list shows whom the user follows, so following or unfollowing somebody changes the list. */
  isFollowed?: boolean
}

interface ListAnswer<Info> {
  lists?: PersonRecord[]
  more: number
  info?: Info
}

/**
 * The people who follow the user, or whom the user follows. The list is loaded again each time the page is shown.
 * `FollowList` shows it.
 */
export function useFollowList<Info>({ path, button, isFollowed }: Source) {
  const page = usePage()
  const current = ref(0)

  const list = usePagedList<Person, Info>(async (number, request): Promise<PageOfList<Person, Info>> => {
    const asked = followMoment()
    const answer = recordOf(await request<ListAnswer<Info>>(path, { page: number, type: current.value }))
    if (!answer) return undefined
    if (!suggestions.people) suggestions.load()
    return { items: peopleOf(answer.lists, asked), last: !answer.more, info: answer.info ?? list.info.value }
  })

  const suggestions = useSuggestions(() => {
    if (isFollowed) list.reset({ keep: true })
  })

  onShow(() => {
    page.scrollTo(0)
    list.reset({ keep: true })
  })

  function changeTab(tab: number) {
    if (tab === current.value) return
    current.value = tab
    list.reset()
  }

  function follow(person: Person) {
    const followed = !!button(person).grey
    const request = toggleFollow(person.id, followed)
    if (isFollowed && followed) list.shrink(request)
    return request
  }

  return reactive({ current, list: markRaw(list), suggestions, button, changeTab, follow })
}

export type FollowList = Omit<ReturnType<typeof useFollowList>, 'list'> & {
  list: ReturnType<typeof usePagedList<Person>>
}
