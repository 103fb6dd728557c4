import { keepInTab, storage } from '@/runtime/storage'
import type { Shape } from '@/utils/shapes'

/** While nobody is signed in: the id of the last user, whose data the pages still keep on the device. */
export const lastUserKey = 'last_user'

/** Web pages may know their user by the session alone at first. */
interface Owner {
  id?: number
  session?: number
  isGuest?: boolean
}

/** Tells sessions apart without giving them away. */
const markOf = (token: string) => [...token].reduce((mark, sign) => (mark * 31 + sign.codePointAt(0)!) | 0, 7)

/** Whoever holds the device: the user, the one whose session has ended, or a guest. */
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
 * What is known of a user's payments waits for them, whoever signs in meanwhile: each user, and each order of coins, has a
 * place of its own for it.
 */
const lasting = ['open_payments', 'posted_orders', 'coin_buyer']

const isLasting = (key: string) => lasting.includes(key.split('.')[0]!)

/** For a user who has gone. */
export const clearDevice = () => storage.clear(isLasting)

/** The same for the app's web pages, which keep the session, too. */
export const clearWebPages = () => storage.clearWebPages(isLasting)

interface Leftover<T> {
  store(what: T): void
  /** For as long as it is needed. Nothing where it is somebody else's, or not of the expected shape. */
  read(): T | undefined
  /** Reads it once and for all. */
  take(): T | undefined
  forget(): void
}

interface Options<T> {
  /**
   * What a guest leaves is for whoever signs in next. After an ended session its user may still be the one who leaves it:
   * then this says whether it is for others, too.
   */
  forNext?: (what: T) => boolean
  /** Not for other tabs, nor for the next start. */
  inTab?: true
}

/**
 * What is left on the device for later, even for the next start of the app, and for its own user alone. Each purpose has
 * a key of its own.
 */
export function leftover<T>(key: string, fits: Shape<T>, { forNext, inTab }: Options<T> = {}): Leftover<T> {
  const ownerKey = (place: string) => `${place}.of`
  if (inTab) keepInTab(key, ownerKey(key))

  /** Where it is stored first; what a user has left before their id was known lies at the last one. */
  function places(): [string, ...string[]] {
    const { id } = holder()
    return lasting.includes(key) && id ? [`${key}.${id}`, key] : [key]
  }

  function isOurs(what: T, place: string) {
    const owner = storage.get<Owner>(ownerKey(place))
    // Former versions named none.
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
