import { withdrawFailure } from '@/request/core'
import { onShow, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/**
 * Returns a function that opens the result after a hand-in. If another page covers the current one, the result opens
 * only when the user comes back. `to`: the address of the result page, or a function that opens it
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
