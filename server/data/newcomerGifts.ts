import { picture } from '../pictures'
import { refuse, remembered, success } from '../respond'
import { companions, regulars, type User } from '../users'
import { signedUpAt } from './accounts'
import { courseOf } from './courses'
import { courseGift, type Gift, give, goodsGift, specsOf } from './gifts'
import { chooseWelfare, chosenWelfare } from './welfare'

interface NewcomerGift {
  id: number
  remark: string
  fresh_num: number
  gift: Gift
  /**
   * The courses or books between which the user can choose. Not needed for goods that have specs in the shop: the user
   * then chooses one of these.
   */
  options: { id: number; title: string }[]
}

const newcomerGifts: NewcomerGift[] = [
  { id: 61, remark: '口袋大小，随时翻看', fresh_num: 3260, gift: goodsGift(501), options: [] },
  {
    id: 62,
    remark: '五十项操作，步骤图解，三本任选',
    fresh_num: 1874,
    gift: goodsGift(503),
    options: ['基础', '急救', '专科'].map((title, i) => ({ id: i + 1, title })),
  },
  { id: 63, remark: '夜光指针，可挂可别', fresh_num: 912, gift: goodsGift(801, 3), options: [] },
  {
    id: 64,
    remark: '名师精讲，配套讲义，三门任选',
    fresh_num: 5081,
    gift: {
      ...courseGift(212, ''),
      title: '系统疾病护理 精讲课（任选一门）',
      image: picture('goods', '精讲课\n任选一门'),
    },
    options: [212, 213, 214].map(id => ({ id, title: courseOf(id)!.title.slice(0, 4) })),
  },
  { id: 65, remark: '每天五分钟，睡前背一背', fresh_num: 7340, gift: courseGift(302, ''), options: [] },
]

const veterans = new Set([...regulars, ...companions].filter(({ token }) => token !== 'trial-user'))

/** How many milliseconds a user has left to claim newcomers' gifts. The time ends twelve hours after the sign-up. */
export const newcomerTime = (user: User) => Math.max(0, signedUpAt(user) + 12 * 3_600_000 - Date.now())

const isNewcomer = (user: User) => !veterans.has(user) && newcomerTime(user) > 0

const claimedGifts = (user: User) => remembered(user, 'newcomer gifts', () => new Set<number>())

/**
 * The gifts for newcomers, as this user sees them. `receive_status` 0: the user can't claim the gift, 1: the user can
 * claim it, 2: the user has claimed it
 */
export const newcomerGiftRows = (user: User) =>
  newcomerGifts.map(({ id, remark, fresh_num, gift, options }) => ({
    id,
    object_type: gift.object_type,
    image: gift.image,
    title: gift.title,
    remark,
    items: options,
    fresh_num: fresh_num + (claimedGifts(user).has(id) ? 1 : 0),
    receive_status: claimedGifts(user).has(id) ? 2 : isNewcomer(user) ? 1 : 0,
  }))

export const openNewcomerGifts = (user: User) =>
  newcomerGiftRows(user).filter(({ receive_status }) => receive_status === 1)

/** Whether the user is a newcomer and hasn't claimed any gift yet. */
export const isGiftless = (user: User) => isNewcomer(user) && !claimedGifts(user).size && !chosenWelfare(user)

export const newcomerGiftOf = (id: unknown) => newcomerGifts.find(one => one.id === Number(id))?.gift

export function claimNewcomerGift(user: User, { id, ...choice }: Record<string, unknown>) {
  const found = newcomerGifts.find(one => one.id === Number(id))
  if (!found) return refuse('礼品不存在')
  if (!isNewcomer(user)) return refuse('非新用户不可领取')
  if (claimedGifts(user).has(found.id)) return refuse('您已领取过该礼品')
  const { options, gift } = found
  const specs = specsOf(gift)
  const choices = specs.length ? specs : options.map(({ id, title }) => ({ id, name: title }))
  // If the gift is one of several courses, the chosen option's id is the course's id.
  const chosen =
    gift.object_type === 1 && options.length ? { ...gift, object_id: Number(choice.spec_id) } : gift
  const refusal = give(user, chosen, choice, choices)
  if (refusal) return refusal
  claimedGifts(user).add(found.id)
  return success(null, '领取成功')
}

/** Gives a newcomer a gift that they have chosen on the invite page, where each newcomer may choose only one. */
export function chooseNewcomerGift(user: User, fields: Record<string, unknown>) {
  if (chosenWelfare(user)) return refuse('您已领取过新手福利')
  const result = claimNewcomerGift(user, fields)
  const gift = newcomerGiftOf(fields.id)
  if (result.code === 1 && gift)
    chooseWelfare(user, { title: gift.title, image: gift.image, receive_type: gift.object_type })
  return result
}
