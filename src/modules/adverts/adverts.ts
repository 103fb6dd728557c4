import { isWebAddress, openAddress } from '@/platform/webView'
import { $quiet, apis } from '@/request/api'
import { openRoute } from '@/runtime/stack'
import { storage } from '@/runtime/storage'

const seenPicture = 'index_nav'

/**
 * Whether to show the home page's pop-up advert now. With type 0 it appears each time, else only if its picture is new.
 */
export function advertDue(image: string | null | undefined, type: unknown): boolean {
  if (!image) return false
  if (type === 0) {
    storage.remove(seenPicture)
    return true
  }
  const isNew = storage.get(seenPicture) !== image
  storage.set(seenPicture, image)
  return isNew
}

/** Tells the server that the advert in a slot was tapped. `type` is the slot's number. */
export const reportAdvert = (type: number) => $quiet(apis.advert_advert_view, { type }, { type: 'post' })

/**
 * Places of adverts in the app, each with the number under which the server counts the taps there. Some other adverts
 * stand in a numbered slot: `reportAdvert` reports the taps on them.
 */
const places = {
  topBanner: 1,
  practice: 2,
  practiceResult: 3,
  middleBanner: 4,
  firstInMaterials: 5,
  laterInMaterials: 6,
}

/**
 * Tells the server that the user has tapped the advert at one of the `places`. For adverts that have a slot number
 * instead, use `reportAdvert`.
 */
export const countTap = (place: keyof typeof places) =>
  $quiet(apis.postAdv, { type: places[place] }, { keepalive: true })

interface Opening {
  /** The number of the slot in which the advert stands. If it is given, the server counts the tap on the advert. */
  slot?: number
  /** Whether browsers open a website in a new window, so that the current page stays open. */
  ownWindow?: boolean
  /** For adverts that link to the web edition of this app: opens the same page in the app itself, not as a website. */
  own?: boolean
}

/** Opens an advert's address unchanged. The user's session token isn't added, as the advertiser mustn't get it. */
export function openAdvert(url: string | null | undefined, { slot, ownWindow, own }: Opening = {}) {
  if (!url) return
  if (slot !== undefined) reportAdvert(slot)
  const route = own && url.split('#')[1]
  if (route) openRoute(route.replace(/^\/*/, '/'))
  else if (!isWebAddress(url)) openRoute(url)
  else openAddress(url, { ownWindow })
}
