/*
 * Checks with a table that `orderButtons` returns the right button names, in the right order, for
 * each state of an order in both places.
 */
import { expect, test } from 'vitest'
import { type OrderStatus, orderButtons } from './orders'

/**
 * Only names are compared, so a changed `act` or `look` goes unnoticed here.
 */
const names = (order: OrderStatus, place: 'list' | 'detail') =>
  orderButtons(order, place).map(({ name }) => name)

const afterSales = (refund_status: number) => ({ status: 5, refund_status })

// Each row has one order as lists get it and one as its own page gets it. A completed order is 30
// in the list, but 3 with `evaluation_status` 0 on its page, which `orderButtons` turns into 30.
test.each<[string, OrderStatus, string[], OrderStatus, string[]]>([
  ['待付款', { status: 0 }, ['去支付'], { status: 0 }, ['取消订单', '立即支付']],
  ['待发货', { status: 1 }, ['申请退款'], { status: 1 }, ['提醒发货']],
  ['待收货', { status: 2 }, ['申请退货', '查看物流', '确认收货'], { status: 2 }, ['确认收货']],
  ['已完成', { status: 30 }, ['删除订单', '去评价'], { status: 3, evaluation_status: 0 }, ['去评价']],
  ['已评价', { status: 31 }, ['删除订单'], { status: 3, evaluation_status: 1 }, []],
  ['已取消', { status: 4 }, ['删除订单'], { status: 4, evaluation_status: 0 }, ['删除订单']],
  ['退款中', afterSales(0), [], afterSales(0), []],
  ['已退款', afterSales(1), ['删除订单'], afterSales(1), ['删除订单']],
  ['待审核', afterSales(2), [], afterSales(2), []],
  ['退货中', afterSales(3), ['查看物流'], afterSales(3), ['退货单号', '查看物流']],
  ['已退货', afterSales(4), ['删除订单'], afterSales(4), ['删除订单']],
  ['unknown state', { status: null as never }, [], {} as OrderStatus, []],
])('%s: an order has the right buttons in the list and on its page', (_, row, inList, order, onPage) => {
  expect(names(row, 'list')).toEqual(inList)
  expect(names(order, 'detail')).toEqual(onPage)
})
