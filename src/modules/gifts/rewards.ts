import { openRoute } from '@/runtime/stack'

/** The page where the user finds a claimed reward, by its `receive_type`. */
const places: Record<number, string> = {
  1: '/pages/study/study',
  2: '/pages/order/order_list',
  3: '/pages/order/order_list',
  4: '/pages/members/members',
  5: '/pages/me/me',
}

export function openReward(receive_type: number) {
  const place = places[receive_type]
  if (place) openRoute(place)
}
