import { type Http, recordOf, type ServerAnswer } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { useReload } from '@/request/reload'
import { usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'

/** The fields that students and teachers both fill in to be certified. */
export interface IdentityEntries {
  username: string
  id_card: string
  mobile: string
  /** The code that was sent to the phone. */
  code: string
}

export const noEntries = (): IdentityEntries => ({ username: '', id_card: '', mobile: '', code: '' })

/** The part of a certification that is the same for students and teachers. */
interface Certification {
  /** 2: certified */
  status: number
}

/** Loads the user's certification. For new users, `info` is missing. Undefined: the request failed. */
export async function askIdentity<T extends Certification>(
  path: string,
  request: Http,
): Promise<{ info?: T } | undefined> {
  const res = await request<{ info?: T }>(path)
  if (res?.code !== 1) return undefined
  const info = recordOf(res, ['id_card'])?.info
  // For new users, the server may send an empty list in place of the record.
  return info?.status === undefined ? {} : { info }
}

/**
 * The user's certification in one role. If the user is certified already, the page `list` opens at once; otherwise
 * `take` gets the record. If the answer to an application was lost, `certain` loads the record again to see
 * whether it has changed.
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
