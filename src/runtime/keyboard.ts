/** Ready-made controls that are no buttons. */
export const controls = '[role=button], [role=checkbox], [role=radio], [role=switch], [role=tab]'

/** Enter and Space tap ready-made controls as they do buttons: these take the focus, but know of no key. */
function tapByKey(event: KeyboardEvent) {
  const { key, target } = event
  if ((key !== 'Enter' && key !== ' ') || event.defaultPrevented) return
  // Buttons, links and fields know their keys.
  if (!(target instanceof HTMLElement) || !target.matches(controls) || target.matches('button, a, input'))
    return
  event.preventDefault()
  if (!event.repeat) target.click()
}

/** The result ends it. */
export function startKeyboard(): () => void {
  addEventListener('keydown', tapByKey)
  return () => removeEventListener('keydown', tapByKey)
}
