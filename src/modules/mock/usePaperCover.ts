import { ref, shallowRef } from 'vue'
import { recordOf, type ServerAnswer } from '@/request/api'
import { useReload } from '@/runtime/reload'
import type { PaperCover, PaperPart } from './papers'

/** What the cover of a monthly or national paper shows; loaded at each show. An exam without parts hasn't started. */
export function usePaperCover<Paper extends PaperCover>(
  request: () => Promise<ServerAnswer<{ info?: Paper; lists?: PaperPart[] }>>,
) {
  const paper = shallowRef<Paper>()
  const parts = shallowRef<PaperPart[]>([])
  const notStarted = ref(false)

  const load = useReload(
    async () => {
      const answer = recordOf(await request())
      return answer?.info || answer?.lists?.length === 0 ? answer : undefined
    },
    answer => {
      parts.value = answer.lists ?? []
      notStarted.value = !parts.value.length
      if (!notStarted.value) paper.value = answer.info
    },
  )

  return { load, paper, parts, notStarted }
}
