import { type Envelope, refuse, remembered, success } from '../answers'
import { picture } from '../pictures'
import { sampleUser, type User } from '../users'
import { courseGift, type Gift, give, goodsGift, memberDays, specsOf } from './gifts'

export interface FreeItem {
  id: number
  /** The exam subject; 0: for every one. */
  basic_type: number
  /** milliseconds */
  max_time: number
  image: string
  object_title: string
  receive_num: number
  /** 1: course, 2: goods, 3: membership, 4: goods of the points mall */
  object_type: number
}

const item = (
  id: number,
  basic_type: number,
  object_type: number,
  object_title: string,
  cover: string,
  receive_num: number,
  max_time = 0,
): FreeItem => ({
  id,
  basic_type,
  object_type,
  object_title,
  image: picture(object_type === 1 ? 'course' : 'goods', cover),
  receive_num,
  max_time,
})

export const freeItems = [
  item(901, 0, 3, '体验会员7天', '体验会员', 5210, 93_784_000),
  item(902, 11, 1, '护士资格 高频考点精讲（12讲）', '高频考点\n精讲', 1864),
  item(903, 11, 2, '护士资格 考点掌中宝（包邮）', '考点\n掌中宝', 932),
  item(906, 11, 1, '护士资格 历年真题逐题讲', '历年真题\n逐题讲', 76),
  item(904, 13, 1, '主管护师 案例分析题突破', '案例分析\n突破', 318),
  item(905, 0, 4, '备考打卡本', '备考\n打卡本', 2077),
  item(907, 11, 1, '护士资格 临床操作示范课', '临床操作\n示范课', 655),
  item(908, 11, 1, '护士资格 冲刺密卷解析', '冲刺密卷\n解析', 1208),
  item(909, 11, 3, '会员周卡 两人成团', '会员周卡\n两人成团', 410),
  item(910, 0, 2, '护理操作口袋书（包邮）', '操作\n口袋书', 1490),
  item(911, 11, 1, '护理三基 考前速记口诀', '三基\n速记口诀', 2216),
]

/** The course of each item, or the goods that are sent. */
const courseIds: Record<number, number> = { 902: 104, 904: 103, 906: 102, 907: 204, 908: 107, 911: 302 }
const goodsIds: Record<number, number> = { 903: 501, 905: 504, 910: 503 }

function giftIn({ id, object_type, object_title: title, image }: FreeItem): Gift {
  if (object_type === 3) return memberDays
  if (object_type === 1) return courseGift(courseIds[id]!, '')
  return { ...goodsGift(goodsIds[id]!), title, image }
}

export interface FreeClaim {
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

/** Hands an item over, goods to one of the user's addresses; gives the refusal, if there is one. */
export function giveFreeItem(user: User, item: FreeItem, address_id?: unknown): Envelope | undefined {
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
