import { isWebAddress, openAddress } from '@/platform/webView'
import { $quiet, apis } from '@/request/api'
import { openRoute } from '@/runtime/stack'
import { storage } from '@/runtime/storage'

const seenPicture = 'index_nav'

/** Whether the pop-up advert shows now: with type 0 each time, else once for each picture. */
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

/** Reports a tapped advert, by its slot. */
export const reportAdvert = (type: number) => $quiet(apis.advert_advert_view, { type }, { type: 'post' })

/** The server's numbers for the places of adverts that don't belong to a slot. */
const places = {
  topBanner: 1,
  practice: 2,
  practiceResult: 3,
  middleBanner: 4,
  firstInMaterials: 5,
  laterInMaterials: 6,
}

/** Counts a tap on an advert in one of these places. Taps on adverts in slots are reported by `reportAdvert`. */
export const countTap = (place: keyof typeof places) =>
  $quiet(apis.postAdv, { type: places[place] }, { keepalive: true })

interface Opening {
  /** The advert's slot. If it is given, the tap is reported. */
  slot?: number
  /** In browsers, an outside page opens in a new window. */
  ownWindow?: boolean
  /** The link leads to a page of the web edition, but the app opens its own version of that page. */
  own?: boolean
}

/** Opens an advert's address as it is, without the session, so that the advertiser learns nothing about the user. */
export function openAdvert(url: string | null | undefined, { slot, ownWindow, own }: Opening = {}) {
  if (!url) return
  if (slot !== undefined) reportAdvert(slot)
  const route = own && url.split('#')[1]
  if (route) openRoute(route.replace(/^\/*/, '/'))
  else if (!isWebAddress(url)) openRoute(url)
  else openAddress(url, { ownWindow })
}
