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

/** Gives an element the focus, so that screen readers read it and go on from there. The page doesn't scroll. */
export function focusOn(element: HTMLElement | null | undefined) {
  if (!element) return
  // Titles, pages and sheets are no controls: the tab key passes them by, and they show no ring.
  if (element.tabIndex < 0 || element.matches('main, [role=dialog]')) element.tabIndex = -1
  element.focus({ preventScroll: true })
}

let lastFocused: Element | undefined

function noteFocus({ target }: FocusEvent) {
  if (target instanceof Element) lastFocused = target
}

/**
 * Remembers the control that has the focus. The result gives the focus back to it, and tells whether that went well. A text
 * field never gets it back, as the phone's keyboard would come up by itself: the sheet around the field has it then.
 */
export function rememberFocus(): () => boolean {
  const { activeElement, body } = document
  // A button that is disabled while the server answers has lost the focus.
  const control = activeElement === body ? lastFocused : activeElement
  const hasRing = control?.matches(':focus-visible')
  return () => {
    const target = control?.matches('input, textarea') ? control.closest('[role=dialog]') : control
    if (!(target instanceof HTMLElement)) return false
    focusOn(target)
    // After typing, browsers would draw a ring around what was tapped.
    if (!hasRing) {
      target.style.outline = '0'
      target.addEventListener('blur', () => target.style.removeProperty('outline'), { once: true })
    }
    return document.activeElement === target
  }
}

/** The result ends it. */
export function startKeyboard(): () => void {
  addEventListener('keydown', tapByKey)
  addEventListener('focusin', noteFocus)
  return () => {
    removeEventListener('keydown', tapByKey)
    removeEventListener('focusin', noteFocus)
  }
}
