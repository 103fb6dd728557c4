import { insideApp } from '@/config/edition'
import { askForSignIn } from '@/platform/webView'
import { leftover } from '@/request/leftovers'
import { signInPage, storedToken } from '@/request/session'
import { onLoad, usePage } from '@/runtime/page'
import { replace, switchTab } from '@/runtime/stack'
import { isText } from '@/utils/shapes'

/** The server's id (`lid`) for a WeChat or Apple user who has signed in in this tab, but has no account here yet. */
export const newIdentity = leftover('lid', isText, { inTab: true })

/**
 * For a page that binds a phone number to the WeChat or Apple identity (`lid`) in its address. An attacker could send a
 * link with the attacker's identity. Users who typed their phone number there would let the attacker into the account.
 * So the page is only for guests who have just signed in with this identity in this tab. Other guests have to sign in.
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
