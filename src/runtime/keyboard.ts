/** Selects controls of the UI library that aren't `<button>` elements. */
export const controls = '[role=button], [role=checkbox], [role=radio], [role=switch], [role=tab]'

/** Makes Enter and Space tap the UI library's controls. These take the focus, but don't react to keys themselves. */
function tapByKey(event: KeyboardEvent) {
  const { key, target } = event
  if ((key !== 'Enter' && key !== ' ') || event.defaultPrevented) return
  // For buttons, links and fields, the browser itself handles Enter and Space.
  if (!(target instanceof HTMLElement) || !target.matches(controls) || target.matches('button, a, input'))
    return
  event.preventDefault()
  if (!event.repeat) target.click()
}

/** Moves the focus to an element, so that screen readers read it and go on from there. The page doesn't scroll. */
export function focusOn(element: HTMLElement | null | undefined) {
  if (!element) return
  // Titles, pages and sheets aren't controls. A tabIndex of -1 lets them take the focus, but the tab key skips them and
  // they show no focus ring.
  if (element.tabIndex < 0 || element.matches('main, [role=dialog]')) element.tabIndex = -1
  element.focus({ preventScroll: true })
}

let lastFocused: Element | undefined

function noteFocus({ target }: FocusEvent) {
  if (target instanceof Element) lastFocused = target
}

/**
 * Remembers the control that has the focus. The returned function gives the focus back and tells whether that worked. A
 * text field doesn't get it back, as the phone's keyboard would open by itself: the sheet around the field gets it
 * instead.
 */
export function rememberFocus(): () => boolean {
  const { activeElement, body } = document
  // While the app waits for the server, the tapped button may be disabled and so lose the focus. `body` is then the
  // active element. In this case, the element that had the focus last is remembered.
  const control = activeElement === body ? lastFocused : activeElement
  // iPhones before iOS 15.4 don't know this selector, and `matches` would throw.
  const hasRing = CSS.supports('selector(:focus-visible)') && control?.matches(':focus-visible')
  return () => {
    const target = control?.matches('input, textarea') ? control.closest('[role=dialog]') : control
    if (!(target instanceof HTMLElement)) return false
    focusOn(target)
    // If the user has just typed something, the browser would draw a focus ring around a control that was only tapped.
    if (!hasRing) {
      target.style.outline = '0'
      target.addEventListener('blur', () => target.style.removeProperty('outline'), { once: true })
    }
    return document.activeElement === target
  }
}

/** Lets Enter and Space tap controls, and notes which element had the focus last. The returned function ends both. */
export function startKeyboard(): () => void {
  addEventListener('keydown', tapByKey)
  addEventListener('focusin', noteFocus)
  return () => {
    removeEventListener('keydown', tapByKey)
    removeEventListener('focusin', noteFocus)
  }
}
