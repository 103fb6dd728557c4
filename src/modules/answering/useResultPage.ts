import { withdrawFailure } from '@/request/core'
import { onShow, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/**
 * Opens the result after a hand-in. If another page covers this one, the result waits until the user comes back. `to`:
 * the address of the result page, or a function that opens it.
 */
export function useResultPage() {
  const page = usePage()
  let lead = () => {}

  function go() {
    if (topPage() === page) lead()
  }
  onShow(go)

  return (to: string | (() => void)) => {
    // Closes the dialog about a lost request: that answer has now been handed in with the others.
    withdrawFailure()
    lead = typeof to === 'string' ? () => replace(to) : to
    go()
  }
}
