import { ref, shallowRef } from 'vue'
import { usePagedList } from '@/modules/lists/usePagedList'
import { $quiet, type Http, recordOf, recordWithInfo, type ServerAnswer } from '@/request/api'
import { useReload } from '@/request/reload'

export interface HomePageInfo {
  id: number
  avatar: string
  nickname: string
  level: number
  level_name: string
  group_name: string
  /** how many follow this person */
  followed_num: number
  follow_num: number
}

export interface HomeAnswer {
  info: HomePageInfo
  /** the addresses of the medals' pictures */
  medals?: string[]
}

interface HomeNoteItem {
  avatar: string
  nickname: string
  create_time: string
  content: string
  /** The name of the question or lesson that the note is about. */
  object_name: string
  chapter_name: string
  /** The id of the question that the note is about. For a note on a lesson, the id of a question from this lesson. */
  object_id: number
  course_id: number
  /** the id of the lesson, if the note is about a lesson */
  chapter_id: number
}

interface NotesAnswer {
  lists?: HomeNoteItem[]
  more: number
  total_page: number
}

export const homeTabs = ['笔记', '心得']

interface Source<Head> {
  getHead: (request: Http) => Promise<ServerAnswer<Head>>
  notesPath: string
  hasMore: (answer: NotesAnswer, page: number) => boolean
  /** true: the data are loaded when the page opens, not each time it is shown. */
  once?: boolean
}

/** Loads the home page of the user or of another person. `HomePage` shows it. */
export function useHomePage<Head extends HomeAnswer>({ getHead, notesPath, hasMore, once }: Source<Head>) {
  const head = shallowRef<Head>()
  const current = ref(0)

  const list = usePagedList<HomeNoteItem & { tab: number }>(
    async (page, request) => {
      const tab = current.value
      const answer = recordOf(
        await request<NotesAnswer>(notesPath, { member_id: head.value!.info.id, type: tab + 1, page }),
      )
      if (!answer) return undefined
      return { items: (answer.lists ?? []).map(note => ({ ...note, tab })), last: !hasMore(answer, page) }
    },
    { aside: true },
  )

  const load = useReload(
    async request => recordWithInfo(await getHead(request)),
    answer => {
      head.value = answer
      list.lookFurther($quiet)
    },
    { once },
  )

  function changeTab(tab: number) {
    if (tab === current.value && list.state.value !== 'failed') return
    current.value = tab
    list.change()
  }

  return { head, current, list, load, changeTab }
}

export type Home = ReturnType<typeof useHomePage>
/**
 * A note on a person's home page. `tab` is the index of the tab that the note belongs to. It may differ from the
 * current tab, because after a change of tabs the old notes stay on screen until the new ones come.
 */
export type HomeNote = Home['list']['items']['value'][number]
