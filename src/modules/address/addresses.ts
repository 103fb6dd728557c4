import { $http, apis, recordOf } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { confirm } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { back, pages, push, topPage } from '@/runtime/stack'
import { isNumeric, recordWith } from '@/utils/shapes'

export interface AddressRecord {
  id: number
  name: string
  mobile: string
  province: string
  city: string
  district: string
  /** Street and house. */
  address: string
  /** 1 if this is the user's default address. */
  type: number
}

/** The page that shows the user's address book. */
const bookRoute = '/pages/setting/address'

interface Handoff {
  from: string
  addressInfo: AddressRecord | null
}

const purchaseRoute = 'pages/tabbar/member/openVip'

/**
 * Both keep the address that the user has picked in the address book, until a page takes it: `forPurchase` for the page
 * that sells memberships, `forCheckout` for all other pages.
 */
const forPurchase = leftover('2022gqj', recordWith<Handoff>())
const forCheckout = leftover('app_select_address', recordWith<AddressRecord>({ id: isNumeric }))

const forPurchaseOf = (addressInfo: Handoff['addressInfo']) =>
  forPurchase.store({ from: '开通会员', addressInfo })

export function askForGiftAddress() {
  forPurchaseOf(null)
  openAddressBook()
}

export const takeGiftAddress = () => forPurchase.take()?.addressInfo

export const forgetGiftAddress = forPurchase.forget

export const openAddressBook = () => push(bookRoute)

/**
 * For a checkout: returns the address that the user has picked in the address book, and forgets it. The user may have
 * picked it even before the checkout opened, because the settings lead to the address book, too.
 */
export const takePickedAddress = forCheckout.take

/**
 * The page that asked for an address for a purpose of its own, like a gift. When this page is shown again, it gets the
 * picked address, which is then forgotten. Otherwise the next checkout would use it, too.
 */
let asker: Page | undefined

/**
 * Lets the user pick an address for the page on screen, which then gets it from `takeOwnAddress`. An address picked
 * earlier is forgotten, or the page would get that one if the user picks none.
 */
export function askForAddress() {
  forCheckout.forget()
  asker = topPage()
  openAddressBook()
}

/**
 * For a page that is shown again: returns the address picked since this page called `askForAddress`, if there is one.
 */
export function takeOwnAddress(): AddressRecord | undefined {
  if (asker !== topPage()) return undefined
  asker = undefined
  return takePickedAddress()
}

export const addressBook = async (request = $http) =>
  recordOf(await request<{ lists?: AddressRecord[] }>(apis.centerAddress), 'address')?.lists

let changes = 0

/** Call this when an address was added, changed or deleted, so that open pages with an address load it again. */
export const addressesChanged = () => {
  changes++
}

/**
 * How often addresses have changed. A page that remembers this number can tell later whether it must load them again.
 */
export const addressChanges = () => changes

/**
 * Returns the newest version of the given address, or the default address if the given one was deleted or is missing.
 * If the server doesn't answer, the given address is returned unchanged.
 */
export async function currentAddress(address?: AddressRecord, request = $http) {
  const addresses = await addressBook(request)
  if (!addresses) return address
  return addresses.find(({ id }) => id === address?.id) ?? addresses.find(({ type }) => type === 1)
}

/** Hands an address to the page that opened the address book, and goes back there. */
export async function pickAddress(address: AddressRecord) {
  if (pages().at(-2)?.route !== purchaseRoute) forCheckout.store(address)
  else if ((await confirm({ title: '是否确定该选择？' })) === 'ok') forPurchaseOf(address)
  else return
  back()
}
