import { edition } from '@/config/edition'

const prefix = () => `${edition()}:`

/** What the device didn't keep, until the app ends: its store can be full, or closed to this page. */
const unkept = new Map<string, string>()

function onDevice<T>(act: (store: Storage) => T): T | undefined {
  try {
    return act(localStorage)
  } catch {
    return undefined
  }
}

/** Key-value store of the device. Each edition has a store of its own; what is read is a copy. */
export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const name = prefix() + key
    const text = unkept.get(name) ?? onDevice(store => store.getItem(name))
    try {
      return text == null ? undefined : (JSON.parse(text) as T)
    } catch {
      return undefined
    }
  },

  set(key: string, value: unknown) {
    const name = prefix() + key
    const text = JSON.stringify(value)
    // First, so that no older value outlives one that isn't kept.
    storage.remove(key)
    if (text === undefined) return
    unkept.set(name, text)
    onDevice(store => {
      store.setItem(name, text)
      unkept.delete(name)
    })
  },

  remove(key: string) {
    const name = prefix() + key
    unkept.delete(name)
    onDevice(store => store.removeItem(name))
  },

  clear() {
    const isOwn = (name: string) => name.startsWith(prefix())
    for (const name of [...unkept.keys()].filter(isOwn)) unkept.delete(name)
    onDevice(store => {
      for (const name of Object.keys(store).filter(isOwn)) store.removeItem(name)
    })
  },
}
