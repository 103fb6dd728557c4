import { edition, insideApp } from '@/config/edition'

/**
 * All keys that the web edition stores inside the phone app begin with this. In a browser, its keys begin differently,
 * so it doesn't see these values there.
 */
const insidePrefix = 'inside:'
const prefix = () => (insideApp() ? insidePrefix : `${edition()}:`)
const keyOf = (name: string) => name.slice(name.indexOf(':') + 1)

/** Values that the device couldn't store because its storage is full or blocked. They last until the app ends. */
const unkept = new Map<string, string>()

const tabKeys = new Set<string>()

/** Gives each browser tab its own values for these keys, until the tab is closed. `clear` doesn't remove them. */
export const keepInTab = (...keys: string[]) => {
  for (const key of keys) tabKeys.add(key)
}

const isOfTab = (name: string) => tabKeys.has(keyOf(name))

let isAlone = false

/**
 * true: this window neither reads nor changes anything in the device's storage, and its own values are lost when it
 * closes. This is for a window in a frame that may belong to another site, which could trick signed-in users into taps.
 */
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

/** Browsers report a change in the storage only to the other windows. So this sends the same event to this window. */
const tellOf = (name: string) => dispatchEvent(new StorageEvent('storage', { key: name }))

/**
 * Calls `fn` when the value of a key changes. `isElsewhere` is true if another window changed it. Returns a function
 * that stops it.
 */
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

/** Returns true for keys that must not be cleared. */
type Stays = (key: string) => boolean

function clearBehind(start: string, stays: Stays) {
  const kept = onDevice(store => Object.keys(store)) ?? []
  const own = [...unkept.keys(), ...kept].filter(
    name => name.startsWith(start) && !isOfTab(name) && !stays(keyOf(name)),
  )
  for (const name of own) drop(name)
  for (const name of own) tellOf(name)
}

/**
 * Stores values on the device, by key. The phone app and the web edition don't see each other's values. `get` returns a
 * copy, which can be changed freely.
 */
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
    // Removes the old value first. Otherwise it would come back after a restart if the new one can't be stored.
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

  /**
   * In the phone app: removes what the web pages in its frames have stored, except the keys for which `stays` returns
   * true.
   */
  clearWebPages(stays: Stays) {
    if (edition() === 'app') clearBehind(insidePrefix, stays)
  },
}
