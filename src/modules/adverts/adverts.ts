import { storage } from '@/runtime/storage'

const seenPicture = 'index_nav'

/** Whether the pop-up advert shows now: with type 0 each time, else once for each picture. */
export function advertDue(image: string | null | undefined, type: unknown): boolean {
  if (!image) return false
  if (type === 0) {
    storage.remove(seenPicture)
    return true
  }
  const isNew = storage.get(seenPicture) !== image
  storage.set(seenPicture, image)
  return isNew
}
