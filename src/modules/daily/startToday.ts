import { $http, apis, recordOf } from '@/request/api'
import { confirm } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { topPage } from '@/runtime/stack'

/**
 * What to open. `type` 0: today's ten questions or, if they are done, further questions. `type` 1: today's ten
 * questions once more. `id`: the result of a practice that the user has already handed in.
 */
type PracticeQuery = { type: 0 | 1 } | { id: number }

const { alone } = oneAtATime()

interface Progress {
  /**
   * 1: today's ten questions aren't done yet. 2: they are done, but there are further ones. With any other value, the
   * server may send the `id` of a practice that the user has already handed in. The app then shows its result.
   */
  status: number
  id?: number
}

/** Finds out how much of today's practice is done, and opens the next questions or, if none are left, the result. */
export async function startToday(open: (query: PracticeQuery) => void) {
  const from = topPage()
  const query = await alone(nextPractice)
  if (query && from === topPage()) open(query)
}

async function nextPractice(): Promise<PracticeQuery | undefined> {
  const res = await $http<Progress>(apis.everyBasic)
  if (res?.code !== 1) return undefined
  const { status, id } = recordOf(res) ?? {}
  if (status === 1) return { type: 0 }
  if (status !== 2) return id ? { id } : { type: 0 }
  const reply = await confirm({
    title: '你已完成10题',
    closable: true,
    confirmText: '继续做题',
    cancelText: '重做一遍',
  })
  return reply === 'dismissed' ? undefined : { type: reply === 'ok' ? 0 : 1 }
}
