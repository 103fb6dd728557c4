import { claimCoupon, coupons, spentCoupons, usableCoupons } from '../data/coupons'
import { answer, morePages, refuse, success } from '../respond'

answer(
  'coupon/receive_action',
  ({ fields, user }) => {
    const coupon = coupons.find(({ id }) => id === Number(fields.id))
    return coupon ? claimCoupon(user, coupon) : refuse('优惠券不存在')
  },
  'user',
)

/** The user's coupons. `type` 2: the used and expired ones, else the usable ones */
answer(
  'coupon/index',
  ({ fields, user }) => {
    const shown = Number(fields.type) === 2 ? spentCoupons(user) : usableCoupons(user)
    return success(morePages(shown, fields))
  },
  'user',
)
