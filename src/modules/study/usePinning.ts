import { leaveAfter } from '@/platform/webView'
import { $http, $quiet, apis } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { onHide, onUnload, usePage } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { studyChanged } from './studyChanged'
import type { StudyItem } from './studyItem'
import type { StudyItems } from './useStudyItems'

/**
 * For the list of what the user studies. Returns a function that pins an entry, like a course, to the top of the list,
 * or unpins it, and reloads the list soon after. The function's promise says whether the change succeeded.
 */
export function usePinning({ items, reset }: StudyItems['list']) {
  const page = usePage()
  const reload = () => reset({ keep: true, request: $quiet })
  const certain = makeCertain<[id: number, wasPinned: boolean]>(reload, (id, wasPinned) =>
    items.value.some(item => item.id === id && !item.top_num === wasPinned),
  )
  const { alone } = oneAtATime()
  let stopReload = () => {}
  /**
   * Whether other pages that list the user's courses must still be told that a course was pinned or unpinned. They are
   * told when the user leaves this page. The list on this page reloads by itself.
   */
  let isUntold = false

  function tellOthers() {
    if (isUntold) studyChanged()
    isUntold = false
  }
  onHide(tellOthers)
  onUnload(tellOthers)

  return async function togglePin(item: StudyItem): Promise<boolean> {
    const res = await alone(async () => {
      const endLoading = page.showLoading()
      const { id, top_num } = item
      isUntold = true
      const request = $http(apis.top_action, { id }, { type: 'post' })
      leaveAfter(request)
      const answer = await certain(request, id, !!top_num)
      endLoading()
      // If the user left this page before the server answered, other pages may have loaded the user's courses before
      // this one was pinned or unpinned. So these pages are told to load the courses again.
      if (page !== topPage()) studyChanged()
      return answer
    })
    if (res?.code !== 1) return false
    // The entry looks pinned or unpinned at once, before the list reloads: another tap would undo this, so the user
    // must see it.
    item.top_num = item.top_num ? 0 : 1
    msg(res.msg)
    stopReload()
    stopReload = page.later(1500, reload)
    return true
  }
}
