import { settings } from '@/config/settings'
import { apis, recordOf, refused, type ServerAnswer } from '@/request/api'
import { readBody, timeLimit } from '@/request/core'
import { storedToken } from '@/request/session'
import { shrink } from './shrink'

/** The header that carries the user's token. */
export type TokenHeader = 'authorization' | 'WxToken'

export interface Receiver {
  header?: TokenHeader
  /** The second server, which reads both headers. */
  second?: boolean
}

/** Posts one picture, as small as it may be, and gives the answer; nothing when there is no picture or no network. */
export async function sendPicture<T>(
  path: string,
  file: File,
  { header = 'authorization', second }: Receiver = {},
): Promise<ServerAnswer<T>> {
  const picture = await shrink(file)
  if (!picture) return undefined
  const body = new FormData()
  body.append('file', picture, file.name)
  const token = storedToken() ?? ''
  try {
    const response = await fetch((second ? `${settings.secondHost}/mobile/` : apis.host) + path, {
      method: 'POST',
      headers: second ? { authorization: token, WxToken: token } : { [header]: token },
      body,
      signal: timeLimit(),
    })
    return readBody(await response.text())
  } catch {
    return undefined
  }
}

/** Stores one picture on the server and gives its address. Without one it failed; the server may have said why. */
export async function uploadPicture(
  file: File,
  receiver?: Receiver,
): Promise<{ url?: string; refusal?: string }> {
  const res = await sendPicture<{ url?: string; fullurl?: string }>(apis.upload, file, receiver)
  const stored = recordOf(res)
  const url = receiver?.second ? stored?.fullurl : stored?.url
  return { url: url || undefined, refusal: (refused(res) && res.msg) || undefined }
}
