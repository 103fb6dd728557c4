import type { PaperCover } from '@/modules/mock/papers'
import { $quiet, apis, recordOf } from '@/request/api'
import type { Query } from '@/runtime/url'

/**
 * The exam that was handed in last for the paper of an exam room, by the room's own query. Its cover knows. 0: none so
 * far. Nothing: that isn't known.
 */
export async function lastExam({ id, type, gid, tid }: Query): Promise<number | undefined> {
  let path: string = type ? apis.simulationMonthInfo : apis.simulationSubject
  if (Number(gid) > 0) path = apis.mokao_examinfo
  else if (Number(tid) > 0) path = apis.mokao_examinfo2
  const res = await $quiet<{ info?: PaperCover }>(path, { id, gid, tid })
  return res?.code === 1 ? recordOf(res)?.info?.exam_id || 0 : undefined
}
