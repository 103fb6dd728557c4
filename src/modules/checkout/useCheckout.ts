import { ref, shallowRef } from 'vue'
import { type Http, recordWithInfo, refused, type ServerAnswer } from '@/request/api'
import { useReload, useWayOut } from '@/request/reload'
import { useDeduction } from './deduction'
import { isPriceCurrent } from './freshPrice'
import { ownedOf } from './offers'
import { takeMade } from './openPayments'
import { wechatPay } from './payMethods'
import { type CheckoutResult, type Paid, pay, type Sale } from './payment'
import type { PreviewInfo } from './preview'

interface Steps<Preview> {
  sale: Sale
  /** The field of the preview that holds the price before points and balance are deducted. */
  price: 'final_price' | 'total_price'
  /** Asks what the order costs. */
  askPreview: (request: Http) => Promise<ServerAnswer<Preview>>
  postOrder: () => Promise<ServerAnswer<CheckoutResult>>
  /**
   * Called when the order is paid, for example to open the next page. `isEarlier`: the checkout had already stopped
   * waiting when the app learned that the payment was made, so it goes on only now, as it loads again.
   */
  succeed: (isEarlier: boolean, paid: Paid) => void
  /**
   * true: the page closes if the server refuses to tell the price, for example because the user already owns the
   * product.
   */
  leaves?: boolean
}

/** The checkout of something that isn't sent by post, like a course: the user orders and pays on one page. */
export function useCheckout<Preview extends { info?: Partial<PreviewInfo> }>({
  sale,
  price,
  askPreview,
  postOrder,
  succeed,
  leaves,
}: Steps<Preview>) {
  const preview = shallowRef<Preview & { info: NonNullable<Preview['info']> }>()
  const method = ref(wechatPay)
  const deduction = useDeduction()
  const { toPay } = deduction

  const leave = useWayOut()
  const load = useReload(
    async request => {
      const paid = takeMade(sale.offer)
      if (paid) {
        succeed(true, paid)
        return undefined
      }
      const res = await askPreview(request)
      // The server refuses to tell the price if the product is free or the user already owns it. Then there is nothing
      // to pay, and pages with `leaves` close.
      if (leaves && !preview.value && refused(res)) leave()
      return recordWithInfo(res, ['mc_ids'])
    },
    (answer, isRenewal) => {
      preview.value = answer
      const { [price]: due = 0, deduction_price = 0, member_money = 0, save_money } = answer.info
      deduction.load(
        { price: due, points: deduction_price, balance: member_money, saved: save_money },
        { keep: isRenewal },
      )
    },
    { once: true },
  )

  async function submit() {
    const paid = await pay({
      ...sale,
      owned: ownedOf(sale.offer),
      method: method.value,
      due: toPay.value,
      isCurrent: () => isPriceCurrent(load, () => toPay.value),
      post: postOrder,
    })
    if (paid) succeed(false, paid)
  }

  return { load, preview, method, deduction, submit }
}
