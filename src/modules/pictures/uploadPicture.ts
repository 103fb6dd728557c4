import { settings } from '@/config/settings'
import { apis, recordOf, refused, type ServerAnswer } from '@/request/api'
import { readBody, timeLimit } from '@/request/core'
import { storedToken } from '@/request/session'
import { shrink } from './shrink'

/** The name of the request header that carries the user's token. */
export type TokenHeader = 'authorization' | 'WxToken'

export interface Receiver {
  header?: TokenHeader
  /**
   * true: sends the picture to the second of the app's two servers, with the user's token in two headers,
   * `authorization` and `WxToken`.
   */
  second?: boolean
}

/**
 * Shrinks a picture, sends it and resolves to the server's answer. `undefined`: the file isn't a picture, or no answer
 * came.
 */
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

/**
 * Uploads a picture and resolves to its `url`. Without a `url` the upload has failed; `refusal` is the server's reason,
 * if it gave one.
 */
export async function uploadPicture(
  file: File,
  receiver?: Receiver,
): Promise<{ url?: string; refusal?: string }> {
  const res = await sendPicture<{ url?: string; fullurl?: string }>(apis.upload, file, receiver)
  const stored = recordOf(res)
  const url = receiver?.second ? stored?.fullurl : stored?.url
  return { url: url || undefined, refusal: (refused(res) && res.msg) || undefined }
}
