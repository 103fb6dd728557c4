import { apis } from '@/request/api'
import { timeLimit } from '@/request/core'
import { storedToken } from '@/request/session'
import { shrink } from './shrink'

/** The header that carries the user's token. */
export type TokenHeader = 'authorization' | 'WxToken'

/** Stores one picture on the server and gives its address; nothing when that failed. */
export async function uploadPicture(
  file: File,
  header: TokenHeader = 'authorization',
): Promise<string | undefined> {
  const picture = await shrink(file)
  if (!picture) return undefined
  const body = new FormData()
  body.append('file', picture, file.name)
  try {
    const response = await fetch(apis.host + apis.upload, {
      method: 'POST',
      headers: { [header]: storedToken() ?? '' },
      body,
      signal: timeLimit(),
    })
    return (await response.json())?.data?.url || undefined
  } catch {
    return undefined
  }
}
