import { answer } from '../answers'
import { orderPayment } from '../data/shopOrders'

answer('integral/order_pay', orderPayment('mall'), 'user')
