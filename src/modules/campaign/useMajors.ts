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

/** The majors among which users choose on a campaign page. Each major leads to a lesson to try, a course or goods. */
export function useMajors(sce: string) {
  const list = shallowRef<Major[]>([])
  /** The major that is marked in the sheet. It stays marked when the sheet is closed and opened again. */
  const marked = shallowRef<Major>()
  const show = ref(false)
  /** What opens for the chosen major: a trial, a course or goods. That depends on the button that opened the sheet. */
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
