import { reactive } from 'vue'
import { onPageScroll, usePage } from '@/runtime/page'

interface Drawn {
  /**
   * Only if the `places` of the sections are distances measured on the drawn poster: the selectors of the elements that
   * stand there. A longer list or a wider window moves these elements, and all distances are stretched to match.
   */
  elements?: string[]
  /** Distances to which the names in the bar scroll, if they differ from the `places` of the sections. */
  bar?: number[]
  /** Distances to which links with `st` scroll, if they differ from the `places` of the sections. */
  links?: number[]
  /** Gives the number of the name, from 1, that the bar marks when the page is scrolled to the distance `top`. */
  mark?: (top: number) => number
}

type Anchor = Record<'drawn' | 'real', number>

/** Converts a drawn distance into a real one, or back. Between two anchors, everything is stretched evenly. */
function convert(value: number, anchors: Anchor[], from: keyof Anchor, to: keyof Anchor): number {
  const passed = anchors.filter(anchor => anchor[from] <= value).length
  const above = anchors[passed - 1]
  const below = anchors[passed]
  if (!above) return value
  const stretch = below ? (below[to] - above[to]) / (below[from] - above[from]) : 1
  return above[to] + (value - above[from]) * stretch
}

/**
 * The sections of a long page, each given by its selector or by its distance from the top. The query `st` of a link
 * names one of them, counted from 1. Only for page components.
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
    // Browsers round scroll positions, so the page may stand up to a pixel above the section.
    sections.current = mark
      ? mark(Math.floor(convert(top + 0.6, anchors(), 'real', 'drawn')))
      : places.filter(place => topOf(place) <= top + 1).length
  })

  const scrollTo = (place: string | number, behavior?: ScrollBehavior) =>
    page.scrollTo(typeof place === 'number' ? topOf(place) : place, behavior)

  const sections = reactive({
    /** The number of the name that the bar marks for the section on screen, from 1. 0: above the first section. */
    current: mark?.(0) ?? 0,
    /**
     * Scrolls to the section that the link names. Not to be called when the page has renewed itself in the background:
     * the reader must stay where they are.
     */
    jump() {
      const place = (links ?? places)[Number(page.query.st) - 1]
      if (place !== undefined) page.later(0, () => scrollTo(place))
    },
    /** Scrolls to a section by its name in the bar, counted from 1; 0: to the top. */
    go(index: number) {
      scrollTo((bar ?? places)[index - 1] ?? 0, 'smooth')
    },
  })
  return sections
}
