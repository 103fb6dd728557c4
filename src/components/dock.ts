import { computed, onBeforeUnmount, onMounted, type Ref, ref } from 'vue'
import { controls } from '@/runtime/keyboard'
import { onPageScroll, type Page, usePage } from '@/runtime/page'

/** Where a page wants something; all else takes the lowest free place. */
export interface Wish {
  /** From the page's lower edge: "220px", "1.5rem" */
  bottom?: string
  /** px from the page's upper edge, below its bar */
  top?: number
  /** Half of its words says nothing: it stands where it covers nothing, and doesn't move half off there. */
  whole?: boolean
}

interface Float {
  box: HTMLElement
  wish: Wish
  /** px from the page's lower edge */
  bottom: Ref<number | undefined>
  /** Where the page may be scrolled while nothing lies under the whole of it. */
  clear: Ref<'anywhere' | 'top' | undefined>
}

interface Place {
  left: number
  right: number
  top: number
  bottom: number
}

/** px between two that float, and above a foot bar */
const gap = 6

const lowest = '1.5rem'

function toPx(length: string, page: HTMLElement) {
  const number = Number.parseFloat(length)
  // A page is 7.5rem wide.
  return length.endsWith('rem') ? (number * page.offsetWidth) / 7.5 : number
}

const overlap = (a: Place, b: Place) =>
  a.left < b.right && a.right > b.left && a.top < b.bottom && a.bottom > b.top

const moved = ({ left, right, top, bottom }: Place, by: number): Place => ({
  left,
  right,
  top: top + by,
  bottom: bottom + by,
})

/** A row's words begin at its left, those of a button that is seen as one stand in its middle. */
function hasShape(control: HTMLElement) {
  const { textAlign, backgroundColor, borderTopWidth } = getComputedStyle(control)
  return textAlign === 'center' && (backgroundColor !== 'rgba(0, 0, 0, 0)' || borderTopWidth !== '0px')
}

/** What is to be read or tapped in some places of a page; the empty part of a wide row is neither. */
function contentIn(places: Place[], page: HTMLElement): Place[] {
  const found: Place[] = []
  const isHit = (box: Place) => places.some(place => overlap(place, box))
  const range = document.createRange()
  const parts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, part => {
    if (!(part instanceof HTMLElement)) return NodeFilter.FILTER_ACCEPT
    const box = part.getBoundingClientRect()
    // Some have no box of their own, but for what they hold. What is hidden may be long, like a closed answer card.
    const isElsewhere = box.width ? !isHit(box) : getComputedStyle(part).display === 'none'
    return isElsewhere || part.matches('.floating, [data-foot]')
      ? NodeFilter.FILTER_REJECT
      : NodeFilter.FILTER_ACCEPT
  })
  while (parts.nextNode()) {
    const part = parts.currentNode
    if (part instanceof Text) {
      range.selectNodeContents(part)
      found.push(...[...range.getClientRects()].filter(isHit))
    } else if (part instanceof HTMLElement && isHit(part.getBoundingClientRect())) {
      const isSmall = part.offsetWidth < page.offsetWidth / 3
      // A wide one without text is a field, or lies on what a picture shows.
      const isWhole =
        part.matches(`a, button, input, textarea, ${controls}`) &&
        (isSmall || !part.textContent || hasShape(part))
      if (isWhole || part.matches('img, .van-icon')) found.push(part.getBoundingClientRect())
    }
  }
  return found
}

/**
 * All that floats over a page's right side. It gives each a place, and moves them half off while one scrolls down, at the
 * page's end, and where they would be in the way at its top. Layout is read when something changes, never for a scroll.
 */
class Dock {
  readonly aside = ref(false)
  readonly isAtTop = ref(true)
  private readonly floats = new Set<Float>()
  private readonly sizes = new ResizeObserver(() => this.arrange())
  private isWatching = false
  private isWaiting = false
  /** How far the page is scrolled, and can be. */
  private top = 0
  private end = 0
  /** While the page rests at its top. */
  private isInTheWay = false

  constructor(
    private readonly page: Page,
    private readonly scroller = page.scroller!,
  ) {}

  /** Once the page is in the document. */
  add(float: Float) {
    if (!this.isWatching) this.watch()
    this.floats.add(float)
    this.sizes.observe(float.box)
  }

  remove(float: Float) {
    this.floats.delete(float)
    this.sizes.unobserve(float.box)
  }

  private watch() {
    const { scroller } = this
    const arrangeSoon = () => this.arrangeSoon()
    this.isWatching = true
    this.sizes.observe(scroller)
    this.sizes.observe(scroller.firstElementChild!)
    new MutationObserver(arrangeSoon).observe(scroller, { childList: true, subtree: true })
    // A picture may come without moving the page's end.
    scroller.addEventListener('load', arrangeSoon, true)
  }

