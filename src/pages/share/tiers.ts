import { ref } from 'vue'
import type { TierItem } from '@/modules/gifts/claims'

/** What a number of invited friends brings. */
export interface InviteTier {
  id: number
  name: string
  people_num: number
  /** 0: not claimed. */
  receive_status: number
  /** The `object_type` and `object_id` of what was claimed. */
  receive_type: number
  receive_val: number
  /** One of them is chosen. */
  items?: TierItem[] | null
  /** Shown where there are no items. */
  image?: string
  title?: string
}

const keyOf = ({ object_type, object_id }: Pick<TierItem, 'object_type' | 'object_id'>) =>
  `${object_type} ${object_id}`

/** Which item of each tier is marked: the claimed one, else the user's choice, which holds when the tiers load again. */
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
