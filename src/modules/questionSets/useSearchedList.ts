import { markRaw, reactive, watch } from 'vue'
import { type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import type { Http } from '@/request/api'

/**
 * A list with a search field, which `SearchHead` shows. All its pages belong to the search that was made, whatever the
 * field says since. Once the field is emptied, the list begins anew without it. `keep`: the rows of the search before
 * stay until the new ones are here; `aside` as in `usePagedList`.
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

  /** From the first page, without a search. */
  function restart() {
    search.keyword = searched = ''
    return list.reset()
  }

  return { list: markRaw(list), search, restart }
}

export type Search = ReturnType<typeof useSearchedList>['search']
