import { $http, apis, recordOf } from '@/request/api'
import { confirm } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { topPage } from '@/runtime/stack'

/** Today's ten questions, to do or go on with (`type` 0) or again from the start (1), or the practice that the server names. */
type PracticeQuery = { type: 0 | 1 } | { id: number }

const { alone } = oneAtATime()

interface Progress {
  /** 1: today's ten questions are to do, 2: they are done, else the server may name a practice. */
  status: number
  id?: number
}

/** Finds out how far today's practice is, and opens it. */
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
