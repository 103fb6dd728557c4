import { ref } from 'vue'
import type { TierItem } from '@/modules/gifts/claims'

/** A reward for inviting a certain number of friends. */
export interface InviteTier {
  id: number
  name: string
  people_num: number
  /** Whether the user has claimed the reward. 0: no, 1: yes */
  receive_status: number
  /** Which of the `items` the user has claimed: `receive_type` is its `object_type`, `receive_val` its `object_id`. */
  receive_type: number
  receive_val: number
  /** What the reward can be: the user gets only one of these items, and chooses which. */
  items?: TierItem[] | null
  /** The reward's picture and `title`, shown only if there are no `items` to choose from. */
  image?: string
  title?: string
}

const keyOf = ({ object_type, object_id }: Pick<TierItem, 'object_type' | 'object_id'>) =>
  `${object_type} ${object_id}`

/**
 * A reward may offer several items, of which the user gets one. The page marks the item that the user has claimed,
 * otherwise the one they chose, otherwise the first. Their choices stay when the rewards are loaded again.
 */
export function useMarkedItems() {
  const choices = ref<Record<number, string>>({})

  function markedItem({ id, items, receive_type, receive_val }: InviteTier) {
    const find = (key: string | undefined) => items?.find(item => keyOf(item) === key)
    if (receive_type) return find(keyOf({ object_type: receive_type, object_id: receive_val }))
    return find(choices.value[id]) ?? items?.[0]
  }

  function mark(tier: InviteTier, item: TierItem) {
    if (!tier.receive_type) choices.value[tier.id] = keyOf(item)
  }

  return { markedItem, mark }
}
