import { createHash } from 'node:crypto'
import { answer, answerers } from '../respond'

export const isPicture = (type: string) => /^image\/(jpeg|png|gif|webp)$/.test(type)

const mostPictures = 200
const paths = new Set<string>()

/** Serves an uploaded picture and returns its path. To save memory, only the latest pictures are kept. */
export function keepPicture(bytes: Uint8Array<ArrayBuffer>, type: string): string {
  const path = `files/uploaded/${createHash('sha256').update(bytes).digest('hex')}.${type.split('/')[1]}`
  answer(path, () => new Response(bytes, { headers: { 'Content-Type': type } }), 'guest')
  paths.delete(path)
  paths.add(path)
  const [oldest] = paths
  if (paths.size > mostPictures && oldest) {
    paths.delete(oldest)
    answerers.delete(oldest)
  }
  return `/${path}`
}
