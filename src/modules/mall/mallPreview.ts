import type { PreviewInfo } from '@/modules/checkout/preview'
import type { ShippedPreview } from '@/modules/checkout/shippedOrder'
import type { Http, ServerAnswer } from '@/request/api'

export interface MallPreview extends ShippedPreview {
  info: PreviewInfo & {
    /** The points to pay, in addition to the money. */
    final_score: number
  }
  /**
   * Whether the server has named a price, so that the order can be paid. The text "0.00" is a price, too, but the
   * number 0 means that there is none.
   */
  payable: boolean
}

/**
 * Asks the server what an order in the points mall costs. `price`: the name of the field in `info` that holds the
 * price. If the server sends no price in this field, the order isn't `payable`.
 */
export async function askMallPreview<Preview extends MallPreview>(
  request: Http,
  path: string,
  fields: Record<string, unknown>,
  price: keyof Preview['info'],
): Promise<ServerAnswer<Preview>> {
  const res = await request<Preview>(path, fields)
  // The price is checked in the raw answer, because `recordOf` later turns the text "0", which is a price, into the
  // number 0, which means that there is none.
  if (res?.code === 1 && res.data?.info) res.data.payable = !!(res.data.info as Preview['info'])[price]
  return res
}
