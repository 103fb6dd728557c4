/** Runs in a page before anything else: marks what listens for taps. */
export function markTaps() {
  const { addEventListener } = EventTarget.prototype
  EventTarget.prototype.addEventListener = function (type, listener, options) {
    const onlyWatches = typeof options === 'object' && options.capture
    if (type === 'click' && this instanceof HTMLElement && !onlyWatches) this.dataset.taps = ''
    addEventListener.call(this, type, listener, options)
  }
}

/** Runs in a page: what is tapped though it is no control, and which controls are chosen by their look alone. */
export function unheard(): string[] {
  const controls =
    'a, button, input, label, select, textarea, .van-field, [role=button], [role=checkbox], [role=radio], [role=switch]'
  /** A row does what a control in it does; where it has a title, one without a tap of its own. Rich texts listen for their links. */
  const isHeard = (element: Element) =>
    element.closest(controls) ||
    element.querySelector(element.querySelector('h2, h3') ? `:is(${controls}):not([data-taps])` : controls) ||
    element.matches('.rich')
  /** Masks are empty. */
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
