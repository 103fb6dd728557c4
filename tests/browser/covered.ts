/**
 * Runs in a page: which controls lie under something that floats, by their text, picture or arrow, or as a small button;
 * and what floats over something else that does.
 */
export function covered(): string[] {
  const page = [...document.querySelectorAll<HTMLElement>('.frame')].find(({ offsetWidth }) => offsetWidth)!
  const controls = 'a, button, input, textarea, [role=button], [role=checkbox], [role=switch], [role=tab]'
  const range = document.createRange()

  function seenOf(control: HTMLElement) {
    if (control.offsetWidth < page.offsetWidth / 3) return [control.getBoundingClientRect()]
    const parts = document.createTreeWalker(control, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT)
    const seen: DOMRect[] = []
    for (let part = parts.nextNode(); part; part = parts.nextNode()) {
      if (part instanceof Text) {
        range.selectNodeContents(part)
        seen.push(...range.getClientRects())
      } else if ((part as Element).matches('img, svg, .van-icon'))
        seen.push((part as Element).getBoundingClientRect())
    }
    return seen
  }

  const floats = [...page.querySelectorAll<HTMLElement>('*')].filter(element => {
    const { position, pointerEvents } = getComputedStyle(element)
    const isBar = element.offsetWidth > page.offsetWidth / 2
    return position === 'fixed' && pointerEvents !== 'none' && element.offsetWidth && !isBar
  })
  const faults: string[] = []
  for (const float of floats) {
    const place = float.getBoundingClientRect()
    const others = [...page.querySelectorAll<HTMLElement>(controls), ...floats].filter(
      other => !float.contains(other) && !other.contains(float),
    )
    for (const other of others) {
      for (const seen of floats.includes(other) ? [other.getBoundingClientRect()] : seenOf(other)) {
        const left = Math.max(place.left, seen.left)
        const right = Math.min(place.right, seen.right)
        const top = Math.max(place.top, seen.top)
        const bottom = Math.min(place.bottom, seen.bottom)
        // They may touch.
        if (right - left < 2 || bottom - top < 2) continue
        const stack = document.elementsFromPoint((left + right) / 2, (top + bottom) / 2)
        const above = stack.findIndex(element => float.contains(element))
        const below = stack.findIndex(element => other.contains(element))
        if (above < 0 || below < above) continue
        const nameOf = (element: HTMLElement) =>
          element.getAttribute('aria-label') ||
          element.innerText.replace(/\s+/g, ' ').slice(0, 30) ||
          element.className
        faults.push(
          `"${nameOf(float)}" on "${nameOf(other)}" ${Math.round(right - left)} × ${Math.round(bottom - top)}`,
        )
        break
      }
    }
  }
  return faults
}
