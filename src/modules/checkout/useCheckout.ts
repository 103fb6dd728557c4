import { ref, shallowRef } from 'vue'
import { recordWithInfo, refused, type ServerAnswer } from '@/request/api'
import { isQuiet, keepQuiet } from '@/runtime/quiet'
import { useReload, useRenewal, useWayOut } from '@/runtime/reload'
import { useDeduction } from './deduction'
import { isPriceCurrent } from './freshPrice'
import { isPaidFor, type OpenPayment, paymentsHeard, type Sale } from './openPayments'
import { wechatPay } from './payMethods'
import { type CheckoutResult, paidBefore, pay } from './payment'
import type { PreviewInfo } from './preview'

interface Steps<Preview> {
  sale: Pick<Sale, 'offer' | 'extras'>
  /** The field of the preview with what is due before points and balance. */
  price: 'final_price' | 'total_price'
  /** Asks what the order costs. */
  askPreview: () => Promise<ServerAnswer<Preview>>
  postOrder: () => Promise<ServerAnswer<CheckoutResult>>
  /** Goes on after the payment. `isEarlier`: it was made before the page was opened. */
  succeed: (isEarlier: boolean, paid: OpenPayment) => void
}

/** The checkout of something that isn't sent: it is ordered and paid on one page. */
export function useCheckout<Preview extends { info?: Partial<PreviewInfo> }>({
  sale,
  price,
  askPreview,
  postOrder,
  succeed,
}: Steps<Preview>) {
  const preview = shallowRef<Preview & { info: NonNullable<Preview['info']> }>()
  const method = ref(wechatPay)
  const deduction = useDeduction()
  const { toPay } = deduction

  const leave = useWayOut()
  const load = useReload(
    async () => {
      const [quiet, inKind] = [isQuiet(), keepQuiet()]
      const paid = await paidBefore(sale)
      if (paid) {
        succeed(true, paid)
        return undefined
      }
      const res = await inKind(askPreview)
      // Owned by now, or free.
      if (refused(res) && !quiet) leave()
      return recordWithInfo(res, ['mc_ids'])
    },
    (answer, isRenewal) => {
      preview.value = answer
      const { [price]: due = 0, deduction_price = 0, member_money = 0, save_money } = answer.info
      deduction.load(
        { price: due, points: deduction_price, balance: member_money, saved: save_money },
        { keep: isRenewal },
      )
      // This orders nothing new: it waits until the server knows of the payment, and goes on.
      if (!isRenewal && isPaidFor(...sale.offer)) submit()
    },
    { once: true },
  )

  useRenewal(paymentsHeard, load.renew)

  async function submit() {
    const paid = await pay({
      ...sale,
      method: method.value,
      due: toPay.value,
      isCurrent: () => isPriceCurrent(load, () => toPay.value),
      post: postOrder,
    })
    if (paid) succeed(false, paid)
  }

  return { load, preview, method, deduction, submit }
}
