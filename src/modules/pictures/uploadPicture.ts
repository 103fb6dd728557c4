import { type Answer, apis, recordOf } from '@/request/api'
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

/** Stores one picture on the server and gives its address; nothing when that failed. */
export async function uploadPicture(file: File, header?: TokenHeader): Promise<string | undefined> {
  return recordOf(await sendPicture<{ url?: string }>(apis.upload, file, header))?.url || undefined
}
