/*
 * Gives the sample user a history of shop orders when the server starts. A table describes each
 * order by its state, its age in days and its lines. The start callback derives ids, times, sums
 * and delivery from these few values and passes each full order to `addOrder`. Ids count down
 * along the table, so its rows must stay sorted by age.
 */
import { atStart } from '../respond'
import { sampleUser } from '../users'
import { addressesOf } from './addresses'
import { pastTime } from './dates'
import { freightTo, offerOf } from './goods'
import { lineOf } from './goodsOrders'
import { mallOfferOf } from './mallItems'
import { inCents } from './money'
import { addOrder, type OrderState, type ShopLine, type ShopOrder } from './shopOrders'

const day = 86_400

/**
 * The `!` hides a missing offer from the type checker, so the ids in the table must exist among
 * the goods.
 */
const goodsLine = (id: number, spec_id?: number, num?: number) => lineOf(offerOf(id, spec_id)!, num)

/** An item of the points mall that costs points as well as money. */
const scissors = (): ShopLine => ({ ...lineOf(mallOfferOf(822)!), score: 300 })

interface PastOrder extends Partial<Pick<ShopOrder, 'afterSales' | 'remark' | 'shop' | 'score'>> {
  state: OrderState
  /**
   * Age of the order in days. A sent order needs at least 2, because its parcel is picked up on
   * the day after the order.
   */
  days: number
  lines: ShopLine[]
  /** How many of the order's items the user has reviewed. */
  reviewed?: number
}

/** What the sample user has ordered before today, the newest first. */
const past = (): PastOrder[] => [
  { state: 'paid', days: 1, lines: [goodsLine(501, 5011)], remark: '请放科室前台，谢谢' },
  { state: 'sent', days: 2, lines: [goodsLine(502, 5021), goodsLine(503), goodsLine(504)] },
  { state: 'paid', days: 3, lines: [scissors()], shop: 'mall', score: 300 },
  {
    state: 'sent',
    days: 4,
    lines: [goodsLine(5032)],
    afterSales: { reason: '价格变化', explain: '降价了', refused: '商品不在七天价保范围内' },
  },
  { state: 'received', days: 9, lines: [goodsLine(503)] },
  {
    state: 'received',
    days: 12,
    lines: [goodsLine(501, 5012), goodsLine(502, 5021), goodsLine(504), goodsLine(4, undefined, 3)],
  },
  {
    state: 'asked',
    days: 15,
    lines: [goodsLine(504)],
    afterSales: { reason: '发错货', explain: '颜色不对' },
  },
  {
    state: 'returning',
    days: 18,
    lines: [goodsLine(502, 5021)],
    afterSales: { reason: '商品损坏/包装脏污', explain: '盒子压坏了，有几张卡片折了角' },
  },
  { state: 'refunding', days: 21, lines: [goodsLine(4, undefined, 2)], afterSales: { reason: '买错了' } },
  { state: 'cancelled', days: 24, lines: [goodsLine(501, 5012)] },
  { state: 'refunded', days: 33, lines: [goodsLine(5031)], afterSales: { reason: '不想要了' } },
  {
    state: 'returned',
    days: 41,
    lines: [goodsLine(503)],
    afterSales: {
      reason: '质量问题',
      explain: '有两页没有印上',
      parcel: { carrier: '顺丰速运', no: 'SF1408823017655', time: 0 },
    },
  },
  { state: 'received', days: 52, lines: [goodsLine(504)], reviewed: 1 },
  { state: 'received', days: 66, lines: [goodsLine(4, undefined, 5)], reviewed: 1 },
  { state: 'cancelled', days: 80, lines: [goodsLine(504), goodsLine(503)] },
  { state: 'received', days: 97, lines: [goodsLine(501, 5011), goodsLine(503)], reviewed: 1 },
  { state: 'received', days: 120, lines: [goodsLine(502, 5021)], reviewed: 1 },
  { state: 'cancelled', days: 151, lines: [goodsLine(501, 5011)] },
]

const secondsOf = (time: string | Date) => Math.floor(new Date(time).getTime() / 1000)

/** The time at which the carrier picks up an order's parcel: in the afternoon of the day after the order. */
function pickUp(ordered: number): number {
  // This `day` is a date and hides the outer constant, which is a number of seconds.
  const day = new Date(1000 * ordered)
  // A date past the end of the month rolls over into the next one. The remainders vary the time
  // from 16:00:00 to 16:59:46, yet the same order time gives the same result.
  return secondsOf(
    new Date(day.getFullYear(), day.getMonth(), day.getDate() + 1, 16, ordered % 60, ordered % 47),
  )
}

/**
 * Orders in these states get no `delivery`.
 */
const notSent: OrderState[] = ['paid', 'cancelled', 'refunding', 'refunded']

atStart(() => {
  const address = addressesOf(sampleUser)[0]!
  for (const [i, { state, days, lines, reviewed = 0, afterSales, ...rest }] of past().entries()) {
    // With the `T`, the text has the standard date format, which is read as local time.
    const create_time = secondsOf(pastTime(days).replace(' ', 'T'))
    const total = lines.reduce((sum, { price, num }) => sum + num * inCents(price), 0)
    const promotion = lines.reduce((sum, line) => sum + line.num * inCents(line.promotion_money), 0)
    const freight = freightTo(address)
    // The parcel's time depends on the order's, so it replaces the 0 from the table: five days
    // after the order.
    const parcel = afterSales?.parcel && { ...afterSales.parcel, time: create_time + 5 * day }
    // The newest order gets 80100, the one after it 80099.
    const id = 80_100 - i
    // `rest` comes after the defaults, so that a row can replace `shop` and `remark`, but before
    // the derived fields, which it can't override.
    const order = addOrder({
      shop: 'goods',
      remark: '',
      ...rest,
      id,
      user: sampleUser,
      state,
      lines,
      address,
      basket: {
        total,
        promotion,
        vip: 0,
        freight,
        coupons: { used: [], money: 0 },
        deliver: () => {},
      },
      points: 0,
      balance: 0,
      coins: 0,
      due: total - promotion + freight,
      create_time,
      pay_time: state === 'cancelled' ? undefined : create_time + 40,
      delivery: notSent.includes(state)
        ? undefined
        : { carrier: '中通快递', no: `7543${id}82`, time: pickUp(create_time) },
      afterSales: afterSales && { ...afterSales, parcel },
      release: () => {},
    })
    // Marks lines from the front: with two lines and `reviewed` 1, only the first is marked, and
    // the order gets no `evaluation_time`.
    for (const line of order.lines.slice(0, reviewed)) line.reviewed = true
    if (reviewed === lines.length) order.evaluation_time = create_time + 6 * day
  }
})
