import { computed, ref } from 'vue'
import type { CouponItem } from '@/modules/coupons/coupons'
import type { Review, ReviewLabel } from '@/modules/sale/ReviewList.vue'
import type { SaleChoice } from '@/modules/sale/SpecSheet.vue'
import { askForAddOns, useBundle } from '@/modules/sale/useBundle'
import { apis, type Http, recordWithInfo } from '@/request/api'
import { useReload } from '@/request/reload'

type Money = string | number

interface ProductDetail {
  title: string
  label?: string[]
  feature: string
  price: Money
  original_price: Money
  cover_img: string
  banner?: string[]
  video_url?: string
  newest?: string[]
  sale_num: number
  virtual_sale_num: number
  su_type: number
  su_desc: string
  evaluation_num: number
  content: string
  /** 0: no longer for sale */
  status: number
  inventory_num: number
}

/**
 * Several parts of a product that are sold together, like two books of three. To order them, the app sends the combo's
 * id, not the product's.
 */
interface Combo {
  id: number
  title: string
  price: Money
  original_price: Money
  cover_img: string
}

interface ProductAnswer {
  info: ProductDetail
  specs?: SaleChoice[]
  composes?: Combo[]
  coupons?: CouponItem[]
  labels?: ReviewLabel[]
  evaluations?: Review[]
}

/**
 * The data of a product's page, with the chosen spec (a variant) or combo (a set of several pieces). A product with
 * specs offers no combos.
 */
export function useProduct(productId: string) {
  const product = ref<ProductAnswer>()
  const spec = ref<SaleChoice>()
  const combo = ref<Combo>()

  const specs = computed(() => product.value?.specs ?? [])
  const combos = computed(() => (specs.value.length ? [] : (product.value?.composes ?? [])))

  /**
   * The id that an order names. A combo has an id of its own. For a spec, the order names the product and sends the
   * id of this spec in another field.
   */
  const id = computed(() => combo.value?.id ?? productId)
  const prices = computed(() => combo.value ?? product.value?.info ?? { price: 0, original_price: 0 })
  const bundle = useBundle(() => prices.value)

  const getAddOns = (spec_id?: number) => askForAddOns(apis.productBinding, { id: id.value, spec_id })

  let productAddOns: ReturnType<typeof getAddOns> | undefined

  /** Loads the product's add-ons only once. After a failure, the next call tries again. */
  async function getProductAddOns() {
    productAddOns ??= getAddOns()
    const items = await productAddOns
    if (!items) productAddOns = undefined
    return items
  }

  const ask = (request: Http) => request<ProductAnswer>(apis.productInfo, { id: productId })

  const load = useReload(
    async request => {
      getProductAddOns()
      return recordWithInfo(await ask(request))
    },
    (answer, isRenewal) => {
      product.value = answer
      if (!isRenewal) bundle.load(getProductAddOns)
      spec.value = specs.value.find(({ id }) => id === spec.value?.id)
      combo.value = combos.value.find(({ id }) => id === combo.value?.id)
    },
    { once: true },
  )

  function chooseSpec(chosen: SaleChoice) {
    spec.value = chosen
    // A spec without add-ons of its own gets those of the product.
    bundle.load(async () => {
      const items = await getAddOns(chosen.id)
      return items?.length === 0 ? getProductAddOns() : items
    })
  }

  function chooseCombo(chosen: Combo) {
    combo.value = chosen
    bundle.load(getAddOns)
  }

  return { product, specs, spec, combos, combo, id, prices, bundle, ask, load, chooseSpec, chooseCombo }
}
