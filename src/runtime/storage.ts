import { edition } from '@/config/edition'

const prefix = () => `${edition()}:`

/** Key-value store of the device. Each edition has a store of its own; what is read is a copy. */
export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const text = localStorage.getItem(prefix() + key)
    if (text === null) return undefined
    try {
      return JSON.parse(text) as T
    } catch {
      return undefined
    }
  },

  set(key: string, value: unknown) {
    if (value === undefined) return storage.remove(key)
    try {
      localStorage.setItem(prefix() + key, JSON.stringify(value))
    } catch (error) {
      console.warn('storage: not kept', key, error)
    }
  },

  remove(key: string) {
    localStorage.removeItem(prefix() + key)
  },

  clear() {
    for (const key of Object.keys(localStorage)) if (key.startsWith(prefix())) localStorage.removeItem(key)
  },
}
