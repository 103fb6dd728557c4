import { computed, ref } from 'vue'
import type { CouponItem } from '@/modules/coupons/coupons'
import type { Review, ReviewLabel } from '@/modules/sale/ReviewList.vue'
import { type AddOnItem, useBundle } from '@/modules/sale/useBundle'
import { $http, apis } from '@/request/api'
import type { Query } from '@/runtime/url'
import type { Combo, SaleAnswer, SaleInfo, Spec } from './sale'

/** A course on sale and what the user has chosen of it. */
export function useSale({ id: courseId, pid, cid }: Query) {
  const info = ref<SaleInfo>()
  const composes = ref<Spec[]>([])
  const selectedSpecs = ref<Spec>()
  /** The current spec was tapped; after a load it is merely the first one. */
  const specChosen = ref(false)
  const combos = ref<Combo[]>()
  const selectedItems = ref<Combo>()
  const coupons = ref<CouponItem[]>([])
  const labels = ref<ReviewLabel[]>([])
  const evaluations = ref<Review[]>([])

  /** What is bought: the course, or its current spec. */
  const id = computed(() => selectedSpecs.value?.id ?? courseId)

  const bundle = useBundle(() => {
    const combo = selectedItems.value
    if (combo) return { price: combo.sale_price, original_price: combo.origin_price }
    const spec = specChosen.value ? selectedSpecs.value : undefined
    return spec ?? info.value ?? { price: 0, original_price: 0 }
  })

  async function network() {
    const res = await $http<SaleAnswer>(apis.courseInfo, { id: courseId, sid: pid || 0, cid: cid || 0 })
    if (res?.code !== 1) return
    const isFirst = !info.value
    info.value = res.data.info
    composes.value = res.data.composes ?? []
    selectedSpecs.value = composes.value[0]
    specChosen.value = false
    coupons.value = res.data.coupons ?? []
    labels.value = res.data.labels ?? []
    if (!isFirst) return
    evaluations.value = res.data.evaluations ?? []
    if (Number(info.value.buy_status)) return
    if (Number(info.value.combo_status) === 1) getCombos()
    else if (Number(info.value.collocation_status) === 1) bundle.load(getAddOns())
  }

  async function getAddOns() {
    const res = await $http<{ lists?: AddOnItem[] } | null>(apis.courseBinding, { id: id.value })
    return res?.code === 1 ? res.data?.lists : undefined
  }

  let asked: Promise<void> | undefined

  /** Asks once, and again only after a failure. */
  async function getCombos() {
    asked ??= $http<{ lists: Combo[] }>(apis.courseCombos, { id: id.value }).then(res => {
      if (res?.code === 1) combos.value = res.data.lists
      else asked = undefined
    })
    await asked
  }

  function selectItem(spec: Spec) {
    selectedSpecs.value = spec
    specChosen.value = true
    bundle.load(Number(spec.collocation_status) === 1 ? getAddOns() : undefined)
  }

  return {
    id,
    info,
    composes,
    selectedSpecs,
    specChosen,
    combos,
    selectedItems,
    coupons,
    labels,
    evaluations,
    bundle,
    network,
    getCombos,
    selectItem,
  }
}
