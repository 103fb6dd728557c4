/*
 * Runs the Women's Day campaign, which gives away courses and sells question banks at a lower
 * price with a coupon. A purchase takes two requests: the user first claims the coupon, then pays,
 * and paying is refused without it. The prices on the page and at the checkout both start from
 * `priceOf` and take off `couponWorth`, so users pay what they saw.
 */
import { campaignShare } from '../../data/campaignOffers'
import { claimCoupon, claimedCoupons, isOver, usableCoupons, womenCoupon } from '../../data/coupons'
import { campaignExams, courseOf, giveCourse, lectures } from '../../data/courses'
import { claimGift, courseGifts, examOf, hasCourse } from '../../data/giveaways'
import { inCents, inYuan } from '../../data/money'
import { plainBasket, sell } from '../../data/orders'
import { inRows, offerWords, salePoster } from '../../data/salePosters'
import { priceFor } from '../../data/sales'
import { picture, qrPicture } from '../../pictures'
import { answer, refuse, success } from '../../respond'
import type { User } from '../../users'

answer('act/women/receive', ({ user }) =>
  success({
    lists: courseGifts(user, examOf(user), 'spring'),
    share: campaignShare(user, '女神节，好课宠自己'),
  }),
)
// The list above and this claim both take the exam from the user, so the id is looked up among the
// gifts of the same exam.
answer('act/women/receive_action', ({ user, fields }) => claimGift(user, examOf(user), fields.id))

/**
 * In cents, so prices are subtracted as whole numbers. The banner divides by 100 to show yuan.
 */
const couponWorth = inCents(womenCoupon.money)
/**
 * For example, a price of 9900 cents with a coupon of 1000 leaves 8900, which is turned back into
 * yuan.
 */
const withCoupon = (price: string) => inYuan(inCents(price) - couponWorth)

/** A question bank for each exam, cheaper with the campaign's coupon. */
const courses = [105, 104, 103].map((id, i) => {
  // Pairs each id with an exam by position: 105 belongs to the first campaign exam, 104 to the
  // second and 103 to the third. Reordering either list would put question banks under the wrong
  // exam.
  const { type, title } = campaignExams[i]!
  const { price } = courseOf(id)!
  return {
    id,
    type,
    name: title,
    back_image: salePoster(`files/sales/women-${type}.svg`, () => ({
      height: 3000,
      tint: ['#d3336b', '#c2255c'],
      title: '宠爱自己',
      line: `${title} 女神节专享`,
      offers: inRows(580, 180, [[{ ...offerWords(true, id), price: withCoupon(price), old: price }]]),
      panels: [
        {
          y: 780,
          height: 1700,
          full: true,
          lines: ['考点全覆盖，题题有解析', ...lectures.map(({ title }) => title.split(' ')[0]!)],
        },
        { y: 2510, height: 400, full: true, lines: ['两小时内有效', '先领券，再付款', '买好就能开始刷题'] },
      ],
    })),
    image: picture('banner', `立减${couponWorth / 100}元`, 'red'),
  }
})

/**
 * The price for this user. The poster can't use it, since it is drawn without a user and starts
 * from the course's general price.
 */
const priceOf = (user: User, { id }: (typeof courses)[number]) => priceFor(user, courseOf(id)!)

/**
 * Says whether the coupon was claimed, not whether it can still be used. `course_pay` checks that
 * separately.
 */
const couponOf = (user: User) => claimedCoupons(user).get(womenCoupon.id)

answer('act/women/index', ({ user }) =>
  success({
    lists: (isOver(womenCoupon) ? [] : courses).map(course => {
      // `origin_price` is the user's price before the coupon. Once the coupon is over, the list is
      // empty and no such prices are shown.
      const price = priceOf(user, course)
      return { ...course, price: withCoupon(price), origin_price: price }
    }),
    type: examOf(user),
    share: {
      ...campaignShare(user, '女神节，好课宠自己'),
      coupon_status: couponOf(user) ? 1 : 0,
      qrcode: qrPicture('https://example.com/women/teacher'),
    },
  }),
)

answer('act/women/coupon', ({ user }) => claimCoupon(user, womenCoupon))

answer('act/women/course_pay', ({ user, fields }) => {
  const course = courses.find(({ id }) => id === Number(fields.id))
  if (!course) return refuse('该课程已下架')
  if (!couponOf(user)) return refuse('请先领取优惠券')
  if (hasCourse(user, course.id)) return refuse('您已购买过了')
  // Comes after the check for a claim, so this message only reaches users who did claim the coupon
  // but can't use it any more.
  if (!usableCoupons(user).includes(womenCoupon)) return refuse('优惠券已使用或过期')
  // The basket holds the price before the coupon, and the discount is added separately below.
  // Taking it off here too would count it twice. The course is handed over in a function that
  // `sell` receives, not at this point.
  const basket = plainBasket(inCents(priceOf(user, course)), () => giveCourse(user, course.id))
  const coupons = { used: [womenCoupon], money: couponWorth }
  return sell(user, { ...basket, coupons })
})
