import type { PreviewInfo } from '@/modules/checkout/preview'
import type { ShippedPreview } from '@/modules/checkout/shippedOrder'
import type { Http, ServerAnswer } from '@/request/api'

export interface MallPreview extends ShippedPreview {
  info: PreviewInfo & {
    /** The points to pay, beside the money. */
    final_score: number
  }
  /** The server has named a price: "0.00" is one, the number 0 is none. */
  payable: boolean
}

/** Asks what an order of the points mall costs; `payable` follows from the field `price`. */
export async function askMallPreview<Preview extends MallPreview>(
  request: Http,
  path: string,
  fields: Record<string, unknown>,
  price: keyof Preview['info'],
): Promise<ServerAnswer<Preview>> {
  const res = await request<Preview>(path, fields)
  // Read before `recordOf`, which makes the text "0" the number 0.
  if (res?.code === 1 && res.data?.info) res.data.payable = !!(res.data.info as Preview['info'])[price]
  return res
}
