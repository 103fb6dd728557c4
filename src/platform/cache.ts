import { platform } from './device'
import { type CacheEntry, phoneHost } from './host'

/** Browsers let nobody clear theirs. */
export const canClear = () => !!(platform() === 'ios' ? phoneHost().clearCache : phoneHost().cacheEntries)

/** Files that the phone keeps for the moment; the key-value storage is not among them. In bytes. */
export const size = async (): Promise<number> => (await phoneHost().cacheSize?.()) ?? 0

/** Android: folders and files of the cache folder. */
export const entries = async (): Promise<CacheEntry[]> => (await phoneHost().cacheEntries?.()) ?? []

export async function remove(entry: CacheEntry): Promise<boolean> {
  try {
    return (await phoneHost().removeCacheEntry?.(entry)) ?? false
  } catch {
    return false
  }
}

/** iOS: the whole cache. */
export async function clear(): Promise<boolean> {
  try {
    return (await phoneHost().clearCache?.()) ?? false
  } catch {
    return false
  }
}
