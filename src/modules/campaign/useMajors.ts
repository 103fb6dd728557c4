import { reactive, ref, shallowRef } from 'vue'
import { openOffer } from '@/modules/sale/products'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

export interface Major {
  id: number
  title: string
}

type Way = 'trial' | 'course' | 'goods'

export type MajorsState = ReturnType<typeof useMajors>

/** What a campaign has for each major: a lesson to try, a course or goods. */
export function useMajors(sce: string) {
  const majors = shallowRef<Major[]>([])
  /** The one that is marked, also while the sheet is closed. */
  const marked = shallowRef<Major>()
  const show = ref(false)
  let way: Way = 'course'

  return reactive({
    majors,
    marked,
    show,
    take(answered: Major[] = []) {
      majors.value = answered
      marked.value = answered[0]
    },
    /** The button tapped last decides what opens. */
    ask(wanted: Way) {
      way = wanted
      show.value = majors.value.length > 0
    },
    open({ id }: Major) {
      if (way === 'trial') push(buildUrl('/pages/video_class/video_class', { id }))
      else openOffer({ id, course: way === 'course' }, sce)
    },
  })
}
