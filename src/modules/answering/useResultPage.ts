import { withdrawFailure } from '@/request/core'
import { onShow, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/**
 * Returns a function that opens the result page after a hand-in. This function takes the address of that page, or a
 * function that opens it. If another page covers the current one, the result page opens only when the user comes back.
 */
export function useResultPage() {
  const page = usePage()
  let lead = () => {}

  function go() {
    if (topPage() === page) lead()
  }
  onShow(go)

  return (to: string | (() => void)) => {
    // If an answer couldn't be saved, a dialog about the network may still be open. It closes now, because that answer
    // has been handed in with the others.
    withdrawFailure()
    lead = typeof to === 'string' ? () => replace(to) : to
    go()
  }
}
