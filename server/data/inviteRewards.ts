import { picture } from '../pictures'
import { refuse, remembered, success } from '../respond'
import type { User } from '../users'
import { type Choice, courseGift, type Gift, give, goodsGift, memberDays, somePoints, specsOf } from './gifts'
import { invitedBy } from './invitations'

interface Reward {
  id: number
  people_num: number
  /** The gifts from which the user chooses one. If the list is empty, the reward is points. */
  gifts: Gift[]
}

/** The rewards for inviting one, three, five … friends. The last one is points, so there is no gift to choose. */
const tiers: Reward[] = [
  { id: 41, people_num: 1, gifts: [goodsGift(501)] },
  { id: 42, people_num: 3, gifts: [courseGift(302, '通勤路上也能背'), goodsGift(504), goodsGift(801, 3)] },
  { id: 43, people_num: 5, gifts: [courseGift(105, '含纸质讲义，包邮到家', 0)] },
  { id: 44, people_num: 10, gifts: [memberDays] },
  { id: 45, people_num: 20, gifts: [] },
]

/**
 * Rewards on the older invite page. `type` 1: there is only one gift, 2: the user must choose one of several, 3: the
 * user may choose one, and otherwise gets the first.
 */
const olderRewards = [
  { id: 7101, type: 1, people_num: 1, gifts: [goodsGift(501)] },
  { id: 7102, type: 2, people_num: 1, gifts: [502, 503, 504].map(id => goodsGift(id)) },
  { id: 7103, type: 1, people_num: 2, gifts: [courseGift(302, '')] },
  { id: 7104, type: 3, people_num: 2, gifts: [511, 512, 513].map(id => goodsGift(id)) },
  ...Array.from({ length: 9 }, (_, i) => ({
    id: 7105 + i,
    type: 1,
    people_num: 5 * (i + 1),
    gifts: [goodsGift(514 + i)],
  })),
]

/** The gifts that a user has claimed for inviting friends, by the reward's id. */
const claimedRewards = (user: User) => remembered(user, 'invite rewards', () => new Map<number, Gift>())

function claimReward(
  user: User,
  { id, people_num }: Reward,
  gift: Gift | undefined,
  choice: Record<string, unknown>,
) {
  if (claimedRewards(user).has(id)) return refuse('您已领取过该奖励')
  if (invitedBy(user).length < people_num) return refuse('邀请人数不足，快去邀请好友吧')
  if (!gift) return refuse('奖励不存在，请重新选择')
  const refusal = give(user, gift, choice)
  if (refusal) return refusal
  claimedRewards(user).set(id, gift)
  return success(null, '领取成功')
}

export const tierRows = (user: User) =>
  tiers.map(({ id, people_num, gifts }) => {
    const claimed = claimedRewards(user).get(id)
    return {
      id,
      name: `邀请${people_num}位好友`,
      people_num,
      receive_status: claimed ? 1 : 0,
      receive_type: claimed?.object_type ?? 0,
      receive_val: claimed?.object_id ?? 0,
      image: gifts.length ? '' : somePoints.image,
      title: gifts.length ? '' : somePoints.title,
      items: gifts,
    }
  })

/** Finds the gift that the user has chosen from a reward in `tiers`. A reward without gifts gives points. */
export function tierGift({ id, object_type, object_id }: Record<string, unknown>): Gift | undefined {
  const tier = tiers.find(one => one.id === Number(id))
  if (tier && !tier.gifts.length) return somePoints
  return tier?.gifts.find(
    gift => gift.object_type === Number(object_type) && gift.object_id === Number(object_id),
  )
}

export const olderRewardRows = (user: User) =>
  olderRewards.map(({ id, type, people_num, gifts }) => {
    const [gift] = gifts as [Gift]
    const finish_num = invitedBy(user).length
    const reached = finish_num >= people_num ? 1 : 0
    return {
      id,
      title: `邀请${people_num}位好友完成注册`,
      type,
      name: gift.title,
      image: type === 1 ? gift.image : picture('goods', '好礼\n任选'),
      finish_num,
      people_num,
      status: claimedRewards(user).has(id) ? 2 : reached,
      object_type: gift.object_type,
      object_ids: gift.object_id,
    }
  })

export const olderRewardChoices = (id: unknown) =>
  olderRewards
    .find(one => one.id === Number(id))
    ?.gifts.map(gift => ({
      id: gift.object_id,
      title: gift.title,
      cover_img: gift.image,
      specs: specsOf(gift),
    }))

/**
 * The specs of a gift on the older invite page, which sends the gift's `object_id` as `id` and its `object_type` as
 * `type`.
 */
export function specsOfReward({ id, type }: Record<string, unknown>): Choice[] {
  const found = olderRewards
    .flatMap(({ gifts }) => gifts)
    .find(({ object_type, object_id }) => object_id === Number(id) && object_type === Number(type))
  return found ? specsOf(found) : []
}

export function claimInviteReward(user: User, fields: Record<string, any>) {
  const tier = tiers.find(({ id }) => id === Number(fields.id))
  if (tier) return claimReward(user, tier, tierGift(fields), fields)
  const reward = olderRewards.find(({ id }) => id === Number(fields.id))
  if (!reward) return refuse('奖励不存在')
  const { type, gifts } = reward
  const product = Number(fields.product_id)
  const gift = product ? gifts.find(({ object_id }) => object_id === product) : gifts[0]
  if (type === 2 && !product) return refuse('请先选择奖励')
  // The older invite page may send no spec. Then the user gets the gift's first spec.
  const spec_id = fields.spec_id || (gift && specsOf(gift)[0]?.id)
  return claimReward(user, reward, gift, { ...fields, spec_id })
}
