import { atStart, remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { pastTime, timeText } from './dates'

/** Products of the store, by what they hold in coins; a coin costs a yuan. */
export const coinPacks = [6, 18, 30, 68, 128, 298, 518, 998].map(money => ({
  pack_id: `coins.${money}`,
  money,
}))

/** The newest first. */
export const topUpsOf = (user: User) =>
  remembered(user, 'topUps', () =>
    user === sampleUser
      ? Array.from({ length: 24 }, (_, i) => ({
          money: coinPacks[(i * 3) % 5]!.money,
          create_time: pastTime(4.3 + 11.7 * i),
        }))
      : [],
  )

/** Receipts of the store that have brought their coins. */
const credited = new Set<string>()
atStart(() => credited.clear())

/** Credits what a receipt of the store was paid for, once; false: the store has given no such receipt. */
export function creditCoins(user: User, receipt: unknown): boolean {
  const [store, product, transaction] = String(receipt).split('/')
  const pack = coinPacks.find(({ pack_id }) => pack_id === product)
  if (store !== 'appleiap' || !pack || !transaction) return false
  if (credited.has(transaction)) return true
  credited.add(transaction)
  user.coins += pack.money
  topUpsOf(user).unshift({ money: pack.money, create_time: timeText() })
  return true
}
