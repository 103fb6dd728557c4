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
  /** 1: the user's default address */
  type: number
}

/** The page that shows the user's address book. */
const bookRoute = '/pages/setting/address'

interface Handoff {
  from: string
  addressInfo: AddressRecord | null
}

const purchaseRoute = 'pages/tabbar/member/openVip'

/** Keep a picked address: the first if the membership purchase opened the address book, else the second. */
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

/** Takes the address that was picked for a checkout, whatever page the address book was opened from. */
export const takePickedAddress = forCheckout.take

/** The page that has asked for an address of its own, which no checkout may take. */
let asker: Page | undefined

/** Lets the user pick an address for the page on screen, which gets it by `takeOwnAddress`. Drops earlier picks. */
export function askForAddress() {
  forCheckout.forget()
  asker = topPage()
  openAddressBook()
}

/** For a page that is shown again: the address that was picked since the page called `askForAddress`. */
export function takeOwnAddress(): AddressRecord | undefined {
  if (asker !== topPage()) return undefined
  asker = undefined
  return takePickedAddress()
}

export const addressBook = async (request = $http) =>
  recordOf(await request<{ lists?: AddressRecord[] }>(apis.centerAddress), 'address')?.lists

let changes = 0

/** To be called when an address was added, changed or deleted. */
export const addressesChanged = () => {
  changes++
}

/** The number of changes so far. A page that compares it with an earlier one knows whether addresses have changed. */
export const addressChanges = () => changes

/**
 * The newest version of the given address. If that address was deleted, or none is given, the default address. If the
 * server doesn't answer, the given address is returned unchanged.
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
