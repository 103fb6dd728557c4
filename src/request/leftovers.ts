import { keepInTab, storage } from '@/runtime/storage'
import type { Shape } from '@/utils/shapes'

/** While nobody is signed in: the id of the last user, whose data the pages still keep on the device. */
export const lastUserKey = 'last_user'

/** The user who stored a value. Web pages may at first know only the session, not yet the `id`. */
interface Owner {
  id?: number
  session?: number
  isGuest?: boolean
}

/** A hash to tell sessions apart without storing their tokens. */
const markOf = (token: string) => [...token].reduce((mark, sign) => (mark * 31 + sign.codePointAt(0)!) | 0, 7)

/** The current user. While nobody is signed in: the user whose session ended last, or a guest without an `id`. */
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
 * Records of payments. They stay on the device when another user signs in, as the first user could otherwise pay twice.
 * Each user, and each order of coins, has a separate entry.
 */
const lasting = ['open_payments', 'posted_orders', 'coin_buyer']

const isLasting = (key: string) => lasting.includes(key.split('.')[0]!)

/** Deletes a former user's data from the device, but keeps the records of payments. */
export const clearDevice = () => storage.clear(isLasting)

/** Deletes what the web pages inside the app have stored, even their session, but keeps the records of payments. */
export const clearWebPages = () => storage.clearWebPages(isLasting)

interface Leftover<T> {
  store(what: T): void
  /** Returns the value and keeps it. `undefined` if it belongs to another user or has an unexpected shape. */
  read(): T | undefined
  /** Returns the value and deletes it. */
  take(): T | undefined
  forget(): void
}

interface Options<T> {
  /**
   * If given, a value that a guest has stored passes to the user who signs in next. A value stored after a session had
   * ended may still belong to that session's user: another user gets it only if `forNext` returns true.
   */
  forNext?: (what: T) => boolean
  /** The value belongs to one browser tab, and is gone when the tab is closed. */
  inTab?: true
}

/**
 * A value that is kept on the device for later, even for the next start of the app, and only for the user who stored
 * it. Each purpose has its own key.
 */
export function leftover<T>(key: string, fits: Shape<T>, { forNext, inTab }: Options<T> = {}): Leftover<T> {
  const ownerKey = (place: string) => `${place}.of`
  if (inTab) keepInTab(key, ownerKey(key))

  /**
   * The keys to read from. New values go to the first; the last may hold a value stored before the user's id was known.
   */
  function places(): [string, ...string[]] {
    const { id } = holder()
    return lasting.includes(key) && id ? [`${key}.${id}`, key] : [key]
  }

  function isOurs(what: T, place: string) {
    const owner = storage.get<Owner>(ownerKey(place))
    // Earlier versions of the app stored no owner.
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
