import { reactive } from 'vue'
import { onPageScroll, usePage } from '@/runtime/page'

interface Drawn {
  /**
   * For pages whose `places` are distances that were measured on the designer's draft of the page: the selectors of the
   * elements that stand at these distances in the draft. On the real page, a longer list or a wider window moves these
   * elements, so all distances are converted to match.
   */
  elements?: string[]
  /**
   * How far the page scrolls when the user taps a section's name in the bar: a distance for each name. Default: to the
   * sections, as given in `places`
   */
  bar?: number[]
  /**
   * How far the page scrolls when it is opened by a link with `st=1`, `st=2` and so on. Default: to the sections, as
   * given in `places`
   */
  links?: number[]
  /**
   * For the bar with the names of the sections: returns which name is marked when the page is scrolled to the distance
   * `top` in the designer's draft. 1 is the first name.
   */
  mark?: (top: number) => number
}

type Anchor = Record<'drawn' | 'real', number>

/**
 * Converts a distance from the top in the designer's draft of a page into one on the real page, or back. `anchors` are
 * points whose distance is known in both. Everything between two of them is stretched evenly.
 */
function convert(value: number, anchors: Anchor[], from: keyof Anchor, to: keyof Anchor): number {
  const passed = anchors.filter(anchor => anchor[from] <= value).length
  const above = anchors[passed - 1]
  const below = anchors[passed]
  if (!above) return value
  const stretch = below ? (below[to] - above[to]) / (below[from] - above[from]) : 1
  return above[to] + (value - above[from]) * stretch
}

/**
 * Scrolls a long page to its sections, and tells which section is on screen. `places` holds the CSS selector of each
 * section, or its distance from the top of the page.
 */
export function useSections(places: (string | number)[], { elements = [], bar, links, mark }: Drawn = {}) {
  const page = usePage()

  const anchors = (): Anchor[] => [
    { drawn: 0, real: 0 },
    ...elements.map((element, i) => {
      const drawn = places[i] as number
      return { drawn, real: page.distanceTo(element) ?? drawn }
    }),
  ]

  const topOf = (place: string | number) =>
    typeof place === 'number'
      ? convert(place, anchors(), 'drawn', 'real')
      : (page.distanceTo(place) ?? Infinity)

  onPageScroll(top => {
    // Browsers round scroll positions, so after scrolling to a section the page may stand up to a pixel above it.
    // Without the addition, the bar would then mark the section before.
    sections.current = mark
      ? mark(Math.floor(convert(top + 0.6, anchors(), 'real', 'drawn')))
      : places.filter(place => topOf(place) <= top + 1).length
  })

  const scrollTo = (place: string | number, behavior?: ScrollBehavior) =>
    page.scrollTo(typeof place === 'number' ? topOf(place) : place, behavior)

  const sections = reactive({
    /** Which section's name the bar marks. 1: the first; 0: none, as the page is still above the first section */
    current: mark?.(0) ?? 0,
    /**
     * Scrolls to the section that `st` in the page's link names. Don't call this when the page has loaded again in the
     * background, because the reader would lose their place.
     */
    jump() {
      const place = (links ?? places)[Number(page.query.st) - 1]
      if (place !== undefined) page.later(0, () => scrollTo(place))
    },
    /**
     * Scrolls to a section of the page. `index` is the place of the section's name in the bar, counted from 1. 0 means
     * the top of the page.
     */
    go(index: number) {
      scrollTo((bar ?? places)[index - 1] ?? 0, 'smooth')
    },
  })
  return sections
}
