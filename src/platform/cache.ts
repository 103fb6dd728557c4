import { platform } from './device'
import { type CacheEntry, fromPhone, phoneHost } from './host'

/** Browsers let nobody clear theirs. */
export const canClear = () => !!(platform() === 'ios' ? phoneHost().clearCache : phoneHost().cacheEntries)

/** Files that the phone keeps for the moment; the key-value storage is not among them. In bytes. */
export const size = async () => (await fromPhone(phone => phone.cacheSize?.())) ?? 0

/** Android: folders and files of the cache folder. */
export const entries = async () => (await fromPhone(phone => phone.cacheEntries?.())) ?? []

export const remove = async (entry: CacheEntry) =>
  !!(await fromPhone(phone => phone.removeCacheEntry?.(entry)))

/** iOS: the whole cache. */
export const clear = async () => !!(await fromPhone(phone => phone.clearCache?.()))
