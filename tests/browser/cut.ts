/**
 * Runs in a page that is scrolled to its top, and finds faults in its layout: texts that are cut off, stick out of
 * their button or badge, overlap, or are squeezed into a column of letters; texts that end in an ellipsis only because
 * letters are enlarged; and buttons off the screen. It has to run with letters at 100 % first, to know which texts end
 * in an ellipsis anyway.
 */
export function cut(): string[] {
  const page = [...document.querySelectorAll<HTMLElement>('.frame')].find(({ offsetWidth }) => offsetWidth)!
  const screen = page.getBoundingClientRect()
  const faults = new Set<string>()

  /** Letters may reach this many px over an edge before that counts as a fault. */
  const slack = 2
  /**
   * Whether an element is visible. Floating buttons that have moved aside don't count, nor do the sides of a card that
   * turns over.
   */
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

  /**
   * Yields an element, then each element that contains it, from the inside out. Stops before the part of the page that
   * scrolls, or after an element that is fixed on the screen.
   */
  function* around(element: Element) {
    for (let box = element; box !== page && !box.matches('.scroller'); box = box.parentElement!) {
      const style = getComputedStyle(box)
      yield { box, style, edges: box.getBoundingClientRect() }
      if (style.position === 'fixed') return
    }
  }

  /**
   * Returns the visible part of a rectangle in an element, and whether its other part is cut off by mistake. Returns
   * undefined if the whole rectangle is hidden, but not by mistake.
   */
  function clip(element: Element, { left, right, top, bottom }: DOMRect) {
    let isCut = false
    /**
     * Whether the hidden part of a text or button can be scrolled into sight, appears in an animation, or is replaced
     * by an ellipsis. Then it isn't cut off by mistake. X: a part hidden at the left or right, Y: at the top or bottom.
     */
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
        // By their computed style, sheets (`.van-popup`) scroll sideways, too. But they are meant to scroll only up and
        // down, so what sticks out at their sides counts as cut off.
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
        // A rectangle wholly above or below this box is hidden, not cut off, which is no fault.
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
    /** The visible part of the letters. */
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
      // A line's rectangle is higher than its letters. Only the letters are checked: the space around them may be cut.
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

  /**
   * The layer of an element; only texts in the same layer can overlap by mistake. Bars, sheets and floating buttons lie
   * above the page, which scrolls below them, and so does the veil at the end of a folded text.
   */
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

  // At the normal letter size (100 %), a text may end in an ellipsis, and its element gets the mark `data-shortened`.
  // In larger letters, an ellipsis is a fault only at an element without this mark.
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
    // Only the middle counts: some buttons are larger than they look, so that fingers hit them.
    const middle = new DOMRect(x + width / 4, y + height / 2, width / 2, 1)
    if (width && isSeen(button) && clip(button, middle)?.isCut)
      faults.add(`${quote(button.ariaLabel ?? button.textContent)} stands off the screen`)
  }
  return [...faults]
}
