import { goods, type Product } from './goods'
import { type MallItem, mallCategories } from './mallItems'

/** A filter for a list of products, like the price range. The user chooses one of its options. */
interface Group<Item> {
  name: string
  field: string
  options: [title: string, fits: (item: Item) => boolean][]
}

const costs =
  (least: number, most = Number.POSITIVE_INFINITY) =>
  (item: Product) =>
    Number(item.price) >= least && Number(item.price) < most

const inStock: Group<Product> = {
  name: '库存',
  field: 'stock',
  options: [['仅看有货', ({ inventory_num }) => inventory_num > 0]],
}

export const mallGroups: Group<MallItem>[] = [
  {
    name: '兑换方式',
    field: 'pay_way',
    options: [
      ['纯积分', ({ price }) => !Number(price)],
      ['积分+现金', ({ score, price }) => score > 0 && Number(price) > 0],
      ['现金购买', ({ score }) => !score],
    ],
  },
  {
    name: '商品分类',
    field: 'cid',
    options: mallCategories.map(({ id, name }) => [name, ({ category }) => category === id]),
  },
  inStock,
]

export const goodsGroups: Group<Product>[] = [
  {
    name: '价格区间',
    field: 'price_range',
    options: [
      ['20元以下', costs(0, 20)],
      ['20-40元', costs(20, 40)],
      ['40元以上', costs(40)],
    ],
  },
  inStock,
]

/**
 * Converts filters to the data that the server sends to the app. When the user chooses an option, the app sends the
 * option's `id` back, and `select` applies it.
 */
export const panelOf = <Item>(groups: Group<Item>[]) =>
  groups.map(({ name, field, options }) => ({
    name,
    field,
    items: options.map(([title], i) => ({ id: i + 1, title })),
  }))

/**
 * Filters and sorts a list of products. `sort` is the order. 0: the shop's own, 1: most sold first, 2: most expensive
 * first. If `sort_val` is 1, the order is turned round.
 */
export function select<Item extends Product>(
  items: Item[],
  groups: Group<Item>[],
  { sort, sort_val, keyword = '', ...fields }: Record<string, any>,
): Item[] {
  const chosen = groups.map(({ field, options }) => options[Number(fields[field]) - 1])
  const found = items.filter(
    item =>
      item.status &&
      `${item.title}${item.subtitle}`.includes(String(keyword).trim()) &&
      chosen.every(option => !option || option[1](item)),
  )
  // An item can cost points as well as money. To compare prices, a point counts as a cent.
  const worth = (item: Item) => Number(item.price) + ('score' in item ? Number(item.score) / 100 : 0)
  const rank = [undefined, (item: Item) => item.sold, worth][Number(sort)]
  if (rank) found.sort((one, other) => rank(other) - rank(one))
  return Number(sort_val) ? found.reverse() : found
}

export const goodsOnSale = (fields: Record<string, any> = {}) => select(goods, goodsGroups, fields)
