import { $http, apis } from '@/request/api'
import type { Claim } from './useClaim'

/** The reward for a certain number of invited friends. */
export interface TierItem {
  title: string
  subtitle?: string
  image: string
  object_id: number
  /** The kind of reward. 1: a course, perhaps with books. 2 or 3: goods that come by post. 4: days of membership. */
  object_type: number
  /** The exam subject of a course. Courses that come with books, which are sent by post, have none: 0 or empty. */
  basic_type?: number
}

/** A gift for new users, which each of them can claim only once. */
export interface NewcomerGift {
  id: number
  title: string
  image: string
  /** The kind of gift. 2 or 3: goods that come by post, else: something that needs no parcel, like a course */
  object_type: number
  /** The versions offered on the gift's card. For some goods, the `ClaimSheet` loads them instead. */
  items?: { id: number; title: string }[] | null
}

/** The functions that each page adds to the claim of a gift, like the one that loads the page's data again. */
type PageHooks = Pick<Claim, 'done' | 'reload' | 'recheck' | 'isClaimed' | 'closed'>

/** Whether the gift is goods. Courses with books come by post, too, but aren't goods. */
export const isGoods = ({ object_type }: { object_type?: number }) => object_type === 2 || object_type === 3

const sending = { type: 'post' as const, showLoading: true, loadingTitle: '领取中...' }

/**
 * Options for the request that loads the content of the `ClaimSheet`. They show a loading indicator that blocks taps:
 * otherwise the user could open another page meanwhile, and the sheet would appear over that page.
 */
export const opening = { showLoading: true, loadingTitle: '加载中...' }

/** The claim of the reward for a certain number of invited friends. `item`: the reward, if the server has named it. */
export function tierClaim(id: number, item: TierItem | undefined, hooks: PageHooks): Claim {
  const { object_id = 0, object_type = '', basic_type } = item ?? {}
  const shipped = !!item && (isGoods(item) || (object_type === 1 && !basic_type))
  const fields = { id, object_id, object_type }
  return {
    shipped,
    load: shipped
      ? () => $http(apis.invite_receive_product, { ...fields, address_id: 0 }, opening)
      : undefined,
    post: ({ spec_id, address }) =>
      $http(apis.invite_receive_action, { ...fields, spec_id, address_id: address?.id ?? '' }, sending),
    ...hooks,
  }
}

/**
 * The claim of a newcomer's gift. `path`: where the claim is sent. `option`: the id of the version that the user has
 * chosen from the gift's `items`.
 */
export function newcomerClaim(
  path: string,
  gift: NewcomerGift,
  option: number | undefined,
  hooks: PageHooks,
): Claim {
  const { id, items } = gift
  const shipped = isGoods(gift)
  return {
    shipped,
    load: shipped ? () => $http(apis.invite_gift_spec, { id, address_id: 0 }, opening) : undefined,
    options: items?.map(({ id, title }) => ({ id, name: title })),
    spec_id: option,
    post: ({ spec_id, address }) => $http(path, { id, spec_id, address_id: address?.id ?? 0 }, sending),
    ...hooks,
  }
}
