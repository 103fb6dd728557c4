import { edition, insideApp } from '@/config/edition'

/** What the web edition keeps for the app's user is for no other window of the browser. */
const insidePrefix = 'inside:'
const prefix = () => (insideApp() ? insidePrefix : `${edition()}:`)
const keyOf = (name: string) => name.slice(name.indexOf(':') + 1)

/** What the device didn't keep, until the app ends: its store can be full, or closed to this page. */
const unkept = new Map<string, string>()

const tabKeys = new Set<string>()

/** Each tab has values of its own for these keys until it is closed. `clear` leaves them alone. */
export const keepInTab = (...keys: string[]) => {
  for (const key of keys) tabKeys.add(key)
}

const isOfTab = (name: string) => tabKeys.has(keyOf(name))

let isAlone = false

/** A window that stands alone neither reads nor changes what lies on the device, and forgets all when it ends. */
export const standAlone = (alone: boolean) => {
  isAlone = alone
}

function onDevice<T>(act: (store: Storage) => T, name = ''): T | undefined {
  if (isAlone) return undefined
  try {
    return act(isOfTab(name) ? sessionStorage : localStorage)
  } catch {
    return undefined
  }
}

/** Browsers tell each window of what others change. This one hears of its own changes in the same way. */
const tellOf = (name: string) => dispatchEvent(new StorageEvent('storage', { key: name }))

/** Hears of changes to a key, by this window or another one. The result ends that. */
export function onStored(key: string, fn: (isElsewhere: boolean) => void): () => void {
  const name = prefix() + key
  const hear = (event: StorageEvent) => event.key === name && fn(!!event.storageArea)
  addEventListener('storage', hear)
  return () => removeEventListener('storage', hear)
}

function drop(name: string) {
  unkept.delete(name)
  onDevice(store => store.removeItem(name), name)
}

/** Which keys are left alone. */
type Stays = (key: string) => boolean

function clearBehind(start: string, stays: Stays) {
  const kept = onDevice(store => Object.keys(store)) ?? []
  const own = [...unkept.keys(), ...kept].filter(
    name => name.startsWith(start) && !isOfTab(name) && !stays(keyOf(name)),
  )
  for (const name of own) drop(name)
  for (const name of own) tellOf(name)
}

/** Key-value store of the device. Each edition has a store of its own; what is read is a copy. */
export const storage = {
  get<T = unknown>(key: string): T | undefined {
    const name = prefix() + key
    const text = unkept.get(name) ?? onDevice(store => store.getItem(name), name)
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
    drop(name)
    if (text !== undefined) {
      unkept.set(name, text)
      onDevice(store => {
        store.setItem(name, text)
        unkept.delete(name)
      }, name)
    }
    tellOf(name)
  },

  remove(key: string) {
    const name = prefix() + key
    drop(name)
    tellOf(name)
  },

  clear(stays: Stays = () => false) {
    clearBehind(prefix(), stays)
  },

  /** In the app: what the web pages in its frames have kept beside it. */
  clearWebPages(stays: Stays) {
    if (edition() === 'app') clearBehind(insidePrefix, stays)
  },
}
