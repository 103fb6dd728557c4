import type { PaperCover } from '@/modules/mock/papers'
import { $quiet, apis, recordOf } from '@/request/api'
import type { Query } from '@/runtime/url'

/**
 * The id of the exam that the user handed in last for a paper. 0: none yet, undefined: the server didn't answer. Each
 * kind of mock exam has its own endpoint for that, chosen by the query of the exam room.
 */
export async function lastExam({ id, type, gid, tid }: Query): Promise<number | undefined> {
  let path: string = type ? apis.simulationMonthInfo : apis.simulationSubject
  if (Number(gid) > 0) path = apis.mokao_examinfo
  else if (Number(tid) > 0) path = apis.mokao_examinfo2
  const res = await $quiet<{ info?: PaperCover }>(path, { id, gid, tid })
  return res?.code === 1 ? recordOf(res)?.info?.exam_id || 0 : undefined
}
