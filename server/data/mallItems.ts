import { type Offer, type Product, product, stockOf, takeStock } from './goods'
import { inCents } from './money'

type MallSpec = Product['specs'][number] & { score: number }

/** A product that costs points, money or both. */
export interface MallItem extends Product {
  score: number
  category: number
  /** The postage in yuan. */
  freight: string
  /** How many pieces of a limited item were on sale at first. 0: the item isn't limited */
  limited: number
  /** The badge that marks the item in lists. 0: none, 1: new, 2: hot */
  badge_type: 0 | 1 | 2
  specs: MallSpec[]
}

export const mallCategories = ['学习文具', '护士用品', '图书图谱', '生活好物'].map((name, i) => ({
  id: i + 1,
  name,
}))

type Prices = [score: number, price: string, original_price: string]

const item = (
  id: number,
  category: number,
  title: string,
  subtitle: string,
  cover: string,
  [score, ...prices]: Prices,
  rest: Partial<MallItem> = {},
): MallItem => ({
  ...product(id, title, subtitle, cover, prices),
  score,
  category,
  freight: '0.00',
  limited: 0,
  badge_type: 0,
  specs: [],
  ...rest,
})

const spec = (
  id: number,
  name: string,
  score: number,
  price: string,
  inventory_num = 60,
  status: 0 | 1 = 1,
): MallSpec => ({ id, name, score, price, cover_img: '', inventory_num, status })

/** What the points mall sells. */
export const mallItems = [
  item(801, 2, '护士专用防水胸表', '夜光指针，可挂可别', '防水\n胸表', [0, '29.00', '49.00'], {
    sold: 1320,
    label: ['包邮'],
    badge_type: 2,
    addOns: [1, 3],
  }),
  item(821, 1, '考点便签贴（6本装）', '按科目分色，贴哪记哪', '考点\n便签贴', [300, '0.00', '12.90'], {
    sold: 960,
    label: ['纯积分', '包邮'],
    badge_type: 2,
  }),
  item(822, 2, '不锈钢护士剪刀', '圆头安全，可高温消毒', '护士\n剪刀', [300, '5.00', '25.00'], {
    sold: 418,
    label: ['积分+现金'],
    badge_type: 1,
  }),
  item(823, 2, '听诊器名牌扣', '科室里一眼认出自己的', '听诊器\n名牌扣', [200, '6.00', '29.90'], {
    sold: 275,
    label: ['可刻字'],
    addOns: [1, 3],
    specs: [
      spec(8231, '樱花粉', 200, '6.00', 88),
      spec(8232, '天空蓝（停产）', 200, '6.00', 0, 0),
      spec(8233, '薄荷绿', 200, '6.00', 0),
      spec(8234, '刻字款', 0, '19.90', 40),
      spec(8235, '迷你款', 260, '0.00', 25),
    ],
  }),
  item(802, 1, '备考打卡本（100天）', '每天一页，看得见的进步', '备考\n打卡本', [0, '12.90', '19.90'], {
    sold: 2077,
    label: ['热销'],
  }),
  item(803, 1, '六色考点荧光笔', '重点一眼看见', '六色\n荧光笔', [0, '9.90', '15.00'], { sold: 864 }),
  item(
    804,
    2,
    '护理操作练习包 静脉穿刺模拟手臂（含耗材，可反复使用）',
    '在家也能练手感',
    '穿刺\n练习包',
    [0, '168.00', '239.00'],
    { sold: 96, label: ['包邮'], addOns: [1] },
  ),
  item(805, 3, '解剖图谱挂图（8张）', '防水覆膜，可反复擦写', '解剖\n挂图', [0, '36.00', '58.00'], {
    sold: 412,
    freight: '10.00',
  }),
  item(824, 4, '护士节限定帆布包', '装得下一本教材和一件白大褂', '限定\n帆布包', [500, '9.90', '39.00'], {
    sold: 152,
    label: ['限量'],
    limited: 200,
    inventory_num: 48,
    specs: [spec(8241, '米白（已停产）', 500, '9.90', 0, 0), spec(8242, '浅粉', 500, '9.90', 48)],
  }),
  item(825, 4, '备考加油马克杯', '杯底有一句话留给你', '加油\n马克杯', [680, '0.00', '35.00'], {
    sold: 500,
    label: ['纯积分'],
    limited: 500,
    inventory_num: 0,
  }),
  item(806, 2, '听诊器收纳盒', '防压防尘，带姓名贴', '听诊器\n收纳盒', [0, '25.00', '39.00'], { sold: 530 }),
  item(807, 4, '夜班保温杯', '倒满热水，天亮还是温的', '夜班\n保温杯', [0, '49.00', '79.00'], {
    sold: 1188,
    label: ['包邮'],
  }),
  item(826, 3, '生理学思维导图（折页）', '一张纸理清一个系统', '生理\n导图', [150, '0.00', '9.90'], {
    sold: 733,
    label: ['纯积分'],
  }),
  item(808, 3, '三基口袋书', '基础理论、知识、技能', '三基\n口袋书', [0, '15.00', '25.00'], { sold: 743 }),
  item(809, 2, '护士鞋 软底防滑', '站一天也不累脚', '软底\n护士鞋', [0, '89.00', '129.00'], {
    sold: 651,
    label: ['包邮', '可换码'],
    specs: ['36码', '37码', '38码', '39码'].map((name, i) => spec(8091 + i, name, 0, '89.00')),
  }),
  item(827, 1, '错题便携夹板', '站着也能写', '错题\n夹板', [120, '8.80', '22.00'], { sold: 204 }),
  item(810, 2, '心电图测量尺', '走纸速度、心率一量便知', '心电图\n测量尺', [0, '6.90', '9.90'], {
    sold: 2945,
    promotion: '1.00',
    video_url: '/files/media/ecg.webm',
  }),
  item(811, 1, '错题活页本', '可拆可加，按章节归类', '错题\n活页本', [0, '18.80', '26.00'], { sold: 387 }),
  item(828, 4, '午休颈枕', '值班室里睡个好觉', '午休\n颈枕', [400, '19.00', '59.00'], { sold: 318 }),
  item(812, 4, '考前减压香薰贴', '淡淡的柑橘香', '减压\n香薰贴', [0, '16.00', '22.00'], {
    sold: 158,
    label: ['新品'],
    badge_type: 1,
  }),
  item(829, 1, '2027备考台历', '考试日程已经标好', '备考\n台历', [260, '0.00', '18.00'], { sold: 1042 }),
  item(830, 3, '药理学速查卡（80张）', '一药一卡，正反两面', '药理\n速查卡', [200, '12.00', '36.00'], {
    sold: 566,
  }),
  item(831, 2, '医用手电笔', '看瞳孔用的暖白光', '医用\n手电笔', [180, '9.00', '28.00'], { sold: 877 }),
  item(832, 4, '护手霜（三支装）', '一天洗手三十次的人需要它', '护手霜\n三支装', [350, '0.00', '29.90'], {
    sold: 1290,
  }),
  item(833, 2, '卡通工牌卡套', '伸缩扣，不缠线', '工牌\n卡套', [90, '0.00', '8.00'], { sold: 1615 }),
  item(834, 3, '护理文书书写范例', '照着写不出错', '文书\n范例', [0, '22.00', '32.00'], { sold: 139 }),
  item(835, 1, '考试专用2B铅笔套装', '机考年代的纪念', '2B\n铅笔', [50, '0.00', '6.00'], { status: 0 }),
]

