import { computed, onBeforeUnmount, onMounted, type Ref, ref } from 'vue'
import { controls } from '@/runtime/keyboard'
import { onPageScroll, type Page, usePage } from '@/runtime/page'

/** Where a page wants a floating element, like a help button. By default, it takes the lowest free place. */
export interface Wish {
  /** The floating element's distance from the page's lower edge, like "220px" or "1.5rem". */
  bottom?: string
  /** The floating element's distance from the page's upper edge, which lies below the title bar, in px. */
  top?: number
  /**
   * Floating elements can move half off the screen. true: this element has a text that nobody could read then, so it
   * gets a place where it can stay, if there is one.
   */
  whole?: boolean
}

interface Float {
  box: HTMLElement
  wish: Wish
  /** Where the floating element stands: its distance from the page's lower edge, in px. */
  bottom: Ref<number | undefined>
  /**
   * Where the page must be scrolled to, so that the floating element needn't move half off the screen. Undefined: no
   * such position is known.
   */
  clear: Ref<'anywhere' | 'top' | undefined>
}

interface Place {
  left: number
  right: number
  top: number
  bottom: number
}

/** The space left free between two floating elements, and above a bar at the page's foot, in px. */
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

/**
 * Whether a control looks like a button. Rows that can be tapped may have a background or a border, too, but their text
 * isn't centred.
 */
function hasShape(control: HTMLElement) {
  const { textAlign, backgroundColor, borderTopWidth } = getComputedStyle(control)
  return textAlign === 'center' && (backgroundColor !== 'rgba(0, 0, 0, 0)' || borderTopWidth !== '0px')
}

/**
 * Finds the texts, pictures and controls that a floating element would cover in the given places. The empty part of a
 * wide row doesn't count.
 */
function contentIn(places: Place[], page: HTMLElement): Place[] {
  const found: Place[] = []
  const isHit = (box: Place) => places.some(place => overlap(place, box))
  const range = document.createRange()
  const parts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT | NodeFilter.SHOW_ELEMENT, part => {
    if (!(part instanceof HTMLElement)) return NodeFilter.FILTER_ACCEPT
    const box = part.getBoundingClientRect()
    // An element without a width may still contain visible ones, so these are checked, too. Hidden elements are skipped
    // with all that they contain. This saves time, as some are long, like a closed answer card.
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
      // A wide control without text is a field, or an invisible button over a part of a picture. All of it counts as
      // content, so that no floating element covers it.
      const isWhole =
        part.matches(`a, button, input, textarea, ${controls}`) &&
        (isSmall || !part.textContent || hasShape(part))
      if (isWhole || part.matches('img, .van-icon')) found.push(part.getBoundingClientRect())
    }
  }
  return found
}

/**
 * Places all elements that float over the right side of a page. It moves them half off the screen while the user
 * scrolls down, at the end of the page, and where they would cover content at its top. The layout is measured when
 * something changes, never while the user scrolls, as that would make the page stutter.
 */
class Dock {
  readonly aside = ref(false)
  readonly isAtTop = ref(true)
  private readonly floats = new Set<Float>()
  private readonly sizes = new ResizeObserver(() => this.arrange())
  private isWatching = false
  private isWaiting = false
  /** How far the page is scrolled, and how far it can be. */
  private top = 0
  private end = 0
  /** Whether floating elements cover content while the page is at its top. */
  private isInTheWay = false

  constructor(
    private readonly page: Page,
    private readonly scroller = page.scroller!,
  ) {}

  /** Call this only when the page is in the document, as it watches the page's elements for changes. */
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
    // A picture that has loaded may change the layout without changing the height of the page.
    scroller.addEventListener('load', arrangeSoon, true)
  }

  scrolled(offset: number) {
    // iPhones scroll a little past both ends of a page and spring back. This must not count as a change of direction.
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
    // A page without a height is hidden under another page, so it can't be measured.
    if (!this.floats.size || !scroller.offsetHeight) return
    this.end = scroller.scrollHeight - scroller.clientHeight
    // If the page was scrolled before it had any floating element, this class has missed the scroll events. So it reads
    // the position here.
    this.scrolled(scroller.scrollTop)
    const places = this.placeAll()
    if (scroller.scrollTop > 0) {
      // At the end of the page, the floating elements move aside. A page that has become shorter may now be at its end.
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
   * Gives each floating element its place: first those for which the page wants a certain place, then those that
   * should never move half off the screen, then the others. Returns the places of the elements that may move half off
   * the screen.
   */
  private placeAll(): Place[] {
    const { scroller } = this
    const view = scroller.getBoundingClientRect()
    const bars = [...scroller.querySelectorAll('[data-foot]')].map(bar => bar.getBoundingClientRect())
    // The upper edge of the highest foot bar, in px from the page's lower edge.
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
      /** The lowest place at or above `from` where no other element floats. */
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

  /**
   * Finds a place where a floating element covers no content when the page is scrolled to its top and, if possible,
   * also when it is scrolled to its end. The wanted place is tried first, then the others from the lowest up.
   */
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
      // Leaves out posters as wide as the page. They lie behind all other content, and a floating element can't avoid
      // covering them.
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

/** Gives a floating element its place among the others on its page. */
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