  scrolled(offset: number) {
    // iPhones scroll a little past both ends.
    const top = Math.min(Math.max(offset, 0), this.end)
    if (top === this.top) return
    const isDownward = top > this.top
    this.top = top
    this.isAtTop.value = !top
    this.aside.value = top ? isDownward || this.isAtEnd() : this.isInTheWay
    if (!top) this.arrangeSoon()
  }

  private arrangeSoon() {
    if (this.isWaiting) return
    this.isWaiting = true
    this.page.later(100, () => {
      this.isWaiting = false
      this.arrange()
    })
  }

  private arrange() {
    const { scroller } = this
    // Without a height, the page lies hidden under another one.
    if (!this.floats.size || !scroller.offsetHeight) return
    this.end = scroller.scrollHeight - scroller.clientHeight
    // One that is mounted late has missed the last scroll event.
    this.scrolled(scroller.scrollTop)
    const places = this.placeAll()
    if (scroller.scrollTop > 0) {
      // The end may have come to where the page is scrolled.
      if (this.isAtEnd()) this.aside.value = true
      return
    }
    this.isInTheWay = contentIn(places, scroller).length > 0
    this.aside.value = this.isInTheWay
  }

  private isAtEnd() {
    return this.top > this.end - 2
  }

  /**
   * First those that the page gives a place, then those that stay whole, then the others. The result: where those stand
   * that can move half off.
   */
  private placeAll(): Place[] {
    const { scroller } = this
    const view = scroller.getBoundingClientRect()
    const bars = [...scroller.querySelectorAll('[data-foot]')].map(bar => bar.getBoundingClientRect())
    // In px from the page's lower edge.
    const barsEnd = Math.max(0, ...bars.map(bar => (bar.height ? view.bottom - bar.top : 0)))
    const taken = [{ from: 0, to: barsEnd }]
    const rank = ({ wish }: Float) => ((wish.bottom ?? wish.top) === undefined ? (wish.whole ? 1 : 2) : 0)
    const places: Place[] = []

    for (const { box, wish, bottom, clear } of [...this.floats].sort((a, b) => rank(a) - rank(b))) {
      const height = box.offsetHeight
      const placeAt = (from: number): Place => ({
        left: view.right - box.offsetWidth - gap,
        right: view.right,
        top: view.bottom - from - height,
        bottom: view.bottom - from,
      })
      /** The next one above where nothing else floats. */
      const next = (from: number) =>
        taken.reduce(
          (free, other) =>
            free < other.to + gap && free + height + gap > other.from ? other.to + gap : free,
          from,
        )
      let from = next(
        wish.top === undefined ? toPx(wish.bottom ?? lowest, scroller) : view.height - wish.top - height,
      )
      if (wish.whole) [from, clear.value] = this.findClear(from, next, placeAt, view)
      else places.push(placeAt(from))
      taken.push({ from, to: from + height })
      taken.sort((a, b) => a.from - b.from)
      bottom.value = from
    }
    return places
  }

  /** The place that is wanted, or the lowest other one, where nothing is covered at the page's top and its end. */
  private findClear(
    wanted: number,
    next: (from: number) => number,
    placeAt: (from: number) => Place,
    view: DOMRect,
  ): [from: number, clear: Float['clear']['value']] {
    const { scroller, end } = this
    const toTop = -scroller.scrollTop
    const toEnd = end - scroller.scrollTop
    const column = { ...placeAt(wanted), top: view.top, bottom: view.bottom }
    const content = contentIn([moved(column, toTop), moved(column, toEnd)], scroller)
      // Posters lie under all else.
      .filter(({ left, right }) => right - left < view.width)
    const isClear = (from: number, by: number) => !content.some(box => overlap(moved(placeAt(from), by), box))
    const choices = [wanted]
    for (let from = next(gap); placeAt(from).top > view.top + gap; from = next(from + gap)) choices.push(from)
    const atTop = choices.filter(from => isClear(from, toTop))
    const anywhere = atTop.find(from => isClear(from, toEnd))
    if (anywhere !== undefined) return [anywhere, 'anywhere']
    return atTop[0] === undefined ? [wanted, undefined] : [atTop[0], 'top']
  }
}

const docks = new WeakMap<Page, Dock>()

/** Gives what floats its place among the others on its page. */
export function useDock(box: Readonly<Ref<HTMLElement | null>>, wish: Wish) {
  const page = usePage()
  const dock = docks.get(page) ?? new Dock(page)
  docks.set(page, dock)
  const bottom = ref<number>()
  const clear: Float['clear'] = ref()
  let float: Float

  onMounted(() => {
    float = { box: box.value!, wish, bottom, clear }
    dock.add(float)
  })
  onBeforeUnmount(() => dock.remove(float))
  onPageScroll(top => dock.scrolled(top))

  const isClear = computed(() => clear.value === 'anywhere' || (clear.value === 'top' && dock.isAtTop.value))
  return { bottom, aside: dock.aside, isClear }
}
