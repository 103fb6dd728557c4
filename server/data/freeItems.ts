import { picture } from '../pictures'
import { type Envelope, refuse, remembered, success } from '../respond'
import { sampleUser, type User } from '../users'
import { courseOf } from './courses'
import { countdown } from './dates'
import { courseGift, type Gift, give, goodsGift, memberDays, specsOf } from './gifts'

interface FreeItem {
  id: number
  /** The exam subject that the item is for; 0: all subjects. */
  basic_type: number
  /** Returns how many milliseconds are left to claim the item. Missing if there is no time limit. */
  ends?: () => number
  image: string
  object_title: string
  receive_num: number
  /** What the item gives. 1: a course, 2: goods, 3: membership, 4: goods of the points mall */
  object_type: number
}

const item = (
  id: number,
  basic_type: number,
  object_type: number,
  object_title: string,
  cover: string,
  receive_num: number,
  ends?: () => number,
): FreeItem => ({
  id,
  basic_type,
  object_type,
  object_title,
  image: picture('goods', cover),
  receive_num,
  ends,
})

/** The courses and goods that free items give. The key is the id of the free item. */
const courseIds: Record<number, number> = { 902: 201, 904: 446, 906: 425, 907: 422, 908: 426, 911: 302 }
const goodsIds: Record<number, number> = { 903: 501, 905: 504, 910: 503 }

/** A free item that gives a course. It has the course's title, so that users find the course in the study tab. */
function courseOffer(id: number, basic_type: number, receive_num: number): FreeItem {
  const { title, cover_img } = courseOf(courseIds[id])!
  const image = cover_img.replace('/book/', '/course/')
  return { id, basic_type, object_type: 1, object_title: title, image, receive_num }
}

export const freeItems = [
  item(901, 0, 3, '体验会员7天', '体验会员', 5210, countdown(26)),
  courseOffer(902, 11, 1864),
  item(903, 11, 2, '护士资格 考点掌中宝（包邮）', '考点\n掌中宝', 932),
  courseOffer(906, 11, 76),
  courseOffer(904, 13, 318),
  item(905, 0, 4, '备考打卡本', '备考\n打卡本', 2077),
  courseOffer(907, 11, 655),
  courseOffer(908, 11, 1208),
  item(909, 11, 3, '会员周卡 两人成团', '会员周卡\n两人成团', 410),
  item(910, 0, 2, '护理操作口袋书（包邮）', '操作\n口袋书', 1490),
  courseOffer(911, 11, 2216),
]

/** Short lines of text that tell users about a free item. */
export function wordsOf({ id, object_type }: FreeItem): string[] {
  if (object_type === 3) return ['会员题库和课程随便学', '领取后立即生效', '到期不会自动扣费']
  if (object_type !== 1) return ['纸质实物，包邮到家', '领取时填写收货地址', '3个工作日内寄出']
  return courseOf(courseIds[id])!.type === 7
    ? ['通勤路上也能背', '重点可以遮住自测', '领取后在“学习”中阅读']
    : ['名师带你过重点', '视频随时回看', '领取后在“学习”中观看']
}

function giftIn({ id, object_type, object_title: title, image }: FreeItem): Gift {
  if (object_type === 3) return memberDays
  if (object_type === 1) return courseGift(courseIds[id]!, '')
  return { ...goodsGift(goodsIds[id]!), title, image }
}

interface FreeClaim {
  id: number
  time: Date
}

/** What a user has claimed in the free zone, the newest first. */
export const freeClaims = (user: User) =>
  remembered(user, 'freeClaims', (): FreeClaim[] =>
    user === sampleUser
      ? [902, 903, 901, 905].map((id, i) => ({ id, time: new Date(2026, 10, 20 - 3 * i, 20, 15) }))
      : [],
  )

/**
 * Gives a free item to a user. Goods are sent to the address with the id `address_id`. If the user can't get the item,
 * returns the answer that tells the app why.
 */
function giveFreeItem(user: User, item: FreeItem, address_id?: unknown): Envelope | undefined {
  const gift = giftIn(item)
  const refusal = give(user, gift, { spec_id: specsOf(gift)[0]?.id, address_id })
  if (!refusal) freeClaims(user).unshift({ id: item.id, time: new Date() })
  return refusal
}

export function claimFreeItem(user: User, { id, address_id }: Record<string, unknown>): Envelope {
  const item = freeItems.find(one => one.id === Number(id))
  if (!item) return refuse('该福利已下架')
  if (freeClaims(user).some(one => one.id === item.id)) return refuse('您已领取过该福利')
  return giveFreeItem(user, item, address_id) ?? success(null, '激活成功')
}
