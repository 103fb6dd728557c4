import { computed, ref } from 'vue'
import { type Amount, fixedAdd } from '@/utils/money'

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

interface Prices {
  price: Amount
  original_price: Amount
}

/** What is bought together: the thing on sale, whose prices `basePrices` gives, and the ticked add-ons. */
export function useBundle(basePrices: () => Prices) {
  const items = ref<AddOnItem[]>([])
  const loading = ref(false)
  let loads = 0

  /** The add-ons of another choice: the old ones go at once, the new ones come ticked. A late answer is dropped. */
  async function load(request?: Promise<AddOnItem[] | undefined>) {
    const mine = ++loads
    items.value = []
    loading.value = !!request
    const answer = await request
    if (mine !== loads) return
    loading.value = false
    items.value = (answer ?? []).map(item => ({ ...item, selected: true }))
  }

  const ticked = computed(() => items.value.filter(item => item.selected))
  const sum = (name: keyof Prices) =>
    computed(() =>
      ticked.value.reduce((total, item) => fixedAdd(total, item[name]), fixedAdd(0, basePrices()[name])),
    )

  return {
    items,
    loading,
    load,
    toggle: (item: AddOnItem) => {
      item.selected = !item.selected
    },
    /** Joined by "," as the checkout takes them. */
    ids: computed(() => ticked.value.map(({ id }) => id).join(',')),
    count: computed(() => 1 + ticked.value.length),
    total: sum('price'),
    originalTotal: sum('original_price'),
  }
}
