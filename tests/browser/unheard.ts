/** Runs in a page before any other script. Marks all elements that listen for taps. */
export function markTaps() {
  const { addEventListener } = EventTarget.prototype
  EventTarget.prototype.addEventListener = function (type, listener, options) {
    const onlyWatches = typeof options === 'object' && options.capture
    if (type === 'click' && this instanceof HTMLElement && !onlyWatches) this.dataset.taps = ''
    addEventListener.call(this, type, listener, options)
  }
}

/**
 * Runs in a page. Finds what a screen reader can't tell its user: elements that react to taps but aren't controls, and
 * chosen buttons that show this only by their colour or shape.
 */
export function unheard(): string[] {
  const controls =
    'a, button, input, label, select, textarea, .van-field, [role=button], [role=checkbox], [role=radio], [role=switch]'
  /**
   * Whether a screen reader announces that an element reacts to taps. It does so if the element is a control, is part
   * of one, or contains one that does the same as a tap on the element. In a row with a title, a control that listens
   * for taps itself does something else than the row, so it doesn't count. Rich texts pass, because they only listen
   * for taps on their links.
   */
  const isHeard = (element: Element) =>
    element.closest(controls) ||
    element.querySelector(element.querySelector('h2, h3') ? `:is(${controls}):not([data-taps])` : controls) ||
    element.matches('.rich')
  /** Whether an element is the dark mask behind a sheet: it contains neither text nor a picture. */
  const isMask = (element: Element) =>
    !element.textContent.trim() && !element.matches('img') && !element.querySelector('img')
  const isSeen = (element: Element) =>
    element.checkVisibility() && getComputedStyle(element).pointerEvents !== 'none'

  const tapped = [...document.querySelectorAll('[data-taps]')].filter(
    element => !isHeard(element) && !isMask(element),
  )
  const chosen = document.querySelectorAll(
    ':is(button, [role=button]):is(.chosen, .current, .liked, .on):not([aria-pressed], [aria-current], [aria-checked])',
  )
  return [...tapped, ...chosen].filter(isSeen).map(element => `unheard ${element.outerHTML.slice(0, 200)}`)
}
