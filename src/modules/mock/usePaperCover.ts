import { ref, shallowRef } from 'vue'
import { type Http, recordOf, type ServerAnswer } from '@/request/api'
import { useReload } from '@/request/reload'
import type { PaperCover, PaperPart } from './papers'

/**
 * The data for the cover page of a monthly or national mock exam, loaded each time the page is shown. If the server
 * sends a paper without parts, the exam hasn't started.
 */
export function usePaperCover<Paper extends PaperCover>(
  ask: (request: Http) => Promise<ServerAnswer<{ info?: Paper; lists?: PaperPart[] }>>,
) {
  const paper = shallowRef<Paper>()
  const parts = shallowRef<PaperPart[]>([])
  const notStarted = ref(false)

  const load = useReload(
    async request => {
      const answer = recordOf(await ask(request))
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
