import { refuse, remembered, success } from '../respond'
import { companions, regulars, sampleUser, type User, users } from '../users'
import { courseOf } from './courses'
import { pastTime, timeText } from './dates'
import { productOf } from './goods'
import { inCents, inYuan } from './money'

/**
 * The reasons why a balance changes, each with the `type` that the ledger shows for it. `returned` is money that a
 * cancelled order gives back. It looks like earned money in the ledger, but doesn't add to what the user has earned.
 */
const movements = { earned: 1, returned: 1, spent: 2, expired: 3 }

interface Movement {
  id: number
  kind: keyof typeof movements
  remark: string
  create_time: string
  /** The amount in cents, never negative: `kind` tells whether the user got or lost the money. */
  cents: number
}

/** A product that was bought. */
export interface Sold {
  cover_img: string
  title: string
  price: string
}

interface Commission extends Sold {
  buyer: User
  /** The sharer's reward, in cents. */
  cents: number
  order_no: string
  create_time: string
  arrival_time: string
  state: 'coming' | 'here' | 'void'
}

interface Withdrawal {
  id: number
  create_time: string
  /** How much the user withdraws, in whole yuan. */
  money: number
  approved: boolean
}

/**
 * Seconds until a commission arrives or a withdrawal is approved. This is long enough for testers to see the pending
 * state.
 */
const pace = 12

const sum = (rows: { cents: number }[]) => rows.reduce((all, { cents }) => all + cents, 0)

/** What a user earns when a friend buys through a shared link: a fifth of the price, in cents. */
export const commissionOn = (price: string) => Math.round(20 * Number(price))

/** Purchases by friends of the sample user, the newest first. Some friends have bought twice. */
const pastSales: [daysAgo: number, buyer: number, product: number, isVoid?: true][] = [
  [1, 0, 101],
  [3, 1, 503],
  [4, 2, 202],
  [9, 0, 501],
  [12, 3, 104, true],
  [20, 4, 102],
  [33, 5, 301],
  [47, 6, 105],
  [64, 7, 504],
  [80, 1, 202],
  [101, 8, 103],
  [122, 9, 204],
  [150, 10, 101],
  [171, 11, 502],
  [196, 12, 105],
  [230, 13, 102],
  [262, 14, 202],
  [300, 15, 101],
  [331, 16, 101],
  [360, 17, 104],
  [395, 18, 105],
  [402, 19, 202],
]

const pastWithdrawals: [daysAgo: number, money: number][] = [
  [6, 60],
  [36, 30],
  [67, 50],
  [70, 1],
  [97, 110],
  [128, 20],
  [158, 30],
  [189, 10],
  [219, 90],
  [250, 20],
  [280, 50],
  [311, 40],
  [341, 80],
  [371, 20],
  [398, 50],
]

const otherPast: [daysAgo: number, kind: Movement['kind'], remark: string, yuan: number][] = [
  [1, 'earned', '邀请好友注册', 1],
  [2, 'earned', '邀请好友注册', 1],
  [2, 'spent', '下单抵扣', 20],
  [30, 'expired', '未使用红包到期', 2],
  [75, 'spent', '下单抵扣', 15],
  [210, 'expired', '未使用红包到期', 0.5],
]

const commissionsOf = (user: User) =>
  remembered(user, 'commissions', (): Commission[] =>
    (user === sampleUser ? pastSales : []).map(([daysAgo, buyer, product, isVoid], i) => {
      const { cover_img, title, price } = (courseOf(product) ?? productOf(product))!
      return {
        ...{ cover_img, title, price },
        buyer: [...regulars.slice(-10), ...companions][buyer]!,
        cents: commissionOn(price),
        order_no: `2027${60_100 - i}`,
        create_time: pastTime(daysAgo),
        arrival_time: pastTime(daysAgo - 0.5),
        state: isVoid ? 'void' : 'here',
      }
    }),
  )

const withdrawalsOf = (user: User) =>
  remembered(user, 'withdrawals', (): Withdrawal[] =>
    (user === sampleUser ? pastWithdrawals : []).map(([daysAgo, money], i, { length }) => ({
      id: length - i,
      create_time: pastTime(daysAgo),
      money,
      approved: true,
    })),
  )

