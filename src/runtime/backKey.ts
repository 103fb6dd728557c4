import { isTab } from '@/config/appConfig'
import { dialogs } from './feedback'
import { back, pages, topPage } from './stack'

/** What took the place of all other pages leads home: by the back key as by the arrow in its bar. */
function leadsHome(): boolean {
  const first = pages()[0]!
  return !first.isAddressed && !isTab(first.route)
}

/** How many presses of the back key have something to do here before it leaves the app. */
export const pressesAwaited = () =>
  pages().reduce((sum, page) => sum + page.presses, pages().length - 1) +
  dialogs.length +
  (leadsHome() ? 1 : 0)

/** The phone's back key; false: it leaves the app. */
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

/** Esc closes what the back key would close, and leaves no page. */
export function closeByEscape(event: KeyboardEvent) {
  if (event.key !== 'Escape' || event.isComposing) return
  if (dialogs[0]) dialogs[0].answer('dismissed')
  else if (!topPage()?.closeLayer()) return
  // A dialog would answer by itself, too.
  event.stopPropagation()
}
