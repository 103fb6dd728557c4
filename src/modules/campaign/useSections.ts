import { reactive } from 'vue'
import { onPageScroll, usePage } from '@/runtime/page'

interface Drawn {
  /**
   * Selectors of the elements at the first places, which are distances then. Where a longer list or a wider window has
   * moved an element from where it was drawn, all distances stretch with it.
   */
  elements?: string[]
  /** Distances to which the bar's names lead, if not to the places. */
  bar?: number[]
  /** Distances to which links lead, if not to the places. */
  links?: number[]
  /** The name that the bar marks at a distance from the top, from 1. */
  mark?: (top: number) => number
}

type Anchor = Record<'drawn' | 'real', number>

/** The same place, counted in another way: between two anchors everything stretches evenly. */
function convert(value: number, anchors: Anchor[], from: keyof Anchor, to: keyof Anchor): number {
  const passed = anchors.filter(anchor => anchor[from] <= value).length
  const above = anchors[passed - 1]
  const below = anchors[passed]
  if (!above) return value
  const stretch = below ? (below[to] - above[to]) / (below[from] - above[from]) : 1
  return above[to] + (value - above[from]) * stretch
}

/**
 * The sections of a long page, each by its selector or its distance from the top. A link names one by `st`, the first by
 * 1. For page components.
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
    // Browsers round what they were told to scroll to.
    sections.current = mark
      ? mark(Math.floor(convert(top + 0.6, anchors(), 'real', 'drawn')))
      : places.filter(place => topOf(place) <= top + 1).length
  })

  const scrollTo = (place: string | number, behavior?: ScrollBehavior) =>
    page.scrollTo(typeof place === 'number' ? topOf(place) : place, behavior)

  const sections = reactive({
    /** The section at the top of the screen, or the name marked for it, from 1; 0 above the first. */
    current: mark?.(0) ?? 0,
    /** To the place that the link names, once an answer that the user has asked for is drawn. */
    jump() {
      const place = (links ?? places)[Number(page.query.st) - 1]
      if (place !== undefined) page.later(0, () => scrollTo(place))
    },
    /** To a section, or to where the bar's name leads, from 1; 0: to the top. */
    go(index: number) {
      scrollTo((bar ?? places)[index - 1] ?? 0, 'smooth')
    },
  })
  return sections
}
