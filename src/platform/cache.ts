import { platform } from './device'
import { type CacheEntry, fromPhone, phoneHost } from './host'

/** Whether the phone lets the app clear its cache. Browsers don't. */
export const canClear = () => !!(platform() === 'ios' ? phoneHost().clearCache : phoneHost().cacheEntries)

/** The size in bytes of the app's temporary files on the phone. What the app keeps in `storage` isn't counted. */
export const size = async () => (await fromPhone(phone => phone.cacheSize?.())) ?? 0

/** Android only: the files and folders in the cache folder. */
export const entries = async () => (await fromPhone(phone => phone.cacheEntries?.())) ?? []

export const remove = async (entry: CacheEntry) =>
  !!(await fromPhone(phone => phone.removeCacheEntry?.(entry)))

/** iOS only: empties the whole cache. */
export const clear = async () => !!(await fromPhone(phone => phone.clearCache?.()))
