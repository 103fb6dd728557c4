import { $http, recordOf } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { usePage } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { replace, topPage } from '@/runtime/stack'

/** What both certifications ask for. */
export interface IdentityEntries {
  username: string
  id_card: string
  mobile: string
  /** Sent to the phone. */
  code: string
}

export const noEntries = (): IdentityEntries => ({ username: '', id_card: '', mobile: '', code: '' })

/** 2: certified. What else there is depends on the role. */
interface Standing {
  status: number
}

/** What the portal knows of its user, without `info` while they are new there; nothing when no answer came. */
export async function askIdentity<T extends Standing>(path: string): Promise<{ info?: T } | undefined> {
  const res = await $http<{ info?: T }>(path)
  if (res?.code !== 1) return undefined
  const info = recordOf(res, 'username', 'id_card')?.info
  // An empty list may stand for it.
  return info?.status === undefined ? {} : { info }
}

/**
 * The user's certification in one role: a finished one leads to the agreements at once, `take` gets any other, also after
 * a hand-in whose answer was lost.
 */
export function useCertification<T extends Standing>(path: string, list: string, take: (record: T) => void) {
  const page = usePage()
  const load = useReload(
    () => askIdentity<T>(path),
    ({ info }) => {
      if (info && info.status !== 2) take(info)
      else if (info && page === topPage()) replace(list)
    },
    { once: true },
  )
  return { load, certain: makeCertain(load.reload) }
}
