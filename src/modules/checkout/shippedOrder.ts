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
  /** None is null, an empty list or an empty record. */
  address?: AddressRecord | Partial<AddressRecord> | never[] | null
}

interface Steps<Preview> {
  /** Asks what the order costs; without an address the server takes the default one. */
  preview: (address_id?: number) => Promise<Answer<Preview>>
  order: (address_id: number) => Promise<Answer<CheckoutResult>>
  payRoute: string
}

/** What the user has to pay with. */
const meansIn = ({ integral, member_money }: PreviewInfo) => Number(integral || 0) + Number(member_money || 0)

/**
 * The checkout of something that is sent. What is `shown` was counted for an address; it is `priced` while that is the
 * address on screen, and only then an order goes out.
 */
export function useShippedOrder<Preview extends ShippedPreview>({
  preview,
  order,
  payRoute,
}: Steps<Preview>) {
  const page = usePage()
  const shown = shallowRef<Preview>()
  const address = ref<AddressRecord>()
  const priced = ref(false)

  const loading = useReload(
    async () => {
      priced.value = false
      const answer = recordOf(await preview(address.value?.id), 'mc_ids', 'address')
      return answer?.info && answer
    },
    answer => {
      const used = withNumbers(answer.address, ['address']) as AddressRecord | undefined
      address.value = used?.id ? used : undefined
      shown.value = answer
      priced.value = true
    },
    { once: true },
  )

  let knownChanges = addressChanges()

  onShow(() => {
    const picked = takePickedAddress()
    if (picked) address.value = picked
    // The address on screen may have been changed, or the first one added.
    if (picked || knownChanges !== addressChanges()) loading.reload()
    knownChanges = addressChanges()
  })

  /** The last order got no answer. Points or balance that are gone since tell that it was taken. */
  let isLost = false

  async function isTaken(): Promise<boolean | undefined> {
    const info = recordOf(await preview(address.value?.id), 'mc_ids', 'address')?.info
    return info && meansIn(info) < meansIn(shown.value!.info)
  }

  /** An order that was taken unheard is among the others, and isn't posted again. */
  async function post(id: number) {
    let taken = isLost ? await isTaken() : false
    if (taken === false) {
      const res = await order(id)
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
    if (loading.waiting) return
    if (!priced.value) return loading.reload()
    if (!address.value) return msg('请先选择地址再试！')
    const { id } = address.value
    const placed = await placeOrder(() => post(id))
    if (!placed) return
    afterPayment(0, () => {
      const route = placed.type === 1 ? payRoute : '/pages/pay_result/pay_result'
      // Who has left finds it among the orders.
      if (page === topPage()) replace(`${route}?order_id=${placed.order_id}`)
    })
  }

  return {
    loading,
    shown,
    address,
    priced,
    /** An order is out: what is changed now would be lost. */
    busy: paying,
    chooseAddress: openAddressBook,
    pay,
  }
}

export type ShippedOrder = ReturnType<typeof useShippedOrder>
