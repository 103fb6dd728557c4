import { onShow, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/** Leads from a hand-in to its result: at once, or as soon as what lies over the page is gone. */
export function useResultPage() {
  const page = usePage()
  let next = ''

  function open(url = next) {
    next = url
    if (next && topPage() === page) replace(next)
  }
  onShow(open)

  return open
}
