import { reactive } from 'vue'
import { onPageScroll, usePage } from '@/runtime/page'

interface Drawn {
  /**
   * The elements of the first places, which are distances then. Where one stands elsewhere than drawn, since a list is
   * longer or the window wider, all distances from there on move with it.
   */
  elements?: string[]
  /** Where the bar's names lead, if not to the places. */
  bar?: number[]
  /** The name that the bar marks at a distance from the top, from 1. */
  mark?: (top: number) => number
}

/**
 * The sections of a long page, each by its selector or its distance from the top. A link names one by `st`, the first by
 * 1. For page components.
 */
export function useSections(places: (string | number)[], { elements = [], bar, mark }: Drawn = {}) {
  const page = usePage()

  const topOf = (place: string | number) =>
    typeof place === 'number' ? place : (page.distanceTo(place) ?? Infinity)

  const anchors = () =>
    elements.map((element, i) => {
      const drawn = places[i] as number
      return { drawn, real: page.distanceTo(element) ?? drawn }
    })

  function realPlace(place: string | number) {
    if (typeof place === 'string') return place
    const above = anchors()
      .filter(({ drawn }) => drawn <= place)
      .at(-1)
    return above ? place + above.real - above.drawn : place
  }

  function drawnPlace(top: number) {
    const all = anchors()
    const passed = all.filter(({ real }) => real <= top + 1).length
    const above = all[passed - 1]
    const end = all[passed]?.drawn ?? Infinity
    return Math.min(Math.round(above ? top + above.drawn - above.real : top), end - 1)
  }

  function look(top: number) {
    sections.current = mark
      ? mark(drawnPlace(top))
      : places.filter(place => topOf(realPlace(place)) <= top + 1).length
  }
  onPageScroll(look)

  const sections = reactive({
    /** The section at the top of the screen, or the name marked for it, from 1; 0 above the first. */
    current: mark?.(0) ?? 0,
    /** To the place that the link names: for each answer, once it is drawn. */
    jump() {
      const place = places[Number(page.query.st) - 1]
      if (place !== undefined) page.later(0, () => page.scrollTo(realPlace(place)))
    },
    /** To a section, or to where the bar's name leads, from 1; 0: to the top. */
    go(index: number) {
      page.scrollTo(realPlace((bar ?? places)[index - 1] ?? 0), 'smooth')
    },
  })
  return sections
}
