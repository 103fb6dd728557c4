const maxZoom = 4

/** The middle between two fingers, and their distance. */
function betweenFingers({ 0: a, 1: b }: TouchList) {
  const [dx, dy] = [a!.clientX - b!.clientX, a!.clientY - b!.clientY]
  return { x: a!.clientX - dx / 2, y: a!.clientY - dy / 2, distance: Math.hypot(dx, dy) }
}

/**
 * Lets the user enlarge the pages of a document (`sheets`) with two fingers. The content between the fingers stays
 * between them. The returned function tells whether the user is doing this right now, and `done` runs when they stop.
 */
export function enlargeByTouch(scroller: HTMLElement, sheets: HTMLElement, done: () => void): () => boolean {
  let zoom = 1
  let last: ReturnType<typeof betweenFingers> | undefined

  function touched({ touches }: TouchEvent) {
    const wasEnlarging = !!last
    last = touches.length === 2 ? betweenFingers(touches) : undefined
    if (wasEnlarging && !last) done()
  }

  function moved(event: TouchEvent) {
    if (!last) return
    if (event.cancelable) event.preventDefault()
    const now = betweenFingers(event.touches)
    const wanted = Math.min(Math.max((zoom * now.distance) / last.distance, 1), maxZoom)
    const growth = wanted / zoom
    const left = (scroller.scrollLeft + last.x) * growth - now.x
    const top = (scroller.scrollTop + last.y) * growth - now.y
    sheets.style.width = `${100 * wanted}%`
    scroller.scrollTo(left, top)
    zoom = wanted
    last = now
  }

  for (const type of ['touchstart', 'touchend', 'touchcancel'] as const)
    scroller.addEventListener(type, touched, { passive: true })
  scroller.addEventListener('touchmove', moved, { passive: false })
  return () => !!last
}
