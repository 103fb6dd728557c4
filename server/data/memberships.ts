import { remembered } from '../respond'
import type { User } from '../users'
import { dayText, today } from './dates'
import { inCents } from './money'
import { type Basket, plainBasket } from './orders'

/** The last day of a user's membership, and whether the free trial was used. The level is in `user.level`. */
export const membership = (user: User) =>
  remembered(user, 'membership', () => ({
    until: user.level ? dayText(new Date(), user.level === 4 ? 7 : 30) : '',
    trial: (user.level === 4 ? 'used' : 'open') as 'open' | 'used',
  }))

/**
 * Adds days to a membership: after its last day if it still runs, else from today. A bought membership also starts
 * today if the user has only a free trial, which it replaces. `endMembership` only ends a membership that has run out.
 */
export function extendMembership(user: User, level: number, days: number) {
  endMembership(user)
  const member = membership(user)
  const runs = isPaying(user) || (user.level > 0 && user.level === level)
  const from = runs ? new Date(`${member.until}T00:00:00`) : new Date()
  member.until = dayText(from, days)
  user.level = level
}

/** Ends a user's membership if its last day is over. */
export function endMembership(user: User) {
  if (user.level && membership(user).until < today()) user.level = 0
}

export function membershipText(user: User) {
  const { until } = membership(user)
  if (user.level) return `有效期至${until}`
  return until ? `会员已于${until}到期` : '开通会员，畅享VIP视频和题库'
}

/** Whether the user has a membership other than the free trial, which is level 4. */
export const isPaying = (user: User) => user.level > 0 && user.level < 4

const plan = (
  id: number,
  name: string,
  label: string,
  [line_price, price]: [string, string],
  day_num: number,
  { gift = 0, preselected = 0 } = {},
) => ({
  id,
  name,
  label,
  line_price,
  price,
  day_num,
  day_price: (Number(price) / day_num).toFixed(2),
  give_status: gift,
  act_status: preselected,
})

/**
 * The plans for a membership, the most expensive first. Buyers of the first plan get the highest level, which is 3. The
 * next plans give the levels 2 and 1.
 */
export const plans = [
  plan(1, '年卡', '最划算', ['298.00', '168.00'], 365),
  plan(2, '半年卡', '送精美书籍', ['168.00', '88.00'], 180, { gift: 1 }),
  plan(3, '月卡', '先试试看', ['58.00', '16.80'], 30, { preselected: 1 }),
]

export function planBasket(user: User, id: unknown): Basket | undefined {
  const place = plans.findIndex(plan => plan.id === Number(id))
  const chosen = plans[place]
  if (!chosen) return undefined
  const deliver = () => extendMembership(user, 3 - place, chosen.day_num)
  return { ...plainBasket(inCents(chosen.price), deliver), least: 1 }
}
