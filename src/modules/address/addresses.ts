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
  /** 1: the default one */
  type: number
}

/** The address book of the server, to pick from. */
const bookRoute = '/pages/setting/address'

interface Handoff {
  from: string
  addressInfo: AddressRecord | null
}

const purchaseRoute = 'pages/tabbar/member/openVip'

/** Where a picked address is left: for the membership purchase below the address book, else for the next checkout. */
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

/** What the address book left for a checkout, whatever page it was opened from. */
export const takePickedAddress = forCheckout.take

/** The page for which an address is picked, and for no checkout. */
let asker: Page | undefined

/** The page on screen gets the pick by `takeOwnAddress`: what was picked before doesn't count. */
export function askForAddress() {
  forCheckout.forget()
  asker = topPage()
  openAddressBook()
}

/** For a page that comes on screen: what was picked since it has asked. */
export function takeOwnAddress(): AddressRecord | undefined {
  if (asker !== topPage()) return undefined
  asker = undefined
  return takePickedAddress()
}

export const addressBook = async (request = $http) =>
  recordOf(await request<{ lists?: AddressRecord[] }>(apis.centerAddress), 'address')?.lists

let changes = 0

/** An address was added, changed or deleted. */
export const addressesChanged = () => {
  changes++
}

/** The same number as before: nothing has changed. */
export const addressChanges = () => changes

/** The address as it reads now; the default one, if it is gone or there was none. Without an answer, as it was. */
export async function currentAddress(address?: AddressRecord, request = $http) {
  const addresses = await addressBook(request)
  if (!addresses) return address
  return addresses.find(({ id }) => id === address?.id) ?? addresses.find(({ type }) => type === 1)
}

/** Hands an address to the page below the address book, and goes back there. */
export async function pickAddress(address: AddressRecord) {
  if (pages().at(-2)?.route !== purchaseRoute) forCheckout.store(address)
  else if ((await confirm({ title: '是否确定该选择？' })) === 'ok') forPurchaseOf(address)
  else return
  back()
}
