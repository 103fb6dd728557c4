import { $http, apis, recordOf } from '@/request/api'
import { confirm } from '@/runtime/feedback'
import { back, push } from '@/runtime/stack'
import { storage } from '@/runtime/storage'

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

/** Where a picked address is left: for the membership purchase while that asks for one, else for the next checkout. */
const purchaseKey = '2022gqj'
const checkoutKey = 'app_select_address'

interface Handoff {
  from: string
  addressInfo: AddressRecord | null
}

export function askForGiftAddress() {
  storage.set(purchaseKey, { from: '开通会员', addressInfo: null } satisfies Handoff)
  openAddressBook()
}

export const pickedGiftAddress = () => storage.get<Handoff>(purchaseKey)?.addressInfo

export const forgetGiftAddress = () => storage.remove(purchaseKey)

export const openAddressBook = () => push(bookRoute)

/** For whoever takes the pick by `takePickedAddress`: what was picked or asked for before doesn't count. */
export function askForAddress() {
  storage.remove(purchaseKey)
  storage.remove(checkoutKey)
  openAddressBook()
}

/** What the address book left for a checkout; gone afterwards. */
export function takePickedAddress(): AddressRecord | undefined {
  const picked = storage.get<AddressRecord>(checkoutKey)
  storage.remove(checkoutKey)
  return picked
}

export const addressBook = async () =>
  recordOf(await $http<{ lists?: AddressRecord[] }>(apis.centerAddress), 'address')?.lists

let changes = 0

/** An address was added, changed or deleted. */
export const addressesChanged = () => {
  changes++
}

/** The same number as before: nothing has changed. */
export const addressChanges = () => changes

/** The address as it reads now; the default one, if it is gone or there was none. Without an answer, as it was. */
export async function currentAddress(address?: AddressRecord) {
  const addresses = await addressBook()
  if (!addresses) return address
  return addresses.find(({ id }) => id === address?.id) ?? addresses.find(({ type }) => type === 1)
}

/** Hands an address to the page that opened the address book, and goes back there. */
export async function pickAddress(address: AddressRecord) {
  if (!storage.get<Handoff>(purchaseKey)) {
    storage.set(checkoutKey, address)
    back()
    return
  }
  if ((await confirm({ title: '是否确定该选择？' })) !== 'ok') return
  storage.set(purchaseKey, { ...storage.get<Handoff>(purchaseKey), addressInfo: address })
  back()
}
