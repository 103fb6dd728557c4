import { markRaw, reactive, watch } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import type { Http } from '@/request/api'

/**
 * A list with a search field, which `SearchHead` shows. Each page of the list is requested with the keyword of the last
 * search, even if the user has typed something else since. When the user empties the field, the list loads again
 * without a keyword.
 * - `keep`: after a search, the old rows stay on screen until the new ones come.
 * - `aside`: the list is only an extra on its page, so only a failed search shows a message.
 */
export function useSearchedList<Item, Info = unknown>(
  load: (fields: { page: number; keyword: string }, request: Http) => Promise<PageOfList<Item, Info>>,
  { keep = false, aside = false } = {},
) {
  let searched = ''
  const list = usePagedList<Item, Info>((page, request) => load({ page, keyword: searched }, request), {
    aside,
  })

  function find() {
    searched = search.keyword
    return keep ? list.change() : list.reset()
  }

  const search = reactive({ keyword: '', find })
  watch(
    () => search.keyword,
    text => {
      if (!text && searched) find()
    },
  )

  function restart() {
    search.keyword = searched = ''
    return list.reset()
  }

  return { list: markRaw(list), search, restart }
}

export type Search = ReturnType<typeof useSearchedList>['search']
