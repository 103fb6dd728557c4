import { computed, reactive, ref } from 'vue'
import { $quiet, recordOf } from '@/request/api'
import { onRetry } from '@/runtime/page'
import { briefly } from '@/utils/clock'
import { type Amount, fixedAdd, isOldPrice } from '@/utils/money'

/** Something recommended beside what is on sale. */
export interface AddOnItem {
  id: number
  title: string
  subtitle?: string
  cover_img: string
  price: Amount
  original_price: Amount
  label?: string[]
  course_id?: number
  /** Set for a physical product. */
  goods_id?: number
  spec_id?: number
  spec_name?: string
  /** Ticked. Not sent by the server. */
  selected?: boolean
}

/** Gives nothing if no answer came. */
type AskAddOns = () => Promise<AddOnItem[] | undefined>

/** What a path answers. Nobody is led away or told of it: who is refused add-ons has none. */
export async function askForAddOns(path: string, fields: { id: string | number; spec_id?: number }) {
  const res = await $quiet<{ lists?: AddOnItem[] }>(path, fields)
  return res && (recordOf(res)?.lists ?? [])
}

interface Prices {
  price: Amount
  original_price: Amount
}

/** What is bought together: the thing on sale, whose prices `basePrices` gives, and the ticked add-ons. */
export function useBundle(basePrices: () => Prices) {
  const items = ref<AddOnItem[]>([])
  const loading = ref(false)
  /** The add-ons didn't come. */
  const failed = ref(false)
  let asked: AskAddOns | undefined
  let loads = 0

  /** The add-ons of another choice: the old ones go at once, the new ones come ticked. An older choice's are dropped. */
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
    // Nobody has to wait for them to buy.
    show(await briefly(coming))
    show(await coming)
  }

  const again = () => load(asked)
  onRetry(() => {
    if (failed.value) again()
  })

  const ticked = computed(() => items.value.filter(item => item.selected))
  /** An add-on without an old price cost the same before. */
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
    /** Joined by "," as the checkout takes them. */
    ids: computed(() => ticked.value.map(({ id }) => id).join(',')),
    count: computed(() => 1 + ticked.value.length),
    total: computed(() => sum('price')),
    /** Nothing where the thing itself has no old price. */
    originalTotal: computed(() =>
      isOldPrice(basePrices().original_price) ? sum('original_price') : undefined,
    ),
  })
}
