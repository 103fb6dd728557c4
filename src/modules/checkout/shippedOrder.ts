import { ref, shallowRef } from 'vue'
import {
  type AddressRecord,
  addressChanges,
  openAddressBook,
  takePickedAddress,
} from '@/modules/address/addresses'
import type { CouponItem } from '@/modules/coupons/coupons'
import { type Answer, recordOf } from '@/request/api'
import { quietly } from '@/request/quiet'
import { msg } from '@/runtime/feedback'
import { onShow, usePage } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { replace, topPage } from '@/runtime/stack'
import { withNumbers } from '@/utils/numbers'
import { afterPayment, type CheckoutResult, paying, placeOrder } from './payment'
import type { PreviewInfo } from './preview'

export interface ShippedPreview {
  info: PreviewInfo
  coupons?: CouponItem[]
  /** Where there is none, the server sends null, an empty list or an empty record. */
  address?: AddressRecord | Partial<AddressRecord> | never[] | null
}

interface Steps<Preview> {
  /** Asks what the order costs; without an address the server takes the default one. */
  askPreview: (address_id?: number) => Promise<Answer<Preview>>
  postOrder: (address_id: number) => Promise<Answer<CheckoutResult>>
  payRoute: string
}

/** The points and the balance that the user owns. */
const fundsIn = ({ integral, member_money }: PreviewInfo) => Number(integral || 0) + Number(member_money || 0)

/**
 * The checkout of something that is sent. The server reckons each preview for one address. The order is `priced` while
 * that is the address on screen, and only then it can be posted.
 */
export function useShippedOrder<Preview extends ShippedPreview>({
  askPreview,
  postOrder,
  payRoute,
}: Steps<Preview>) {
  const page = usePage()
  const preview = shallowRef<Preview>()
  const address = ref<AddressRecord>()
  const priced = ref(false)

  const load = useReload(
    async () => {
      priced.value = false
      const answer = recordOf(await askPreview(address.value?.id), 'mc_ids', 'address')
      return answer?.info && answer
    },
    answer => {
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
    // The address on screen may have been changed, or the first one added.
    if (picked || knownChanges !== addressChanges()) load.reload()
    knownChanges = addressChanges()
  })

  /** The last order got no answer. If points or balance are gone since, the server has taken it. */
  let isLost = false

  async function isTaken(): Promise<boolean | undefined> {
    const info = recordOf(await askPreview(address.value?.id), 'mc_ids', 'address')?.info
    return info && fundsIn(info) < fundsIn(preview.value!.info)
  }

  /** An order that was taken though its answer got lost isn't posted again: the list of orders shows it. */
  async function post(id: number) {
    let taken = isLost ? await isTaken() : false
    if (taken === false) {
      const res = await postOrder(id)
      isLost = !res
      if (res) return res
      taken = await quietly(isTaken)
    }
    if (taken && page === topPage()) {
      msg('订单已提交')
      replace('/pages/order/order_list')
    }
    return undefined
  }

  async function pay() {
    if (load.waiting) return
    if (!priced.value) return load.reload()
    if (!address.value) return msg('请先选择地址再试！')
    const { id } = address.value
    const placed = await placeOrder(() => post(id))
    if (!placed) return
    afterPayment(0, () => {
      const route = placed.type === 1 ? payRoute : '/pages/pay_result/pay_result'
      // A user who has left the page finds the order in the list of orders.
      if (page === topPage()) replace(`${route}?order_id=${placed.order_id}`)
    })
  }

  return {
    load,
    preview,
    address,
    priced,
    /** An order is being sent: changes made now would be lost. */
    busy: paying,
    chooseAddress: openAddressBook,
    pay,
  }
}

export type ShippedOrder = ReturnType<typeof useShippedOrder>
