import type { PaperCover } from '@/modules/mock/papers'
import { $quiet, apis, recordOf } from '@/request/api'
import type { Query } from '@/runtime/url'

/**
 * Asks the server for the id of the last exam that the user handed in for a paper. Gives 0 if there is none yet, and
 * undefined if the request failed. Each kind of mock exam has an endpoint of its own, and the parameters in the page's
 * address tell which kind it is.
 */
export async function lastExam({ id, type, gid, tid }: Query): Promise<number | undefined> {
  let path: string = type ? apis.simulationMonthInfo : apis.simulationSubject
  if (Number(gid) > 0) path = apis.mokao_examinfo
  else if (Number(tid) > 0) path = apis.mokao_examinfo2
  const res = await $quiet<{ info?: PaperCover }>(path, { id, gid, tid })
  return res?.code === 1 ? recordOf(res)?.info?.exam_id || 0 : undefined
}
