import { atStart, remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { pastTime, timeText } from './dates'

/** The packs of coins that the app store sells. A coin costs a yuan. */
export const coinPacks = [6, 18, 30, 68, 128, 298, 518, 998].map(money => ({
  pack_id: `coins.${money}`,
  money,
}))

/** A user's purchases of coins, the newest first. */
export const topUpsOf = (user: User) =>
  remembered(user, 'topUps', () =>
    user === sampleUser
      ? Array.from({ length: 24 }, (_, i) => ({
          money: coinPacks[(i * 3) % 5]!.money,
          create_time: pastTime(4.3 + 11.7 * i),
        }))
      : [],
  )

/** The app store's transactions whose coins have been credited, so that none is credited twice. */
const credited = new Set<string>()
atStart(() => credited.clear())

/**
 * Credits the coins that a receipt of the app store stands for, but only once. False if the receipt isn't from the
 * store.
 */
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
