import type { Reload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { briefly, now } from '@/utils/clock'

/** How long the app relies on a price on screen, in ms. An offer may end while the user chooses how to pay. */
const priceLasts = 10_000

/**
 * Called before an order is sent: loads the price again if it may be out of date. Returns false if the price has
 * changed, so that the user sees the new one before they order. If no answer comes, the price on screen counts.
 */
export async function isPriceCurrent(
  { loadedAt, waiting, renew }: Reload,
  price: () => unknown,
): Promise<boolean> {
  if (!waiting && now() - loadedAt < priceLasts) return true
  const before = String(price())
  const endLoading = topPage()!.showLoading('', { mask: true })
  await briefly(renew())
  endLoading()
  if (String(price()) === before) return true
  msg('价格已更新，请确认后再支付', 2500)
  return false
}
