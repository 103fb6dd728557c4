import { insideApp } from '@/config/edition'
import { askForSignIn } from '@/platform/webView'
import { leftover } from '@/request/leftovers'
import { signInPage, storedToken } from '@/request/session'
import { onLoad, usePage } from '@/runtime/page'
import { replace, switchTab } from '@/runtime/stack'
import { isText } from '@/utils/shapes'

/** The `lid` of a WeChat or Apple identity without an account, as this tab's sign-in was told it. */
export const newIdentity = leftover('lid', isText, { inTab: true })

/**
 * For a page that opens an account to the identity in its address. Anyone can send a link with an identity of their own,
 * and would get into the account of whoever enters a phone number there. So nobody stays but who has just signed in with
 * it; all others sign in first.
 */
export function useNewIdentity() {
  const { lid } = usePage().query
  const isKnown = !storedToken() && !!lid && lid === newIdentity.read()

  onLoad(() => {
    if (isKnown) return
    if (storedToken()) switchTab('/pages/index/index')
    else if (insideApp()) askForSignIn()
    else replace(signInPage)
  })

  return { lid, isKnown }
}