const remarks = { sale: '好友购买奖励', withdrawal: '提现到微信零钱' }

/** All changes of a user's balance, the newest first. They add up to the balance. */
const ledgerOf = (user: User) =>
  remembered(user, 'balance', (): Movement[] => {
    const known: Omit<Movement, 'id'>[] = [
      ...commissionsOf(user)
        .filter(({ state }) => state === 'here')
        .map(({ title, cents, arrival_time }) => ({
          kind: 'earned' as const,
          remark: `${remarks.sale}：${title}`,
          create_time: arrival_time,
          cents,
        })),
      ...withdrawalsOf(user).map(({ money, create_time }) => ({
        kind: 'spent' as const,
        remark: remarks.withdrawal,
        create_time,
        cents: inCents(money),
      })),
      ...(user === sampleUser ? otherPast : []).map(([daysAgo, kind, remark, yuan]) => ({
        kind,
        remark,
        create_time: pastTime(daysAgo),
        cents: inCents(yuan),
      })),
    ]
    const signed = known.map(({ kind, cents }) => ({ cents: movements[kind] === 1 ? cents : -cents }))
    const first = inCents(user.balance) - sum(signed)
    if (first)
      known.push({ kind: 'earned', remark: '往期分享奖励', create_time: pastTime(420), cents: first })
    return known
      .sort((one, other) => other.create_time.localeCompare(one.create_time))
      .map((movement, i, { length }) => ({ id: length - i, ...movement }))
  })

/**
 * Gives a user money, or takes it when `yuan` is negative. Every change of a balance must go through here, so that the
 * changes in the ledger always add up to the balance.
 */
export function changeBalance(
  user: User,
  yuan: number,
  remark: string,
  kind: Movement['kind'] = yuan > 0 ? 'earned' : 'spent',
) {
  const cents = inCents(yuan)
  if (!cents) return
  const ledger = ledgerOf(user)
  ledger.unshift({ id: ledger.length + 1, kind, remark, create_time: timeText(), cents: Math.abs(cents) })
  user.balance = (inCents(user.balance) + cents) / 100
}

/**
 * The changes of a user's balance, for the app's list. `type`: one of the numbers in `movements`, or 0 for all changes.
 */
export const ledgerRows = (user: User, type: number) =>
  ledgerOf(user)
    .filter(({ kind }) => !type || movements[kind] === type)
    .map(({ kind, cents, ...row }) => ({ ...row, type: movements[kind], amount: inYuan(cents) }))

const earnedBy = (user: User) => sum(ledgerOf(user).filter(({ kind }) => kind === 'earned'))

/** The user's balance and earnings. Pages take the amounts from here, so that they agree. */
export const earningsOf = (user: User) => ({
  amount: inYuan(inCents(user.balance)),
  amounting: inYuan(sum(commissionsOf(user).filter(({ state }) => state === 'coming'))),
  total_amount: inYuan(earnedBy(user)),
  cash_rule: [
    '好友通过你分享的链接购买后，你会得到商品价格20%的红包。',
    '红包先计入“待到账”，订单确认后进入余额；订单取消或退款的，红包作废。',
    '余额可以在购买课程和资料时抵扣，也可以提现到微信零钱。',
    '提现金额为1元的整数倍，审核通过后到账。',
  ]
    .map((rule, i) => `<p>${i + 1}. ${rule}</p>`)
    .join(''),
})

/**
 * Notes a reward for the user whose link led to a paid order. `confirmReward` pays it, once the order can't be returned
 * any more.
 */
export function rewardSharer(sharer_id: unknown, buyer: User, order_no: string, sold: Sold) {
  const sharer = users.find(({ id }) => id === Number(sharer_id))
  const cents = commissionOn(sold.price)
  if (!sharer || sharer === buyer || !cents) return
  const { cover_img, title, price } = sold
  commissionsOf(sharer).unshift({
    ...{ cover_img, title, price, buyer, cents, order_no },
    create_time: timeText(),
    arrival_time: '确认收货后',
    state: 'coming',
  })
}

