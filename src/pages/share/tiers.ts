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
  /** Stand there without items. */
  image?: string
  title?: string
}
