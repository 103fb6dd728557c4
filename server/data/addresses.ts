/*
 * Keeps a list of delivery addresses for each user, which the other functions get from
 * `addressesOf` and change in place. Together they keep one rule: a list that isn't empty has
 * exactly one address with `type` 1.
 */
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'

interface Address {
  id: number
  name: string
  mobile: string
  province: string
  city: string
  district: string
  address: string
  /** 1 if this is the user's default address, otherwise 0. */
  type: number
}

/**
 * Shared by all users. The sample addresses take 1 and 2, so the first address added gets 3.
 */
let lastId = 2

export const addressesOf = (user: User) =>
  remembered<Address[]>(user, 'addresses', () =>
    user !== sampleUser
      ? []
      : [
          {
            id: 1,
            name: '林小雨',
            mobile: '13800138000',
            province: '江苏省',
            city: '南京市',
            district: '鼓楼区',
            address: '中山北路 321 号 2 幢 602 室',
            type: 1,
          },
          {
            id: 2,
            name: '林建国',
            mobile: '13912345678',
            province: '浙江省',
            city: '杭州市',
            district: '西湖区',
            address: '文三路 88 号市第三医院住院部 5 楼护士站',
            type: 0,
          },
        ],
  )

const keys = ['name', 'mobile', 'province', 'city', 'district', 'address'] as const

/**
 * Adds an address or, if `fields` contains an `id`, changes the address with this id. Returns false if no address has
 * this id, or if a field is missing. Only the district may be missing.
 */
export function saveAddress(user: User, fields: Record<string, any>): boolean {
  const addresses = addressesOf(user)
  // A missing field becomes an empty text here, so that the next check catches it instead of
  // storing "undefined".
  const values = Object.fromEntries(keys.map(key => [key, String(fields[key] ?? '')])) as Omit<
    Address,
    'id' | 'type'
  >
  if (keys.some(key => !values[key] && key !== 'district')) return false
  // Without an `id`, `Number(undefined)` is NaN, which equals no id, so the address is added as a
  // new one.
  const known = addresses.find(({ id }) => id === Number(fields.id))
  // `values` has no `type`, so an edited address stays the default if it was.
  if (known) Object.assign(known, values)
  else if (fields.id) return false
  else addresses.push({ id: ++lastId, ...values, type: addresses.length ? 0 : 1 })
  return true
}

export function removeAddress(user: User, id: unknown): boolean {
  const addresses = addressesOf(user)
  const place = addresses.findIndex(address => address.id === Number(id))
  if (place < 0) return false
  const [removed] = addresses.splice(place, 1)
  // If the default address goes, the first one left takes its place.
  if (removed!.type === 1 && addresses[0]) addresses[0].type = 1
  return true
}

export function makeDefault(user: User, id: unknown): boolean {
  const addresses = addressesOf(user)
  // Checked before the loop, because an unknown id would set each `type` to 0 and leave no
  // default.
  if (!addresses.some(address => address.id === Number(id))) return false
  for (const address of addresses) address.type = address.id === Number(id) ? 1 : 0
  return true
}
