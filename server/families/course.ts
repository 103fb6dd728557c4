import { answer, type Call, refuse, success } from '../answers'
import { chaptersOf } from '../data/chapterTree'
import { claimedCoupons, couponsFor } from '../data/coupons'
import { courseOf, sharedChapters } from '../data/courses'
import { inYuan, orderOf, placeOrder, previewOf } from '../data/orders'
import { reviewsOf } from '../data/reviews'
import { addOnsOf, comboBasket, combosOf, courseBasket, saleInfo } from '../data/sales'
import { hasLesson, lessonBasket, remainingBasket } from '../data/singleLessons'
import { users } from '../users'

answer(
  'course/info',
  ({ fields, user }) => {
    const sale = saleInfo(user, fields.id)
    if (!sale) return refuse('课程不存在或已下架')
    const sharer = users.find(({ id }) => id === Number(fields.sid))
    if (sharer && Number(fields.cid)) sharedChapters(sharer).add(Number(fields.cid))
    const { reviews, labels } = reviewsOf(sale.info.id)
    return success({
      info: { ...sale.info, evaluation_num: reviews.length },
      composes: sale.composes,
      coupons: couponsFor(sale.info).map(coupon => ({
        ...coupon,
        got_status: claimedCoupons(user).has(coupon.id) ? 1 : 0,
      })),
      labels,
      evaluations: reviews.slice(0, 3),
    })
  },
  'guest',
)

answer('course/chapter', ({ fields, user }) => {
  const course = courseOf(fields.id)
  return course ? success(chaptersOf(user, course)) : refuse('课程不存在或已下架')
})

answer('course/chapter_child', ({ fields, user }) => {
  const course = courseOf(fields.course_id)
  const chapters = course && chaptersOf(user, course, Number(fields.chapter_id))
  return chapters ? success(chapters) : refuse('章节不存在')
})

answer('course/combos', ({ fields }) => success({ lists: combosOf(fields.id) }), 'guest')

answer('course/binding', ({ fields }) => success({ lists: addOnsOf(fields.id) }), 'guest')

const cannotBuy = '你已拥有该课程，无需重复购买'

const preview =
  (basketFor: typeof courseBasket | typeof comboBasket) =>
  ({ user, fields }: Call) => {
    const found = basketFor(user, fields)
    if (!found) return refuse(cannotBuy)
    const { basket, ...lines } = found
    return success({ ...lines, ...previewOf(user, basket) })
  }

const charge =
  (basketFor: typeof courseBasket | typeof comboBasket) =>
  ({ user, fields }: Call) => {
    const found = basketFor(user, fields)
    return found ? placeOrder(user, found.basket, fields) : refuse(cannotBuy)
  }

answer('course/payment', preview(courseBasket), 'user')
answer('course/payment_action', charge(courseBasket), 'user')
answer('course/combo', preview(comboBasket), 'user')
answer('course/combo_action', charge(comboBasket), 'user')

answer(
  'course/pay_success',
  ({ fields, user }) => {
    const order = orderOf(user, fields.order_id)
    if (!order?.paid) return refuse('订单不存在或尚未支付')
    return success({
      info: { pay_amount: order.pay_amount, order_no: order.order_no, type: 0, mobile: user.mobile },
    })
  },
  'user',
)

const byWechat = { pay_type: 1 }

answer('course/single_action', ({ fields, user }) => {
  const [course, lesson] = [Number(fields.id), Number(fields.chapter_id)]
  if (hasLesson(user, course, lesson)) return success(null, '本节课程已解锁')
  const basket = lessonBasket(user, course, lesson)
  return basket ? placeOrder(user, basket, byWechat) : refuse('本节课程不单独出售')
})

answer('course/remaining_action', ({ fields, user }) => {
  const basket = remainingBasket(user, Number(fields.id))
  if (!basket) return refuse(cannotBuy)
  if (inYuan(basket.total) !== Number(fields.price).toFixed(2)) return refuse('价格已更新，请刷新后重试')
  return placeOrder(user, basket, byWechat)
})
