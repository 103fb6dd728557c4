import { giveBack, nowInSeconds, type Shipment, type ShopOrder, shopActs } from './shopOrders'

export const carriers = [
  { id: 1, name: '顺丰速运', code: 'SF' },
  { id: 2, name: '中通快递', code: 'ZTO' },
  { id: 3, name: '圆通速递', code: 'YTO' },
  { id: 4, name: '京东物流', code: 'JD' },
  { id: 5, name: '中国邮政', code: 'EMS' },
]

export const returnAddress = {
  refund_name: '岚川书店售后组',
  refund_phone: '025-83216677',
  refund_address: '江苏省南京市江宁区秣陵街道将军大道 66 号 3 号仓',
}

/** Seconds from the user's request until the shop sends a parcel, pays a refund, accepts a return or gets the goods. */
const pace = { send: 3, refund: 3, accept: 3, receive: 20 }

/** What users can ask for. "refund": the order is paid but not sent, "return": it is on its way, undefined: neither */
export const refundKind = ({ state }: ShopOrder) =>
  state === 'paid' ? 'refund' : state === 'sent' ? 'return' : undefined

/** How much money the user gets back, in cents. Once the goods are sent, the delivery costs aren't paid back. */
export const refundAmount = ({ state, due, basket }: ShopOrder) =>
  state === 'paid' ? due : Math.max(0, due - (basket.freight ?? 0))

export const remindOfDelivery = (order: ShopOrder) =>
  shopActs(order, pace.send, () => {
    order.state = 'sent'
    order.delivery = { carrier: '中通快递', no: `7543${order.id}82`, time: nowInSeconds() }
  })

export function askForRefund(order: ShopOrder, { reason, explain, images }: Record<string, any>) {
  const kind = refundKind(order)
  order.afterSales = { reason, explain, images }
  if (kind === 'refund') {
    order.state = 'refunding'
    shopActs(order, pace.refund, () => {
      order.state = 'refunded'
      giveBack(order)
    })
  } else {
    order.state = 'asked'
    shopActs(order, pace.accept, () => {
      order.state = 'returning'
    })
  }
}

export function sendBack(order: ShopOrder, carrier: string, no: string) {
  order.afterSales!.parcel = { carrier, no, time: nowInSeconds() }
  shopActs(order, pace.receive, () => {
    order.state = 'returned'
    giveBack(order)
  })
}

/** The stations on the way of a parcel. The number says how many hours after its dispatch the parcel gets there. */
const stations = [
  [0, '包裹已揽收'],
  [5.4, '包裹已到达分拣中心'],
  [7.2, '包裹已发往收件地'],
  [15.7, '包裹已到达收件地营业部'],
  [16.9, '快递员正在派送，请保持电话畅通'],
  [21.3, '包裹已签收，感谢使用，期待再次为您服务'],
] as const

/** The stations that a parcel has reached, the newest first. */
export const traceOf = ({ carrier, time }: Shipment) =>
  stations
    .map(([hours, what]) => ({ time: time + 3600 * hours, context: `【${carrier}】${what}` }))
    .filter(({ time }) => time <= nowInSeconds())
    .reverse()
