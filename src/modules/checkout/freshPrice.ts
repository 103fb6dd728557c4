import type { Reload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { briefly, now } from '@/utils/clock'

/** ms for which a price on screen counts: an offer may end while one chooses how to pay. */
const priceLasts = 10_000

/**
 * Before an order: a price that came some time ago, or is being renewed, is asked for again. A new one is shown first,
 * and nothing ordered. If none comes, the one on screen counts.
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
