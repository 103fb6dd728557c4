import { createHash } from 'node:crypto'
import { answer } from '../answers'

export const isPicture = (type: string) => /^image\/(jpeg|png|gif|webp)$/.test(type)

/** Serves a picture from now on; gives its path. */
export function keepPicture(bytes: Uint8Array<ArrayBuffer>, type: string): string {
  const path = `files/uploaded/${createHash('sha256').update(bytes).digest('hex')}.${type.split('/')[1]}`
  answer(path, () => new Response(bytes, { headers: { 'Content-Type': type } }), 'guest')
  return `/${path}`
}
