import { msg } from '@/runtime/feedback'
import type { Reload } from '@/runtime/reload'
import { topPage } from '@/runtime/stack'
import { now } from '@/utils/clock'

/** ms for which a price on screen counts. */
const priceLasts = 5 * 60_000

const isFresh = ({ loadedAt }: Reload) => now() - loadedAt < priceLasts

/** Before an order: a price that came some minutes ago is asked for again. A new one is shown first, and nothing ordered. */
export async function isPriceCurrent(load: Reload, price: () => unknown): Promise<boolean> {
  if (isFresh(load)) return true
  const before = String(price())
  const endLoading = topPage()!.showLoading('', { mask: true })
  await load.renew()
  endLoading()
  if (!isFresh(load)) return false
  if (String(price()) === before) return true
  msg('价格已更新，请确认后再支付', 2500)
  return false
}
