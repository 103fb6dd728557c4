import type { TierItem } from '@/modules/gifts/claims'

/** The reward for inviting a number of friends. Only the first of its `items` counts. */
export interface Tier {
  id: number
  people_num: number
  /** 0: not claimed. */
  receive_status: number
  /** Says where a claimed reward is found: see `openReward`. */
  receive_type: number
  items?: TierItem[] | null
}

type TierState = 'claimed' | 'unlocked' | 'locked'

export function stateOf({ receive_status, people_num }: Tier, invited: number): TierState {
  if (receive_status) return 'claimed'
  return people_num <= invited ? 'unlocked' : 'locked'
}

/** Whether the user has earned a reward and not claimed it yet. */
export const canClaim = (tiers: Tier[], invited: number) =>
  tiers.some(tier => stateOf(tier, invited) === 'unlocked')

/**
 * The next reward, and how many more friends the user must invite to earn it. While any reward can be claimed, only the
 * first three tiers are considered.
 */
export function nextReward(tiers: Tier[], invited: number) {
  const counted = canClaim(tiers, invited) ? tiers.slice(0, 3) : tiers
  const next = counted.find(({ people_num }) => people_num > invited)
  return next && { num: next.people_num - invited, goods_name: next.items?.[0]?.title ?? '' }
}
