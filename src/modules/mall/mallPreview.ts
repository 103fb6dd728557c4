import type { PreviewInfo } from '@/modules/checkout/preview'
import type { ShippedPreview } from '@/modules/checkout/shippedOrder'
import type { Http, ServerAnswer } from '@/request/api'

export interface MallPreview extends ShippedPreview {
  info: PreviewInfo & {
    /** The points to pay, in addition to the money. */
    final_score: number
  }
  /** Whether the server has named a price. The text "0.00" is a price, the number 0 means that there is none. */
  payable: boolean
}

/**
 * Asks what an order of the points mall costs. `price`: the field of `info` that decides whether the order is
 * `payable`.
 */
export async function askMallPreview<Preview extends MallPreview>(
  request: Http,
  path: string,
  fields: Record<string, unknown>,
  price: keyof Preview['info'],
): Promise<ServerAnswer<Preview>> {
  const res = await request<Preview>(path, fields)
  // Must be read before `recordOf`, which turns a text like "0" into the number 0.
  if (res?.code === 1 && res.data?.info) res.data.payable = !!(res.data.info as Preview['info'])[price]
  return res
}
