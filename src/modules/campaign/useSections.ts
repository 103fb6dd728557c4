import { reactive } from 'vue'
import { onPageScroll, usePage } from '@/runtime/page'

/**
 * The sections of a long page, each by its selector or its distance from the top. A link names one by `st`, the first by
 * 1. For page components.
 */
export function useSections(places: (string | number)[]) {
  const page = usePage()

  const topOf = (place: string | number) =>
    typeof place === 'number' ? place : (page.distanceTo(place) ?? Infinity)

  onPageScroll(top => {
    sections.current = places.filter(place => topOf(place) <= top + 1).length
  })

  const sections = reactive({
    /** The section at the top of the screen, from 1; 0 above the first. */
    current: 0,
    /** To the place that the link names: for each answer, once it is drawn. */
    jump() {
      const place = places[Number(page.query.st) - 1]
      if (place !== undefined) page.later(0, () => page.scrollTo(place))
    },
    goTo(section: number) {
      page.scrollTo(places[section - 1] ?? 0, 'smooth')
    },
  })
  return sections
}
