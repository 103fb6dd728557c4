import { remembered } from '../respond'
import type { User } from '../users'
import { dayText } from './dates'
import { inCents } from './money'
import { type Basket, plainBasket } from './orders'

/** Bought or tried: the level stands in the user's own record. */
export const membership = (user: User) =>
  remembered(user, 'membership', () => ({
    until: user.level ? dayText(new Date(), 30) : '',
    trial: (user.level ? 'used' : 'open') as 'open' | 'used',
  }))

/** Adds days to a membership: to its end while it runs, else from today. */
export function extendMembership(user: User, level: number, days: number) {
  const member = membership(user)
  const today = dayText(new Date())
  const [year, month, day] = (isPaying(user) && member.until > today ? member.until : today)
    .split('-')
    .map(Number) as [number, number, number]
  member.until = dayText(new Date(year, month - 1, day), days)
  user.level = level
}

/** The trial is no running membership. */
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

/** The dearest first: a plan's place decides its level. */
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