const rewardFor = (order_no: string) =>
  users
    .flatMap(sharer => commissionsOf(sharer).map(commission => ({ sharer, commission })))
    .find(({ commission }) => commission.order_no === order_no)

/** Pays the user whose link led to an order. To be called once the buyer can't return the order any more. */
export function confirmReward(order_no: string) {
  const found = rewardFor(order_no)
  if (!found) return
  const { sharer, commission } = found
  commission.arrival_time = timeText(Date.now() + 1000 * pace)
  setTimeout(() => {
    if (!commissionsOf(sharer).includes(commission)) return
    changeBalance(sharer, commission.cents / 100, `${remarks.sale}：${commission.title}`)
    commission.state = 'here'
  }, 1000 * pace).unref()
}

/** Cancels the reward for an order that was cancelled or refunded. */
export function cancelReward(order_no: string) {
  const found = rewardFor(order_no)
  if (found) found.commission.state = 'void'
}

const statuses = { coming: 0, here: 1, void: -1 }

export const commissionRows = (user: User) =>
  commissionsOf(user).map(({ buyer, price, cents, create_time, arrival_time, state, ...row }) => ({
    ...row,
    arrival_time: state === 'void' ? '已退款，红包作废' : arrival_time,
    nickname: buyer.nickname,
    product_price: price,
    amount_money: inYuan(cents),
    status: statuses[state],
  }))

/**
 * Everybody who has bought through the user's links, with the time of their first purchase. The newest buyer comes
 * first.
 */
export function buyersOf(user: User) {
  const buyers = new Map<User, string>()
  for (const { buyer, create_time } of [...commissionsOf(user)].reverse())
    if (!buyers.has(buyer)) buyers.set(buyer, create_time)
  return [...buyers].reverse().map(([buyer, create_time]) => ({ buyer, create_time }))
}

/** A user's total earnings in cents. Sample users who appear only in lists get a made-up sum to fill the ranking. */
const shownEarnings = (user: User) =>
  earnedBy(user) + (companions.includes(user) ? 10 * ((user.id * 7919) % 9000) : 0)

/** Everybody who has earned anything, those with the most money first. */
export const earners = () =>
  users
    .map(user => ({ user, cents: shownEarnings(user) }))
    .filter(({ cents }) => cents)
    .sort((one, other) => other.cents - one.cents)
    .map(({ user, cents }) => ({ user, money: inYuan(cents) }))

/** Withdraws whole yuan. The balance drops at once, and the approval follows some seconds later. */
export function withdraw(user: User, { money }: Record<string, any>) {
  const yuan = Number(money)
  if (!Number.isInteger(yuan) || yuan < 1) return refuse('提现金额须为1元的整数倍')
  if (yuan > user.balance) return refuse('提现金额不能超过可提现金额')
  const withdrawals = withdrawalsOf(user)
  const withdrawal = { id: withdrawals.length + 1, create_time: timeText(), money: yuan, approved: false }
  // The balance must change before the withdrawal is saved: when the ledger is first read, it is built from the saved
  // withdrawals, and would otherwise hold this withdrawal twice.
  changeBalance(user, -yuan, remarks.withdrawal)
  withdrawals.unshift(withdrawal)
  setTimeout(() => {
    withdrawal.approved = true
  }, 1000 * pace).unref()
  return success()
}

/** A user's withdrawals by month, the newest first. */
export function withdrawalMonths(user: User) {
  const months = new Map<string, Withdrawal[]>()
  for (const withdrawal of withdrawalsOf(user)) {
    const month = withdrawal.create_time.slice(0, 7)
    months.set(month, [...(months.get(month) ?? []), withdrawal])
  }
  return [...months].map(([month, withdrawals]) => ({
    id: Number(month.replace('-', '')),
    ym: month.replace(/-0?(\d+)/, '年$1月'),
    money: withdrawals.reduce((all, { money }) => all + money, 0).toFixed(2),
    items: withdrawals.map(({ id, create_time, money, approved }) => ({
      id,
      remark: remarks.withdrawal,
      create_time,
      money: money.toFixed(2),
      status: approved ? 2 : 1,
    })),
  }))
}
