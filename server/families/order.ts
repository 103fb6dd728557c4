/*
 * Serves shop orders once they exist: the list with its tabs, the details, and the steps from
 * cancelling or receiving an order to reviewing, returning or deleting it. `states` translates an
 * order's `state` into the codes and names that are sent. `answerOrder` looks the order up for the
 * user first, so its callbacks run only with an existing order and then decide whether the state
 * allows the step. A return goes through `order/refund_action` and later `order/refund_no`, which
 * requires the state `returning`.
 */
import {
  askForRefund,
  carriers,
  refundAmount,
  refundKind,
  remindOfDelivery,
  returnAddress,
  sendBack,
  traceOf,
} from '../data/afterSales'
import { timeText } from '../data/dates'
import { confirmReward } from '../data/earnings'
import { inCents, inYuan } from '../data/money'
import { answer, type Call, type Envelope, pageOf, refuse, success } from '../respond'
import '../data/pastOrders'
import { reviewLabels, writeReview } from '../data/reviews'
import {
  cancelOrder,
  lineRecord,
  linesToReview,
  type OrderState,
  priceRecord,
  removeOrder,
  reviewLine,
  type ShopOrder,
  shopOrderOf,
  shopOrdersOf,
} from '../data/shopOrders'

/**
 * Orders keep their times in Unix seconds, while `timeText` is given milliseconds. A missing time
 * becomes empty text.
 */
const timeOf = (seconds?: number) => (seconds ? timeText(1000 * seconds) : '')

/**
 * The five after-sales states share status 5 and differ only in `refund_status` and name. The
 * `Record` type makes the compiler demand an entry for every new state.
 */
const states: Record<OrderState, { status: number; refund_status?: number; name: string }> = {
  open: { status: 0, name: '待付款' },
  paid: { status: 1, name: '待发货' },
  sent: { status: 2, name: '待收货' },
  received: { status: 3, name: '已完成' },
  cancelled: { status: 4, name: '已取消' },
  refunding: { status: 5, refund_status: 0, name: '退款中' },
  refunded: { status: 5, refund_status: 1, name: '已退款' },
  asked: { status: 5, refund_status: 2, name: '待审核' },
  returning: { status: 5, refund_status: 3, name: '退货中' },
  returned: { status: 5, refund_status: 4, name: '已退货' },
}

const toReview = (order: ShopOrder) => linesToReview(order).length > 0

/**
 * The `type` numbers are filter codes, not statuses: tab 10 holds open orders, whose status is 0.
 * Tabs overlap, so an order that awaits a review counts under both 0 and 30.
 */
const tabs: { type: number; name: string; holds: (order: ShopOrder) => boolean }[] = [
  { type: 0, name: '全部', holds: () => true },
  { type: 10, name: '待付款', holds: ({ state }) => state === 'open' },
  { type: 11, name: '待发货', holds: ({ state }) => state === 'paid' },
  { type: 12, name: '待收货', holds: ({ state }) => state === 'sent' },
  { type: 30, name: '待评价', holds: toReview },
  { type: 50, name: '售后', holds: ({ state }) => states[state].status === 5 },
]

answer(
  'order/index',
  ({ user, fields }) => {
    const orders = shopOrdersOf(user)
    const { keyword = '', type = 0 } = fields
    // An unknown `type` finds no tab, and `tab?.holds` then lets no order through, so the list is
    // empty.
    const tab = tabs.find(tab => tab.type === Number(type))
    // One match in the order number or in any line's title is enough. An empty keyword is part of
    // every text and so filters nothing.
    const found = orders.filter(
      order =>
        tab?.holds(order) &&
        [order.order_no, ...order.lines.map(({ title }) => title)].some(text => text.includes(keyword)),
    )
    // The tabs count all of the user's orders, so their numbers don't change with the keyword or
    // the chosen tab.
    return success({
      types: tabs.map(({ type, name, holds }) => ({ type, name, num: orders.filter(holds).length })),
      ...pageOf(
        found.map(order => {
          const { id, order_no, state, lines, due } = order
          // A received order, status 3, is sent as 30 while a line still awaits its review and as
          // 31 after that. `num` adds up the pieces, so lines of 2 and 1 give 3.
          const { status, refund_status = 0, name } = states[state]
          return {
            id,
            order_no,
            status: status === 3 ? (toReview(order) ? 30 : 31) : status,
            status_name: name,
            refund_status,
            images: lines.map(({ cover_img }) => cover_img),
            num: lines.reduce((sum, { num }) => sum + num, 0),
            pay_amount: inYuan(due),
            ...priceRecord(order),
          }
        }),
        fields,
      ),
    })
  },
  'user',
)

/** Registers the answer to a request whose field `id` names one of the user's orders. `act` gets this order. */
const answerOrder = (path: string, act: (order: ShopOrder, call: Call) => Envelope) =>
  answer(
    path,
    call => {
      const order = shopOrderOf(call.user, call.fields.id)
      return order ? act(order, call) : refuse('订单不存在')
    },
    'user',
  )

const tooLate = (what: string) => refuse(`订单当前状态不能${what}`)

