import { keepInTab, storage } from '@/runtime/storage'
import type { Shape } from '@/utils/shapes'

/**
 * After a user's session has expired, their id is stored under this key. Their data is still on the device, and is
 * deleted if somebody else signs in.
 */
export const lastUserKey = 'last_user'

/**
 * Tells which user has stored a value. Web pages may know the user's session before they know the `id`, so one of the
 * two is enough.
 */
interface Owner {
  id?: number
  session?: number
  isGuest?: boolean
}

/** A hash to tell sessions apart without storing their tokens. */
const markOf = (token: string) => [...token].reduce((mark, sign) => (mark * 31 + sign.codePointAt(0)!) | 0, 7)

/**
 * Who reads or stores a value now: the signed-in user, or else a guest. A guest has the last user's `id`, if it is
 * still stored, as they may be the same person.
 */
function holder(): Owner {
  const user = storage.get<{ id?: number; token?: string }>('user')
  if (!user?.token) return { id: Number(storage.get(lastUserKey)) || undefined, isGuest: true }
  return { id: Number(user.id) || undefined, session: markOf(String(user.token)) }
}

function isSame(one: Owner, other: Owner) {
  if (one.id && other.id) return one.id === other.id
  if (one.session || other.session) return one.session === other.session
  return !one.id && !other.id
}

/**
 * The storage keys of records about payments. These records stay on the device when another user signs in: without
 * them, the first user could later pay for the same thing twice. In the storage, the id of the user or of the purchase
 * follows the key, as in `open_payments.7`.
 */
const lasting = ['open_payments', 'posted_orders', 'coin_buyer']

const isLasting = (key: string) => lasting.includes(key.split('.')[0]!)

/** Deletes what this edition has stored, even the user's session, but not the records of payments. */
export const clearDevice = () => storage.clear(isLasting)

/** Deletes what web pages inside the app have stored, even the user's session, but not the records of payments. */
export const clearWebPages = () => storage.clearWebPages(isLasting)

interface Leftover<T> {
  store(what: T): void
  /** Returns the stored value, or `undefined` if it belongs to another user or has an unexpected type. */
  read(): T | undefined
  /** Returns the value and deletes it. */
  take(): T | undefined
  forget(): void
}

interface Options<T> {
  /**
   * With this option, a value stored while nobody is signed in passes to the user who signs in next. But if a different
   * user had been signed in before, the value may be private to them: then it is passed on only with `inTab`, and if
   * `forNext` returns true.
   */
  forNext?: (what: T) => boolean
  /** The value belongs to one browser tab, and is gone when the tab is closed. */
  inTab?: true
}

/**
 * Gives access to a value that stays on the device, even after the app has ended, and that only the user who stored it
 * can read. `key` is the value's name in the storage, and `fits` checks its type when it is read.
 */
export function leftover<T>(key: string, fits: Shape<T>, { forNext, inTab }: Options<T> = {}): Leftover<T> {
  const ownerKey = (place: string) => `${place}.of`
  if (inTab) keepInTab(key, ownerKey(key))

  /**
   * The storage keys under which the value may be found. A new value is stored under the first one. For records of
   * payments, the key contains the user's id. But if a record was stored before the app knew this id, its key has none.
   */
  function places(): [string, ...string[]] {
    const { id } = holder()
    return lasting.includes(key) && id ? [`${key}.${id}`, key] : [key]
  }

  function isOurs(what: T, place: string) {
    const owner = storage.get<Owner>(ownerKey(place))
    // Values that were stored by an earlier version of the app have no owner. They count as the current user's.
    if (!owner || isSame(owner, holder())) return true
    return !!forNext && !!owner.isGuest && (!owner.id || forNext(what))
  }

  const left: Leftover<T> = {
    store(what) {
      const [place] = places()
      storage.set(place, what)
      storage.set(ownerKey(place), holder())
    },
    read() {
      for (const place of places()) {
        const what = storage.get(place)
        if (fits(what) && isOurs(what, place)) return what
      }
      return undefined
    },
    take() {
      const what = left.read()
      left.forget()
      return what
    },
    forget() {
      for (const place of places()) {
        storage.remove(place)
        storage.remove(ownerKey(place))
      }
    },
  }
  return left
}
