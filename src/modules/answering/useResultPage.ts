import { withdrawFailure } from '@/request/core'
import { onShow, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/**
 * Leads from a hand-in to its result: at once, or as soon as what lies over the page is gone. `to`: the result's page,
 * or what else leads there.
 */
export function useResultPage() {
  const page = usePage()
  let lead = () => {}

  function go() {
    if (topPage() === page) lead()
  }
  onShow(go)

  return (to: string | (() => void)) => {
    // An answer that was lost on its way has arrived with the others.
    withdrawFailure()
    lead = typeof to === 'string' ? () => replace(to) : to
    go()
  }
}