answerOrder('order/info', order => {
  const { address, basket, delivery, afterSales, points, score = 0 } = order
  // `codes` keeps the status and, for after-sales states, the `refund_status`. It is spread after
  // the default 0 below, which therefore remains only where the state sets none.
  const { name, ...codes } = states[order.state]
  // An order may lack an address, a delivery or after-sales data, and the fields for the first two
  // then become empty texts. `refund` is an object if there are after-sales data, but an empty
  // array if not.
  return success({
    info: {
      id: order.id,
      order_id: order.id,
      order_no: order.order_no,
      refund_status: 0,
      ...codes,
      evaluation_status: order.state === 'received' && !toReview(order) ? 1 : 0,
      ...priceRecord(order),
      contact_name: address?.name ?? '',
      contact_mobile: address?.mobile ?? '',
      contact_address: address ? address.province + address.city + address.district + address.address : '',
      delivery_time: timeOf(delivery?.time),
      delivery_name: delivery?.carrier ?? '',
      delivery_no: delivery?.no ?? '',
      remark: order.remark,
      create_time: timeOf(order.create_time),
      evaluation_time: timeOf(order.evaluation_time),
      amount: inYuan(basket.total),
      score,
      freight_money: inYuan(basket.freight ?? 0),
      promotion_money: inYuan(basket.promotion),
      deduction_money: inYuan(points),
      coupon_money: inYuan(basket.coupons.money),
      pay_amount: inYuan(order.due),
    },
    lists: order.lines.map(lineRecord),
    refund: afterSales
      ? {
          refund_reason: afterSales.reason,
          refuse_reason: afterSales.refused ?? '',
          refund_no: afterSales.parcel?.no ?? '',
          refund_name: afterSales.parcel?.carrier ?? '',
        }
      : [],
  })
})

// `cancelOrder` decides for itself whether the state allows this and reports it by its result, so
// no check stands before it.
answerOrder('order/order_cancel', order => (cancelOrder(order) ? success() : tooLate('取消')))

answerOrder('order/remind_delivery', order => {
  if (order.state !== 'paid') return tooLate('提醒发货')
  remindOfDelivery(order)
  return success()
})

answerOrder('order/order_confirm', order => {
  // This also keeps a second confirmation from reaching `confirmReward`, because the first leaves
  // the order in `received`.
  if (order.state !== 'sent') return tooLate('确认收货')
  order.state = 'received'
  confirmReward(order.order_no)
  return success()
})

answerOrder('order/evaluation', order =>
  success({
    info: { id: order.id, order_no: order.order_no },
    lists: linesToReview(order).map(lineRecord),
    labels: reviewLabels,
  }),
)

answer(
  'order/evaluation_action',
  ({ user, fields }) => {
    if (!fields.content) return refuse('请输入评价内容！')
    // Here `id` names a line of an order, not an order, which is why this answer isn't registered
    // with `answerOrder`.
    const line = reviewLine(user, fields.id)
    if (!line) return refuse('该商品已评价或不能评价')
    // A line without a product is accepted, but no review is written for it.
    if (line.product_id) writeReview(user, line.product_id, fields)
    return success()
  },
  'user',
)

/**
 * The states in which an order may be deleted. Paid or sent orders and those with a refund in
 * progress are not among them.
 */
const over: OrderState[] = ['received', 'cancelled', 'refunded', 'returned']

answerOrder('order/order_del', order => {
  if (!over.includes(order.state)) return tooLate('删除')
  removeOrder(order)
  return success()
})

answerOrder('order/order_delivery', ({ delivery, afterSales }, { fields }) => {
  // Type 2 means the parcel that the user sent back, and any other type the shop's delivery.
  // Either may be missing, and each has its own refusal.
  const parcel = Number(fields.type) === 2 ? afterSales?.parcel : delivery
  if (!parcel) return refuse(Number(fields.type) === 2 ? '请先填写退货单号' : '暂无物流信息')
  return success({
    info: { delivery_name: parcel.carrier, delivery_no: parcel.no },
    lists: traceOf(parcel).map(({ time, context }) => ({ time: timeOf(time), context })),
  })
})

answerOrder('order/refund', order => {
  if (!refundKind(order)) return tooLate('申请售后')
  // Each line's amount is multiplied in cents, because decimal fractions of a yuan aren't exact in
  // floating point: 2 pieces at 1990 cents make 3980. The points are multiplied by the number of
  // pieces too.
  const { order_no, state, due, basket, lines } = order
  return success({
    info: {
      order_no,
      pay_amount: inYuan(due),
      status: states[state].status,
      freight_money: inYuan(basket.freight ?? 0),
      refund_amount: inYuan(refundAmount(order)),
      ...priceRecord(order),
    },
    lists: lines.map(({ line_id, cover_img, title, spec_name, price, score = 0, num }) => ({
      id: line_id,
      object_img: cover_img,
      object_title: title,
      spec_name,
      pay_amount: inYuan(num * inCents(price)),
      score: num * score,
    })),
  })
})

answerOrder('order/refund_action', (order, { fields }) => {
  // Asked again here, because the order may have changed since `order/refund` showed the form.
  const kind = refundKind(order)
  if (!kind) return tooLate('申请售后')
  if (!fields.reason) return refuse('请选择原因')
  // Only a return needs an explanation. For any other kind the reason is enough.
  if (kind === 'return' && !fields.explain) return refuse('填写详情说明')
  askForRefund(order, fields)
  return success()
})

answer('order/delivery', () => success({ lists: carriers, info: returnAddress }), 'user')

answerOrder('order/refund_no', (order, { fields }) => {
  if (order.state !== 'returning') return tooLate('填写退货单号')
  // The request names the carrier by its code, and the name passed to `sendBack` comes from the
  // list, so an unknown code is refused.
  const carrier = carriers.find(({ code }) => code === fields.refund_code)
  if (!carrier) return refuse('物流公司不存在，请重新选择')
  if (!fields.refund_no) return refuse('请填写物流单号')
  sendBack(order, carrier.name, String(fields.refund_no))
  return success()
})
