import { isTab } from '@/config/appConfig'
import { dialogs } from './feedback'
import { back, pages, topPage } from './stack'

/**
 * Whether going back from the first open page leads to the home tab. It does if the app itself opened that page in
 * place of all others, unless the page is a tab: going back from a tab leaves the app. If a visitor opened the page by
 * a link, going back returns to the site with the link.
 */
function leadsHome(): boolean {
  const first = pages()[0]!
  return !first.isAddressed && !isTab(first.route)
}

/** How many presses of the back key the app handles itself, like closing a sheet. The next press leaves the app. */
export const pressesAwaited = () =>
  pages().reduce((sum, page) => sum + page.presses, pages().length - 1) +
  dialogs.length +
  (leadsHome() ? 1 : 0)

/** Handles the phone's back key. Returns false if the press should leave the app. */
export function pressBack(): boolean {
  if (dialogs[0]) dialogs[0].answer('dismissed')
  else if (topPage()?.pressBack()) return true
  else if (pages().length > 1 || leadsHome()) back()
  else return false
  return true
}

/** The arrow in a page's bar: like the back key, but it never leaves the app. */
export const tapBackArrow = () => {
  if (!pressBack()) back()
}

/** Esc closes a dialog or sheet as the back key would, but never leaves a page. */
export function closeByEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.isComposing) return
  if (dialogs[0]) dialogs[0].answer('dismissed')
  else if (!topPage()?.closeLayer()) return
  // One press of Esc closes only one dialog or sheet, so no other code may react to this press.
  event.stopPropagation()
}
