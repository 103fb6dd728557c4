/**
 * Runs in a page. Finds what floating buttons cover though the user needs it: texts, pictures and arrows of controls,
 * small buttons, and other floating buttons. Returns undefined if nothing floats on the page.
 */
export function covered(): string[] | undefined {
  const page = [...document.querySelectorAll<HTMLElement>('.frame')].find(({ offsetWidth }) => offsetWidth)!
  const elements = [...page.querySelectorAll<HTMLElement>('*')].filter(({ offsetWidth }) => offsetWidth)
  const isControl = (element: Element) => getComputedStyle(element).cursor === 'pointer'
  const nameOf = (element: Element) => element.getAttribute('aria-label') ?? element.textContent.slice(0, 20)

  const floats = elements.filter(element => {
    const { position, pointerEvents } = getComputedStyle(element)
    const isBar = element.offsetWidth > page.offsetWidth / 2
    return position === 'fixed' && pointerEvents !== 'none' && !isBar
  })

  /**
   * Whether an element stands in a row that scrolls sideways. The user can move it out from under the floating button.
   */
  function slidesAside(element: Element) {
    for (let box = element.parentElement!; box !== page; box = box.parentElement!)
      if (box.scrollWidth > box.clientWidth && getComputedStyle(box).overflowX === 'auto') return true
    return false
  }

  /** The parts of an element that nothing may cover. */
  function seenOf(element: HTMLElement): DOMRect[] {
    const box = element.getBoundingClientRect()
    const { backgroundColor, borderWidth, fontSize } = getComputedStyle(element)
    const hasShape = backgroundColor !== 'rgba(0, 0, 0, 0)' || borderWidth !== '0px'
    if (element.matches('.van-icon')) {
      // An icon's box may be as wide as the label below it, but only the icon itself must stay uncovered.
      const width = Math.min(box.width, Number.parseFloat(fontSize))
      return [new DOMRect(box.x + (box.width - width) / 2, box.y, width, box.height)]
    }
    if (element.matches('button, a') && hasShape && box.width < page.offsetWidth / 3) return [box]
    // An eighth of a picture may be covered at each edge. The same goes for buttons without text, which lie on
    // pictures.
    if (element.matches('img, svg') || element.matches('button:empty'))
      return [new DOMRect(box.x + box.width / 8, box.y + box.height / 8, box.width * 0.75, box.height * 0.75)]
    const range = document.createRange()
    return [...element.childNodes].flatMap(node => {
      if (!(node instanceof Text)) return []
      range.selectNode(node)
      return [...range.getClientRects()]
    })
  }

  if (!floats.length) return undefined

  const faults = new Set<string>()
  for (const float of floats) {
    if (float.matches('.round') && getComputedStyle(float).backgroundColor === 'rgba(0, 0, 0, 0)')
      faults.add(`"${nameOf(float)}" lets shine through what lies below`)
    const place = float.getBoundingClientRect()
    const isCovered = (element: Element, { left, right, top, bottom }: DOMRect) => {
      const x = [Math.max(place.left, left), Math.min(place.right, right)] as const
      const y = [Math.max(place.top, top), Math.min(place.bottom, bottom)] as const
      // An overlap of less than 3 px is no fault: the two elements only touch at their edges.
      if (x[1] - x[0] < 3 || y[1] - y[0] < 3) return false
      // The boxes of the floating button and the element overlap. The middle of that area shows whether the button
      // really covers the element: it may have a round corner there, or the element may be cut off or hidden.
      const stack = document.elementsFromPoint((x[0] + x[1]) / 2, (y[0] + y[1]) / 2)
      const above = stack.findIndex(one => float.contains(one))
      return above >= 0 && stack.indexOf(element) > above
    }
    for (const element of elements) {
      const { bottom, right, top } = element.getBoundingClientRect()
      if (right < place.left || bottom < place.top || top > place.bottom) continue
      if (float.contains(element) || element.contains(float)) continue
      const isHit = floats.includes(element)
        ? isCovered(element, element.getBoundingClientRect())
        : isControl(element) &&
          seenOf(element).some(seen => isCovered(element, seen)) &&
          !slidesAside(element)
      if (isHit) faults.add(`"${nameOf(float)}" lies on "${nameOf(element)}"`)
    }
  }
  return [...faults]
}
