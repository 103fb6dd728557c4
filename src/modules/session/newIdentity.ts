import { insideApp } from '@/config/edition'
import { askForSignIn } from '@/platform/webView'
import { leftover } from '@/request/leftovers'
import { signInPage, storedToken } from '@/request/session'
import { onLoad, usePage } from '@/runtime/page'
import { replace, switchTab } from '@/runtime/stack'
import { isText } from '@/utils/shapes'

/** The `lid` of a WeChat or Apple identity that has no account yet. The server gave it at the sign-in in this tab. */
export const newIdentity = leftover('lid', isText, { inTab: true })

/**
 * For a page that creates an account for the identity (`lid`) in its address. Anyone can send a link with their own
 * identity, and could then enter the account of a user who types a phone number there. So the page is only for a user
 * who has just signed in with this identity in this tab. Other guests have to sign in first.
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
