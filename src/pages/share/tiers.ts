import { ref } from 'vue'
import type { TierItem } from '@/modules/gifts/claims'

/** A reward for inviting a certain number of friends. */
export interface InviteTier {
  id: number
  name: string
  people_num: number
  /** 0: the user hasn't claimed the reward yet. */
  receive_status: number
  /** Which of the `items` the user has claimed: `receive_type` is its `object_type`, `receive_val` its `object_id`. */
  receive_type: number
  receive_val: number
  /** The user chooses one of these items. */
  items?: TierItem[] | null
  /** `image` and `title` are shown if there are no items. */
  image?: string
  title?: string
}

const keyOf = ({ object_type, object_id }: Pick<TierItem, 'object_type' | 'object_id'>) =>
  `${object_type} ${object_id}`

/**
 * Marks one item of each reward: the claimed item, otherwise the one that the user chose, otherwise the first. The
 * user's choices stay when the rewards are loaded again.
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
