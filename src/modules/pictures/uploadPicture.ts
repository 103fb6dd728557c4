import { type Answer, apis, recordOf, refused } from '@/request/api'
import { readBody, timeLimit } from '@/request/core'
import { storedToken } from '@/request/session'
import { shrink } from './shrink'

/** The header that carries the user's token. */
export type TokenHeader = 'authorization' | 'WxToken'

/** Posts one picture, as small as it may be, and gives the answer; nothing when there is no picture or no network. */
export async function sendPicture<T>(
  path: string,
  file: File,
  header: TokenHeader = 'authorization',
): Promise<Answer<T>> {
  const picture = await shrink(file)
  if (!picture) return undefined
  const body = new FormData()
  body.append('file', picture, file.name)
  try {
    const response = await fetch(apis.host + path, {
      method: 'POST',
      headers: { [header]: storedToken() ?? '' },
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
  header?: TokenHeader,
): Promise<{ url?: string; refusal?: string }> {
  const res = await sendPicture<{ url?: string }>(apis.upload, file, header)
  return { url: recordOf(res)?.url || undefined, refusal: (refused(res) && res.msg) || undefined }
}
