import { readonly } from 'vue'
import { askAboutEarlier } from '@/modules/checkout/openPayments'
import { $http, apis, type Http } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { confirm, msg, type Question } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { push } from '@/runtime/stack'
import { type OrderAct, type OrderKind, type OrderStatus, orderPages, paymentPath } from './orders'

interface Request {
  path: string
  question?: Question
  done: string
  /**
   * The statuses that an order can have after the action. If the server's answer is lost, the order is loaded again:
   * one of these statuses then means that the action was done.
   */
  leadsTo?: number[]
}

const requests: Partial<Record<OrderAct, Request>> = {
  cancel: {
    path: apis.centerOrderCancel,
    question: { title: '取消订单', text: '是否确定取消订单？', confirmText: '确定' },
    done: '订单取消成功！',
    leadsTo: [4],
  },
  remind: { path: apis.centerRemindDelivery, done: '提醒成功！' },
  receive: {
    path: apis.centerOrderConfirm,
    question: { title: '确认收货', text: '是否确认收货？', confirmText: '确认' },
    done: '确认收货成功！',
    leadsTo: [3, 30, 31],
  },
  delete: {
    path: apis.centerOrderDel,
    question: { title: '删除订单', text: '是否确定删除订单？', confirmText: '确定' },
    done: '订单删除成功！',
  },
}

/**
 * Does what the buttons of an order offer, except for the payment. After a success, `onDone` is called, and the buttons
 * work again once its promise settles. If the server's answer is lost, `renew` loads the orders again. `find` then
 * returns the order from the new data: null if the order no longer exists, undefined if the data don't tell.
 */
export function useOrderActions<Order extends OrderKind & { id: number | string }>(
  onDone: (act: OrderAct, order: Order) => unknown,
  renew: (request: Http) => unknown,
  find: (order: Order) => OrderStatus | null | undefined,
) {
  const certain = makeCertain<[order: Order, leadsTo?: number[]]>(renew, (order, leadsTo) => {
    const known = find(order)
    return known ? !!leadsTo?.includes(known.status) : known === null
  })
  const { busy, alone } = oneAtATime()

  async function perform(order: Order, { path, question, done, leadsTo }: Request): Promise<boolean> {
    if (question && (await confirm(question)) !== 'ok') return false
    const res = await certain($http(path, { id: order.id }, { type: 'post' }), order, leadsTo)
    if (res?.code === 1) msg(done)
    return res?.code === 1
  }

  async function act(name: OrderAct, order: Order) {
    const page = orderPages[name]
    if (page) return push(page + order.id)
    // The user may have paid without the server knowing yet. The server would then cancel or delete a paid order, so
    // the payment is looked up first.
    const isGivenUp = name === 'cancel' || name === 'delete'
    await alone(async () => {
      const earlier = isGivenUp && (await askAboutEarlier([[paymentPath(order), order.id]]))
      if (earlier) return earlier === 'wait' ? undefined : renew($http)
      if (await perform(order, requests[name]!)) await onDone(name, order)
    })
  }

  return { busy: readonly(busy), act }
}