/** An item with the fields that lists of the points mall show. */
export function mallCard(item: MallItem) {
  const { id, title, subtitle, cover_img, score, price, original_price, label, badge_type, limited } = item
  const left = stockOf(item)
  return {
    id,
    title,
    subtitle,
    cover_img,
    score,
    price,
    original_price,
    label,
    badge_type,
    sale_num: item.sold,
    virtual_sale_num: 0,
    sham_num: limited,
    sham_rate: limited ? Math.round((100 * (limited - left)) / limited) : 0,
    buy_num: left,
  }
}

export interface MallOffer extends Offer {
  product: MallItem
  spec?: MallSpec
  score: number
}

/**
 * Finds the item that a request wants to order, and its spec (a variant, like the colour) if it names one. Undefined if
 * the item is unknown or doesn't have that spec.
 */
export function mallOfferOf(id: unknown, spec_id?: unknown): MallOffer | undefined {
  const item = mallItems.find(item => item.id === Number(id))
  const spec = item?.specs.find(spec => spec.id === Number(spec_id))
  if (!item || (Number(spec_id) && !spec)) return undefined
  const { title, original_price, addOns } = item
  return {
    id: item.id,
    product: item,
    spec,
    title,
    original_price,
    addOns,
    cover_img: spec?.cover_img || item.cover_img,
    score: spec?.score ?? item.score,
    price: spec?.price ?? item.price,
  }
}

/** What `num` pieces cost. `score` is the price in points; the other amounts are money, in cents. */
export const mallPrice = ({ score, price, product: { promotion, freight } }: MallOffer, num = 1) => ({
  score: num * score,
  total: num * inCents(price),
  promotion: num * inCents(promotion),
  /** The postage is the same for any number of pieces. */
  freight: inCents(freight),
})

/**
 * Sets pieces of an item aside for an order, as `takeStock` does. But here, a spec (a variant of the item) counts as
 * sold out if it has no stock of its own.
 */
export const takeMallStock = (offer: MallOffer, num = 1) =>
  offer.spec && !stockOf(offer.spec) ? undefined : takeStock(offer, num)
