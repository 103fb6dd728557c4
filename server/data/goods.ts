import { picture } from '../pictures'
import { atStart } from '../respond'

interface Spec {
  id: number
  name: string
  price: string
  cover_img: string
  inventory_num: number
  /** Whether buyers can choose this spec. 0: no, 1: yes */
  status: 0 | 1
  /** Ids of the add-ons that the page offers with this spec, instead of the product's own add-ons. */
  addOns?: number[]
}

/**
 * Several parts of a product that are sold together, like two books of three. A combo has its own id and price, but its
 * pieces come out of the product's stock.
 */
interface Combo {
  id: number
  title: string
  price: string
  original_price: string
  cover_img: string
  addOns?: number[]
}

export interface Product {
  id: number
  title: string
  subtitle: string
  cover_img: string
  price: string
  original_price: string
  label: string[]
  sold: number
  inventory_num: number
  /** Whether the shop still sells the product. 0: no, 1: yes */
  status: 0 | 1
  video_url?: string
  /** The discount on each piece, in yuan. The checkout takes it off the price. */
  promotion?: string
  specs: Spec[]
  combos: Combo[]
  /** Ids of the add-ons (other courses and products, from `addOns.ts`) that the page offers with the product. */
  addOns: number[]
}

export const product = (
  id: number,
  title: string,
  subtitle: string,
  cover: string,
  [price, original_price]: [string, string],
  rest: Partial<Product> = {},
): Product => ({
  id,
  title,
  subtitle,
  cover_img: picture('goods', cover),
  price,
  original_price,
  label: [],
  sold: 420,
  inventory_num: 200,
  status: 1,
  specs: [],
  combos: [],
  addOns: [],
  ...rest,
})

/** Books that have neither specs nor combos to choose from: title, subtitle, price and original price of each. */
const books = [
  ['基础护理学考点笔记', '划好重点的薄本子', '26.00', '39.00'],
  ['内科护理学考点笔记', '按系统整理，一病一页', '32.00', '48.00'],
  ['外科护理学考点笔记', '术前术后对照记忆', '32.00', '48.00'],
  ['妇产科护理考点笔记', '产程与用药一目了然', '28.00', '42.00'],
  ['儿科护理学考点笔记', '年龄与剂量速查', '28.00', '42.00'],
  ['急救护理流程折页', '抢救车旁也能看', '12.00', '18.00'],
  ['护理伦理与法规手册', '条文配案例', '16.80', '24.00'],
  ['历年真题纸质卷十套', '和考场一样的排版', '45.00', '68.00'],
  ['实践能力专项题集', '情景题逐题讲透', '29.90', '45.00'],
  ['专业实务专项题集', '易错题集中练', '29.90', '45.00'],
  ['心电图速读口袋卡', '二十种图形正反对照', '15.80', '22.00'],
  ['检验正常值速查尺', '抽拉式，一拉即得', '8.80', '12.00'],
  ['解剖填色练习册', '涂一遍就记住了', '22.00', '36.00'],
  ['药物剂量换算手册', '公式、例题和答案', '13.80', '20.00'],
  ['护士执业考前三十天', '一天一练的计划书', '38.00', '56.00'],
  ['主管护师冲刺讲义', '四科重点合订', '58.00', '88.00'],
  ['护理文书书写规范', '配真实病历范本', '24.00', '35.00'],
  ['老年护理学考点笔记', '新大纲新增内容', '26.00', '39.00'],
  ['精神护理学考点笔记', '症状对比表格', '26.00', '39.00'],
] as const

/** Packages made for a campaign, with a list of their contents. */
export const bundles = [
  {
    ...product(531, '双11限定刷题大礼包', '三样一起，从做题到记牢', '刷题\n大礼包', ['59.90', '113.00'], {
      sold: 318,
    }),
    contents: [
      { name: '历年真题纸质卷十套', price: '45.00' },
      { name: '专业实务专项题集', price: '29.90' },
      { name: '三色速记卡片', price: '36.00' },
    ],
  },
  {
    ...product(
      532,
      '双11限定年度一站通关大礼包',
      '一年要用的，一箱备齐',
      '一站通关\n大礼包',
      ['99.00', '188.00'],
      {
        sold: 205,
      },
    ),
    contents: [
      { name: '考点掌中宝', price: '29.90' },
      { name: '操作口袋书全套', price: '49.80' },
      { name: '主管护师冲刺讲义', price: '58.00' },
      { name: '备考手账本', price: '18.00' },
    ],
  },
]

