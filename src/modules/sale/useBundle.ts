import { computed, reactive, ref } from 'vue'
import { $quiet, recordOf } from '@/request/api'
import { onRetry } from '@/runtime/page'
import { briefly } from '@/utils/clock'
import { type Amount, fixedAdd, isOldPrice } from '@/utils/money'

/** A product that a sale page recommends to buy along with its own product. */
export interface AddOnItem {
  id: number
  title: string
  subtitle?: string
  cover_img: string
  price: Amount
  original_price: Amount
  label?: string[]
  course_id?: number
  /** The id of a physical product. A course has a `course_id` instead. */
  goods_id?: number
  spec_id?: number
  spec_name?: string
  /** Whether the product is ticked. Set by the app, not by the server. */
  selected?: boolean
}

/** Loads the add-ons. Resolves to `undefined` if the server didn't answer. */
type AskAddOns = () => Promise<AddOnItem[] | undefined>

/** Loads add-ons from `path` without messages to the user. If the server refuses, the list is empty. */
export async function askForAddOns(path: string, fields: { id: string | number; spec_id?: number }) {
  const res = await $quiet<{ lists?: AddOnItem[] }>(path, fields)
  return res && (recordOf(res)?.lists ?? [])
}

interface Prices {
  price: Amount
  original_price: Amount
}

/**
 * The product on sale and the ticked add-ons, which are bought together. `basePrices` returns the product's own prices.
 */
export function useBundle(basePrices: () => Prices) {
  const items = ref<AddOnItem[]>([])
  const loading = ref(false)
  /** Whether the add-ons failed to load in time. The page then offers to try again. */
  const failed = ref(false)
  let asked: AskAddOns | undefined
  let loads = 0

  /**
   * Loads the add-ons for what the user has chosen now, like a version of the product. The old add-ons disappear at
   * once, the new ones are ticked when they come. If add-ons for an earlier choice come late, they are dropped.
   */
  async function load(ask?: AskAddOns) {
    const mine = ++loads
    asked = ask
    items.value = []
    loading.value = !!ask
    failed.value = false
    if (!ask) return
    const show = (answer?: AddOnItem[]) => {
      if (mine !== loads) return
      loading.value = false
      failed.value = !answer
      items.value = (answer ?? []).map(item => ({ ...item, selected: true }))
    }
    const coming = ask()
    // If the server takes longer than 5 s to send the add-ons, `loading` ends, so that the user can already buy the
    // product without them. When the add-ons come after all, they are shown.
    show(await briefly(coming))
    show(await coming)
  }

  const again = () => load(asked)
  onRetry(() => {
    if (failed.value) again()
  })

  const ticked = computed(() => items.value.filter(item => item.selected))
  /** Adds up the current or the old prices. An add-on without an old price counts with its current price. */
  const sum = (name: keyof Prices) =>
    [basePrices(), ...ticked.value].reduce(
      (total, item) => fixedAdd(total, Number(item[name]) || item.price || 0),
      '0',
    )

  return reactive({
    items,
    loading,
    failed,
    load,
    again,
    toggle: (item: AddOnItem) => {
      item.selected = !item.selected
    },
    /** The ids of the ticked add-ons, joined by ",", as the checkout expects them. */
    ids: computed(() => ticked.value.map(({ id }) => id).join(',')),
    count: computed(() => 1 + ticked.value.length),
    total: computed(() => sum('price')),
    /**
     * The old prices of the product and the ticked add-ons, added up. Undefined if the product itself has no old price.
     */
    originalTotal: computed(() =>
      isOldPrice(basePrices().original_price) ? sum('original_price') : undefined,
    ),
  })
}
