import { computed, ref } from 'vue'
import { noteAddOns, noteSpecs } from '@/modules/checkout/offers'
import type { CouponItem } from '@/modules/coupons/coupons'
import type { Review, ReviewLabel } from '@/modules/sale/ReviewList.vue'
import { askForAddOns, useBundle } from '@/modules/sale/useBundle'
import { $quiet, apis, type Http, recordOf, recordWithInfo } from '@/request/api'
import { untilKnown, useReload } from '@/request/reload'
import type { Query } from '@/runtime/url'
import type { Combo, SaleAnswer, SaleInfo, Spec } from './sale'

/**
 * A course on sale, with the chosen spec (a version of the course), combo (a package that may include other courses)
 * and add-ons.
 */
export function useSale({ id: courseId = '', pid, cid }: Query) {
  const info = ref<SaleInfo>()
  const specs = ref<Spec[]>([])
  const spec = ref<Spec>()
  /** Whether the user has chosen `spec`, a variant of the course. If not, `spec` is just the first of the `specs`. */
  const specChosen = ref(false)
  const combos = ref<Combo[]>()
  const combo = ref<Combo>()
  const coupons = ref<CouponItem[]>([])
  const labels = ref<ReviewLabel[]>([])
  const reviews = ref<Review[]>([])

  /** The id to order: that of the current spec, or of the course if it has no specs. */
  const id = computed(() => spec.value?.id ?? courseId)

  const bundle = useBundle(() => {
    if (combo.value) {
      const { sale_price, origin_price } = combo.value
      return { price: sale_price, original_price: origin_price }
    }
    const chosen = specChosen.value ? spec.value : undefined
    return chosen ?? info.value ?? { price: 0, original_price: 0 }
  })

  const ask = (request: Http) =>
    request<SaleAnswer>(apis.courseInfo, { id: courseId, sid: pid || 0, cid: cid || 0 })

  const load = useReload(
    async request => recordWithInfo(await ask(request)),
    (sale, isRenewal) => {
      const isFirst = !info.value
      info.value = sale.info
      specs.value = sale.composes ?? []
      if (specs.value.length) noteSpecs(sale.info.id, specs.value)
      const chosen = isRenewal && specChosen.value && specs.value.find(({ id }) => id === spec.value?.id)
      spec.value = chosen || specs.value[0]
      specChosen.value = !!chosen
      coupons.value = sale.coupons ?? []
      labels.value = sale.labels ?? []
      if (!isFirst) return
      reviews.value = sale.evaluations ?? []
      if (sale.info.buy_status) return
      if (sale.info.combo_status === 1) loadCombos($quiet)
      else if (sale.info.collocation_status === 1) bundle.load(getAddOns)
    },
  )

  async function getAddOns() {
    const addOns = await askForAddOns(apis.courseBinding, { id: id.value })
    if (addOns) noteAddOns(addOns)
    return addOns
  }

  const loadCombos = untilKnown(async request => {
    combos.value = recordOf(await request<{ lists?: Combo[] }>(apis.courseCombos, { id: id.value }))?.lists
    return !!combos.value
  })

  function chooseSpec(chosen: Spec) {
    load.touch()
    spec.value = chosen
    specChosen.value = true
    bundle.load(chosen.collocation_status === 1 ? getAddOns : undefined)
  }

  return {
    id,
    info,
    specs,
    spec,
    specChosen,
    combos,
    combo,
    coupons,
    labels,
    reviews,
    bundle,
    ask,
    load,
    loadCombos,
    chooseSpec,
  }
}
