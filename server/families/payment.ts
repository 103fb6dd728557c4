import { paymentReported } from '../data/orders'
import { answer, refuse, success } from '../respond'

/** Payment services report here that an order has been paid. The app itself never calls this path. */
answer(
  'payment/report',
  ({ fields }) =>
    paymentReported(fields.prepay, fields.delay) ? success() : refuse('没有这笔支付，或已支付'),
  'guest',
)
