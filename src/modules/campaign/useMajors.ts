import { reactive, ref, shallowRef } from 'vue'
import { openOffer } from '@/modules/sale/products'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

export interface Major {
  id: number
  title: string
}

type Kind = 'trial' | 'course' | 'goods'

export type MajorsState = ReturnType<typeof useMajors>

/** The majors of a campaign. For each there is a lesson to try, a course or goods. */
export function useMajors(sce: string) {
  const list = shallowRef<Major[]>([])
  /** The marked major. It stays marked while the sheet is closed. */
  const marked = shallowRef<Major>()
  const show = ref(false)
  /** Whether a trial, a course or goods open for the chosen major. The button that was tapped last decides. */
  let kind: Kind = 'course'

  return reactive({
    list,
    marked,
    show,
    set(majors: Major[] = []) {
      list.value = majors
      marked.value = majors.find(({ id }) => id === marked.value?.id) ?? majors[0]
    },
    askFor(wanted: Kind) {
      kind = wanted
      show.value = list.value.length > 0
    },
    open({ id }: Major) {
      if (kind === 'trial') push(buildUrl('/pages/video_class/video_class', { id }))
      else openOffer({ id, course: kind === 'course' }, sce)
    },
  })
}
