import { ref, shallowRef } from 'vue'
import {
  type AddressRecord,
  addressChanges,
  currentAddress,
  openAddressBook,
  takePickedAddress,
} from '@/modules/address/addresses'
import type { CouponItem } from '@/modules/coupons/coupons'
import { type Http, recordWithInfo, refused, type ServerAnswer } from '@/request/api'
import type { Fields } from '@/request/core'
import { useReload } from '@/request/reload'
import { msg } from '@/runtime/feedback'
import { onShow, usePage } from '@/runtime/page'
import { replace, topPage } from '@/runtime/stack'
import { withNumbers } from '@/utils/numbers'
import { isPriceCurrent } from './freshPrice'
import { showPaid } from './goodsPayment'
import { afterPayment, type CheckoutResult, paying, placeOrder } from './payment'
import { usePostedOrders } from './postedOrders'
import type { PreviewInfo } from './preview'

export interface ShippedPreview {
  info: PreviewInfo
  coupons?: CouponItem[]
  /** If the user has no address, the server sends null, an empty list or an empty record. */
  address?: AddressRecord | Partial<AddressRecord> | never[] | null
}

interface Steps<Preview> {
  /** Asks what the order costs. Without an address, the server takes the user's default address. */
  askPreview: (request: Http, address_id?: number) => Promise<ServerAnswer<Preview>>
  /** Sends the order. `common`: the fields that all orders of goods have, like the address. */
  postOrder: (common: Fields) => Promise<ServerAnswer<CheckoutResult>>
  payRoute: string
}

/**
 * The fields that decide how much the user pays. When the page loads the order again in the background, it shows the
 * new data only if one of these fields has changed. The stock isn't among them, as it changes whenever others buy the
 * same product.
 */
const amounts = [
  ...['total_price', 'final_price', 'final_score', 'freight_price', 'promotion_money', 'vip_money'],
  ...['coupon_money', 'mc_ids', 'deduction_price', 'deduction_score', 'member_money', 'save_money'],
]
const pricesIn = (preview?: ShippedPreview) => JSON.stringify(preview?.info, amounts)

/**
 * The checkout of goods that are sent by post. Their price depends on the address, as it includes the freight.
 * `priced`: the price on screen is the one for the address on screen. Only then can the user order.
 */
export function useShippedOrder<Preview extends ShippedPreview>({
  askPreview,
  postOrder,
  payRoute,
}: Steps<Preview>) {
  const page = usePage()
  const orders = usePostedOrders()
  const preview = shallowRef<Preview>()
  const address = ref<AddressRecord>()
  const priced = ref(false)
  /**
   * Whether the price on screen was loaded again in the background, not because the user has changed the address. The
   * points and the balance that the user has chosen to spend then stay chosen.
   */
  const isRenewed = ref(false)

  /** Goes on to the payment. A user who has left the page can pay from the list of orders instead. */
  function follow(placed: CheckoutResult) {
    if (page !== topPage()) msg('上一笔订单已提交')
    else if (placed.type === 1) replace(`${payRoute}?order_id=${placed.order_id}`)
    else showPaid(page, placed)
  }

  /** Loads the price for the address on screen. If that address was deleted, the default address takes its place. */
  async function askForPrice(request: Http) {
    const asked = address.value
    const res = await askPreview(request, asked?.id)
    if (!asked || !refused(res)) return res
    const current = await currentAddress(asked, request)
    if (current?.id === asked.id || address.value !== asked) return res
    address.value = current
    return askPreview(request, current?.id)
  }

  const load = useReload(
    async request => recordWithInfo(await askForPrice(request), ['mc_ids', 'address']),
    (answer, isRenewal) => {
      if (isRenewal && pricesIn(answer) === pricesIn(preview.value)) return
      isRenewed.value = isRenewal
      const used = withNumbers(answer.address, ['address']) as AddressRecord | undefined
      address.value = used?.id ? used : undefined
      preview.value = answer
      priced.value = true
    },
    { once: true },
  )

  let knownChanges = addressChanges()

  onShow(() => {
    const picked = takePickedAddress()
    if (picked) address.value = picked
    // The user may come back from the address book, where they have picked, added or changed an address. As the freight
    // may then differ, the price is loaded again.
    if (picked || knownChanges !== addressChanges()) {
      priced.value = false
      load.reload()
    }
    knownChanges = addressChanges()
  })

  async function pay() {
    if (!priced.value) return load.waiting || load.reload()
    if (!address.value) return msg('请先选择地址再试！')
    const placed = await placeOrder(async () => {
      if (await orders.showUnheard()) return undefined
      const isCurrent = await isPriceCurrent(load, () => pricesIn(preview.value))
      if (!isCurrent || page !== topPage()) return undefined
      const mc_ids = preview.value!.info.mc_ids ?? ''
      return orders.post(() => postOrder({ address_id: address.value!.id, mc_ids, same_id: 0 }))
    })
    if (placed) afterPayment(0, () => follow(placed))
  }

  return {
    load,
    preview,
    address,
    priced,
    isRenewed,
    /** true while an order is being sent to the server. The page takes no changes then, as they would be lost. */
    busy: paying,
    chooseAddress: openAddressBook,
    pay,
  }
}

export type ShippedOrder = ReturnType<typeof useShippedOrder>
