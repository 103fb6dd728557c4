import { type Http, recordOf, type ServerAnswer } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { useReload } from '@/request/reload'
import { usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/**
 * To use agreements, students and teachers must first be certified: somebody checks who they are. They fill in these
 * fields for that.
 */
export interface IdentityEntries {
  username: string
  id_card: string
  mobile: string
  /** The code that was sent to the phone. */
  code: string
}

export const noEntries = (): IdentityEntries => ({ username: '', id_card: '', mobile: '', code: '' })

/** What the server sends about the check of a user's identity, both for students and for teachers. */
interface Certification {
  /** The state of the user's identity check. 0: under way, 1: rejected, 2: confirmed, below 0: cancelled later */
  status: number
}

/**
 * Loads the user's certification. The result has no `info` if the user has never applied for one, and is `undefined` if
 * the request failed.
 */
export async function askIdentity<T extends Certification>(
  path: string,
  request: Http,
): Promise<{ info?: T } | undefined> {
  const res = await request<{ info?: T }>(path)
  if (res?.code !== 1) return undefined
  const info = recordOf(res, ['id_card'])?.info
  // If the user has never applied for a certification, the server may send an empty list as `info`.
  return info?.status === undefined ? {} : { info }
}

/**
 * Loads the user's certification as a teacher or as a student. If the user is certified already, the page `list` opens
 * at once. Otherwise `take` gets their application, if there is one.
 * The returned function `certain` takes the request by which the user applies. If the server's answer to it gets lost,
 * `certain` checks whether the application has arrived.
 */
export function useCertification<T extends Certification>(
  path: string,
  list: string,
  take: (record: T) => void,
) {
  const page = usePage()
  let status: number | undefined
  const load = useReload(
    request => askIdentity<T>(path, request),
    ({ info }) => {
      status = info?.status
      if (info && info.status !== 2) take(info)
      else if (info && page === topPage()) replace(list)
    },
    { once: true },
  )
  const certain = makeCertain<[before?: number]>(load.renew, before => status !== before)
  return { load, certain: <Answer>(request: Promise<ServerAnswer<Answer>>) => certain(request, status) }
}
