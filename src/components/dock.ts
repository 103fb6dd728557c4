import { onBeforeUnmount, onMounted, type Ref, ref } from 'vue'
import { onPageScroll, type Page, usePage } from '@/runtime/page'

/** Where a page wants something; all else takes the lowest free place. */
export interface Wish {
  /** From the page's lower edge: "220px", "1.5rem" */
  bottom?: string
  /** px from the page's upper edge, below its bar */
  top?: number
}

interface Float {
  box: HTMLElement
  wish: Wish
  /** px from the page's lower edge */
  bottom: Ref<number | undefined>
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

const controls = 'a, button, input, textarea, [role=button], [role=checkbox], [role=switch], [role=tab]'

/** Whether the places cover something to read or to tap; the empty part of a wide row is neither. */
function isContentUnder(places: Place[], page: HTMLElement): boolean {
  const isHit = (box: Place) => places.some(place => overlap(place, box))
  const range = document.createRange()
  const parts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, part => {
    if (!(part instanceof HTMLElement)) return NodeFilter.FILTER_ACCEPT
    const box = part.getBoundingClientRect()
    // Some have no box of their own, but for what they hold.
    const isElsewhere = box.width > 0 && !isHit(box)
    return isElsewhere || part.matches('.floating, [data-foot]')
      ? NodeFilter.FILTER_REJECT
      : NodeFilter.FILTER_ACCEPT
  })
  while (parts.nextNode()) {
    const part = parts.currentNode
    if (part instanceof Text) {
      range.selectNodeContents(part)
      if ([...range.getClientRects()].some(isHit)) return true
    } else if (part instanceof HTMLElement && isHit(part.getBoundingClientRect())) {
      const isSmall = part.offsetWidth < page.offsetWidth / 3
      if (part.matches('img, .van-icon')) return true
      // A wide one without text is a field, or lies on what a picture shows.
      if (part.matches(controls) && (isSmall || !part.textContent)) return true
    }
  }
  return false
}

/**
 * All that floats over a page's right side. It gives each a place, and moves them half off while one scrolls down, at the
 * page's end, and where they would be in the way at its top. Layout is read when something changes, never for a scroll.
 */
class Dock {
  readonly aside = ref(false)
  readonly floats = new Set<Float>()
  readonly sizes = new ResizeObserver(() => this.arrange())
  private isWaiting = false
  /** How far the page is scrolled, and can be. */
  private top = 0
  private end = 0
  /** While the page rests at its top. */
  private isInTheWay = false

  constructor(
    private readonly page: Page,
    private readonly scroller = page.scroller!,
  ) {
    const arrangeSoon = () => this.arrangeSoon()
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
    const isAtEnd = top > this.end - 2
    this.aside.value = top ? isAtEnd || top > this.top : this.isInTheWay
    this.top = top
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
    if (scroller.scrollTop > 0) return
    this.isInTheWay = isContentUnder(places, scroller)
    this.aside.value = this.isInTheWay
  }

  /** First those that the page gives a place, then the others. The result: where all stand when none is half off. */
  private placeAll(): Place[] {
    const { scroller } = this
    const view = scroller.getBoundingClientRect()
    const bars = [...scroller.querySelectorAll('[data-foot]')].map(bar => bar.getBoundingClientRect())
    // In px from the page's lower edge.
    const barsEnd = Math.max(0, ...bars.map(bar => (bar.height ? view.bottom - bar.top : 0)))
    const taken = [{ from: 0, to: barsEnd }]
    const hasNoWish = ({ wish }: Float) => wish.bottom === undefined && wish.top === undefined

    return [...this.floats]
      .sort((a, b) => Number(hasNoWish(a)) - Number(hasNoWish(b)))
      .map(({ box, wish, bottom }) => {
        const height = box.offsetHeight
        let from =
          wish.top === undefined ? toPx(wish.bottom ?? lowest, scroller) : view.height - wish.top - height
        for (const other of taken)
          if (from < other.to + gap && from + height + gap > other.from) from = other.to + gap
        taken.push({ from, to: from + height })
        taken.sort((a, b) => a.from - b.from)
        bottom.value = from
        const top = view.bottom - from - height
        return { left: view.right - box.offsetWidth - gap, right: view.right, top, bottom: top + height }
      })
  }
}

const docks = new WeakMap<Page, Dock>()

/** Gives what floats its place among the others on its page. */
export function useDock(box: Readonly<Ref<HTMLElement | null>>, wish: Wish) {
  const page = usePage()
  const dock = docks.get(page) ?? new Dock(page)
  docks.set(page, dock)
  const bottom = ref<number>()
  let float: Float

  onMounted(() => {
    float = { box: box.value!, wish, bottom }
    dock.floats.add(float)
    dock.sizes.observe(float.box)
  })
  onBeforeUnmount(() => {
    dock.floats.delete(float)
    dock.sizes.unobserve(float.box)
  })
  onPageScroll(top => dock.scrolled(top))

  return { bottom, aside: dock.aside }
}
