import type { TierItem } from '@/modules/gifts/claims'

/** What a number of invited friends brings: its first item. */
export interface Tier {
  id: number
  people_num: number
  /** 0: not claimed. */
  receive_status: number
  /** What was claimed leads to where it is. */
  receive_type: number
  items?: TierItem[] | null
}

export type TierState = 'claimed' | 'unlocked' | 'locked'

export function stateOf({ receive_status, people_num }: Tier, invited: number): TierState {
  if (receive_status) return 'claimed'
  return people_num <= invited ? 'unlocked' : 'locked'
}

/** Whether a reward waits for the user. */
export const canClaim = (tiers: Tier[], invited: number) =>
  tiers.some(tier => stateOf(tier, invited) === 'unlocked')

/**
 * How many more friends the next reward needs, and for what. Those after the third count once nothing is left to claim.
 */
export function nextReward(tiers: Tier[], invited: number) {
  const counted = canClaim(tiers, invited) ? tiers.slice(0, 3) : tiers
  const next = counted.find(({ people_num }) => people_num > invited)
  return next && { num: next.people_num - invited, goods_name: next.items?.[0]?.title ?? '' }
}
