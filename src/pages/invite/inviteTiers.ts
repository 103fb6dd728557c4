import type { TierItem } from '@/modules/gifts/claims'

/** The reward for inviting a certain number of friends (`people_num`). Only the first of its `items` is used. */
export interface Tier {
  id: number
  people_num: number
  /** Whether the user has claimed the reward. 0: not yet, 1: yes */
  receive_status: number
  /** Tells which page shows the reward once it is claimed: see `openReward`. */
  receive_type: number
  items?: TierItem[] | null
}

type TierState = 'claimed' | 'unlocked' | 'locked'

export function stateOf({ receive_status, people_num }: Tier, invited: number): TierState {
  if (receive_status) return 'claimed'
  return people_num <= invited ? 'unlocked' : 'locked'
}

/** Whether there is a reward that the user has earned but not claimed yet. */
export const canClaim = (tiers: Tier[], invited: number) =>
  tiers.some(tier => stateOf(tier, invited) === 'unlocked')

/**
 * The next reward that the user can earn, and how many more friends they must invite for it. While an earned reward is
 * still unclaimed, no reward after the third is returned: the page then asks the user to claim the earned one instead.
 */
export function nextReward(tiers: Tier[], invited: number) {
  const counted = canClaim(tiers, invited) ? tiers.slice(0, 3) : tiers
  const next = counted.find(({ people_num }) => people_num > invited)
  return next && { num: next.people_num - invited, goods_name: next.items?.[0]?.title ?? '' }
}
