import type { PaperCover } from '@/modules/mock/papers'
import { $quiet, apis, recordOf } from '@/request/api'
import type { Query } from '@/runtime/url'

/**
 * Id of the exam that was handed in last for a paper; 0 if there is none, and nothing if the server didn't tell.
 * `query` is that of the exam room. It decides which of the paper's covers is asked.
 */
export async function lastExam({ id, type, gid, tid }: Query): Promise<number | undefined> {
  let path: string = type ? apis.simulationMonthInfo : apis.simulationSubject
  if (Number(gid) > 0) path = apis.mokao_examinfo
  else if (Number(tid) > 0) path = apis.mokao_examinfo2
  const res = await $quiet<{ info?: PaperCover }>(path, { id, gid, tid })
  return res?.code === 1 ? recordOf(res)?.info?.exam_id || 0 : undefined
}
