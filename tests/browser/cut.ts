/**
 * Runs in a page at its top, first at 100 %, and looks at all of it: which texts are cut off, stick out of their button
 * or badge, lie on one another, or are squeezed to a column of letters; which end in an ellipsis only because letters are
 * enlarged; and which buttons stand off the screen.
 */
export function cut(): string[] {
  const page = [...document.querySelectorAll<HTMLElement>('.frame')].find(({ offsetWidth }) => offsetWidth)!
  const screen = page.getBoundingClientRect()
  const faults = new Set<string>()

  /** Letters may touch an edge: only what is clearly beyond counts. */
  const slack = 2
  /** Not what floats half off or is on its way, nor the back of a card. */
  const isSeen = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
    ![...around(element)].some(
      ({ box, style }) =>
        style.backfaceVisibility === 'hidden' || (box.matches('.floating') && style.transform !== 'none'),
    )
  const isHit = (one: DOMRect, other: DOMRect, depth: number) =>
    Math.min(one.right, other.right) - Math.max(one.left, other.left) > depth &&
    Math.min(one.bottom, other.bottom) - Math.max(one.top, other.top) > depth
  const quote = (text: string) => `"${text.slice(0, 20)}"`

  /** An element and what it stands in, up to what scrolls the page, or to what floats above it. */
  function* around(element: Element) {
    for (let box = element; box !== page && !box.matches('.scroller'); box = box.parentElement!) {
      const style = getComputedStyle(box)
      yield { box, style, edges: box.getBoundingClientRect() }
      if (style.position === 'fixed') return
    }
  }

  /** What is seen of a place within all that surrounds it, and whether an edge cuts something off; nothing: hidden. */
  function clip(element: Element, { left, right, top, bottom }: DOMRect) {
    let isCut = false
    /** The rest comes into sight by a swipe or by itself, or has an ellipsis. */
    let goesOnX = false
    let goesOnY = false
    const boxes = [...around(element)].map(({ box, style, edges }) => {
      const { overflowX, overflowY, clipPath, textOverflow, animationIterationCount } = style
      const moves =
        box.matches('.van-swipe, .van-swipe-cell, .van-picker-column') ||
        animationIterationCount === 'infinite'
      return {
        edges,
        clipsX: overflowX !== 'visible' || clipPath !== 'none',
        clipsY: overflowY !== 'visible',
        // Sheets scroll up and down alone.
        movesX:
          moves ||
          (/auto|scroll/.test(overflowX) && !box.matches('.van-popup')) ||
          textOverflow === 'ellipsis',
        movesY: moves || /auto|scroll/.test(overflowY),
      }
    })
    for (const { edges, clipsX, clipsY, movesX, movesY } of [
      ...boxes,
      { edges: screen, clipsX: true, clipsY: false, movesX: false, movesY: false },
    ]) {
      goesOnX ||= movesX
      goesOnY ||= movesY
      if (clipsY) {
        // One line too many isn't seen at all.
        if (bottom <= edges.top || top >= edges.bottom) return undefined
        isCut ||= !goesOnY && (top < edges.top - slack || bottom > edges.bottom + slack)
        top = Math.max(top, edges.top)
        bottom = Math.min(bottom, edges.bottom)
        goesOnY = false
      }
      if (clipsX) {
        if (goesOnX && (right <= edges.left || left >= edges.right)) return undefined
        isCut ||= !goesOnX && (left < edges.left - slack || right > edges.right + slack)
        left = Math.max(left, edges.left)
        right = Math.min(right, edges.right)
        goesOnX = false
      }
    }
    return { isCut, seen: new DOMRect(left, top, right - left, bottom - top) }
  }

  interface Line {
    text: string
    owner: Element
    /** Where its letters are seen. */
    seen: DOMRect
  }
  const lines: Line[] = []
  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  for (let node = texts.nextNode(); node; node = texts.nextNode()) {
    const owner = node.parentElement!
    const text = node.nodeValue!.trim()
    if (!text || !isSeen(owner) || owner.closest('svg, style')) continue
    const size = Number.parseFloat(getComputedStyle(owner).fontSize)
    range.selectNode(node)
    const rows = [...range.getClientRects()].filter(({ width }) => width > 1)
    if (rows.length > 2 && text.length > 2 && rows.every(({ width }) => width < 1.6 * size))
      faults.add(`${quote(text)} stands in a column`)

    const ground = [...around(owner)].find(
      ({ box, style }) =>
        box.matches('button, i, b, em, small, span') &&
        (style.backgroundColor !== 'rgba(0, 0, 0, 0)' || style.borderLeftWidth !== '0px'),
    )?.edges
    for (const { x, y, width, height } of rows) {
      // Without the room between lines.
      const letters = new DOMRect(x, y + (height - size) / 2, width, size)
      const { isCut, seen } = clip(owner, letters) ?? {}
      if (isCut) faults.add(`${quote(text)} is cut off`)
      if (!seen) continue
      const isWithin =
        !ground ||
        (seen.left > ground.left - slack &&
          seen.right < ground.right + slack &&
          seen.top > ground.top - slack &&
          seen.bottom < ground.bottom + slack)
      if (!isWithin) faults.add(`${quote(text)} sticks out of its ground`)
      lines.push({ text, owner, seen })
    }
  }

  /** Bars, sheets and what floats lie above the rest, which scrolls below them, and a veil above what is folded. */
  const layerOf = (element: Element) =>
    [...around(element)].find(
      ({ style: { position, backgroundImage } }) =>
        /fixed|sticky/.test(position) ||
        (position === 'absolute' && backgroundImage.startsWith('linear-gradient')),
    )?.box
  for (const [i, one] of lines.entries())
    for (const other of lines.slice(i + 1))
      if (
        one.owner !== other.owner &&
        isHit(one.seen, other.seen, 3) &&
        layerOf(one.owner) === layerOf(other.owner)
      )
        faults.add(`${quote(one.text)} lies on ${quote(other.text)}`)

  // What is short of room at 100 % may be so in larger letters.
  const isEnlarged = document.body.style.getPropertyValue('-webkit-text-size-adjust') !== '100%'
  for (const box of page.querySelectorAll<HTMLElement>('*')) {
    const { textOverflow, webkitLineClamp } = getComputedStyle(box)
    const isShortened =
      (textOverflow === 'ellipsis' && box.scrollWidth > box.clientWidth) ||
      (webkitLineClamp !== 'none' && box.scrollHeight > box.clientHeight + slack)
    if (!isShortened || !isSeen(box)) continue
    if (!isEnlarged) box.dataset.shortened = ''
    else if (!('shortened' in box.dataset)) faults.add(`${quote(box.textContent)} ends in an ellipsis`)
  }

  for (const button of page.querySelectorAll('button')) {
    const { x, y, width, height } = button.getBoundingClientRect()
    // Its edges may be there for fingers alone.
    const middle = new DOMRect(x + width / 4, y + height / 2, width / 2, 1)
    if (width && isSeen(button) && clip(button, middle)?.isCut)
      faults.add(`${quote(button.ariaLabel ?? button.textContent)} stands off the screen`)
  }
  return [...faults]
}