export const goods = [
  product(
    501,
    '护士资格考试 考点掌中宝（随身版）',
    '口袋大小，随时翻看',
    '考点\n掌中宝',
    ['29.90', '49.90'],
    {
      label: ['新大纲', '双色印刷'],
      sold: 1460,
      inventory_num: 326,
      specs: [
        {
          id: 5011,
          name: '2027版',
          price: '29.90',
          cover_img: picture('goods', '掌中宝\n2027版'),
          inventory_num: 268,
          status: 1,
        },
        {
          id: 5014,
          name: '2026版（旧大纲）',
          price: '9.90',
          cover_img: picture('goods', '掌中宝\n2026版'),
          inventory_num: 0,
          status: 0,
        },
        {
          id: 5012,
          name: '2027版+索引贴',
          price: '35.80',
          cover_img: picture('goods', '掌中宝\n+索引贴'),
          inventory_num: 58,
          status: 1,
          addOns: [4],
        },
      ],
      addOns: [1, 3],
    },
  ),
  product(502, '护理三基训练 三色速记卡片（120张）', '一张一个考点', '三色\n速记卡', ['36.00', '58.00'], {
    sold: 1150,
    promotion: '3.00',
    specs: [{ id: 5021, name: '120张', price: '36.00', cover_img: '', inventory_num: 0, status: 1 }],
  }),
  product(
    503,
    '护理操作口袋书（基础/急救/专科）',
    '五十项操作，步骤图解',
    '操作\n口袋书',
    ['19.80', '29.80'],
    {
      label: ['图解'],
      sold: 840,
      combos: [
        {
          id: 5031,
          title: '基础+急救 两本',
          price: '36.80',
          original_price: '59.60',
          cover_img: picture('goods', '口袋书\n两本装'),
          addOns: [3],
        },
        {
          id: 5032,
          title: '全套三本',
          price: '49.80',
          original_price: '89.40',
          cover_img: picture('goods', '口袋书\n全套'),
        },
      ],
      addOns: [1, 4],
    },
  ),
  product(504, '备考手账本（100天计划）', '每天一页，看得见的进步', '备考\n手账本', ['18.00', '26.00'], {
    sold: 530,
    addOns: [2, 4],
  }),
  product(
    4,
    '考前冲刺密卷（纸质版，一套三份）',
    '可多套购买，和同事一起练',
    '冲刺\n密卷',
    ['15.00', '0.00'],
    {
      label: ['可多套购买'],
    },
  ),
  product(505, '护士资格考试 考点掌中宝（2025版）', '已有新版', '掌中宝\n2025版', ['19.90', '39.90'], {
    status: 0,
  }),
  product(506, '八色考点荧光笔', '重点分得更细', '八色\n荧光笔', ['12.90', '18.00'], { inventory_num: 0 }),
  ...books.map(([title, subtitle, price, original_price], i) =>
    product(511 + i, title, subtitle, title, [price, original_price], {
      sold: 90 + ((i * 137) % 900),
      // Books on internal medicine also show a sample lecture.
      video_url: title.startsWith('内科') ? '/files/media/lesson.webm' : undefined,
    }),
  ),
  ...bundles.map(({ contents, ...bundle }) => bundle),
]

export const productOf = (id: unknown) => goods.find(product => product.id === Number(id))

/** A product with the fields that lists of products show. */
export function goodsCard(id: number) {
  const { title, subtitle, cover_img, price, original_price, label, sold } = productOf(id)!
  return { id, title, subtitle, cover_img, price, original_price, label, sale_num: sold }
}

/** The products that are recommended outside the shop, for example on the home tab. */
export const goodsCards = [501, 502, 503, 504].map(goodsCard)

/** How many pieces have been ordered, by the id of the product or spec. */
const taken = new Map<number, number>()
atStart(() => taken.clear())

export const stockOf = ({ id, inventory_num }: Pick<Product, 'id' | 'inventory_num'>) =>
  inventory_num - (taken.get(id) ?? 0)

/** What can be ordered: a product, one of its specs or one of its combos. */
export interface Offer {
  /** Id of the product or combo. */
  id: number
  product: Product
  spec?: Spec
  title: string
  cover_img: string
  price: string
  original_price: string
  addOns: number[]
}

/**
 * Finds the product, spec or combo that a request wants to order. Undefined if the id is unknown, or if the product
 * doesn't have this spec.
 */
export function offerOf(id: unknown, spec_id?: unknown): Offer | undefined {
  const wanted = Number(id)
  for (const product of goods) {
    const combo = product.combos.find(combo => combo.id === wanted)
    if (combo) {
      const { title, addOns = [], ...prices } = combo
      return { ...prices, product, title: `${product.title} ${title}`, addOns }
    }
    if (product.id !== wanted) continue
    const spec = product.specs.find(spec => spec.id === Number(spec_id))
    if (Number(spec_id) && !spec) return undefined
    const { title, original_price } = product
    return {
      id: wanted,
      product,
      spec,
      title,
      original_price,
      cover_img: spec?.cover_img || product.cover_img,
      price: spec?.price ?? product.price,
      addOns: spec?.addOns ?? product.addOns,
    }
  }
  return undefined
}

/** Sets pieces aside for an order. Returns a function that puts them back, or undefined when they can't be sold. */
export function takeStock({ product, spec }: Offer, num = 1): (() => void) | undefined {
  // An order reduces the product's stock, and also the stock of the chosen spec if that has one of its own.
  const stocks = spec?.inventory_num ? [product, spec] : [product]
  if (!product.status || spec?.status === 0 || stocks.some(stock => stockOf(stock) < num)) return undefined
  const move = (by: number) => {
    for (const { id } of stocks) taken.set(id, (taken.get(id) ?? 0) + by)
  }
  move(num)
  return () => move(-num)
}

/** Postage to an address, in cents. */
export const freightTo = ({ province }: { province: string }) => (province === '江苏省' ? 0 : 800)
