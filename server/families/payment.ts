import { paymentReported } from '../data/orders'
import { answer, refuse, success } from '../respond'

/** What a payment service tells the server, never the app itself. */
answer(
  'payment/report',
  ({ fields }) =>
    paymentReported(fields.prepay, fields.delay) ? success() : refuse('没有这笔支付，或已支付'),
  'guest',
)
