/*
 * Runs the Qixi sale: a page with offers, gifts and a coupon, and the requests to claim the
 * coupon, claim a gift or choose an exam. The constants at the top feed both the poster, which is
 * the same for all users, and the page's answer, where prices and states are worked out for the
 * user who asks. Claims change what `hasCourse` and `claimedCoupons` report, and the next request
 * for the page reads its states from there.
 */
import { campaignShare, chooseExamType, examType } from '../../data/campaignOffers'
import {
  bestCoupons,
  claimCoupon,
  claimedCoupons,
  coupons,
  isOver,
  ofCourses,
  ofGoods,
} from '../../data/coupons'
import { campaignExams, courseOf, giveCourse } from '../../data/courses'
import { hasCourse } from '../../data/giveaways'
import { productOf } from '../../data/goods'
import { plans } from '../../data/memberships'
import { inCents, inYuan } from '../../data/money'
import { inRows, offerWords, salePoster } from '../../data/salePosters'
import { presentsOf, priceFor } from '../../data/sales'
import { answer, refuse, success } from '../../respond'
import type { User } from '../../users'

/** The coupon of the Qixi festival. It lowers the price of every course and product that this campaign sells. */
const coupon = coupons[0]!

/**
 * Courses that users get for sharing the campaign. `status` is only set for those that nobody can claim yet (0) or any
 * more (3).
 */
const gifts = [
  { id: 6701, title: '七夕双人学习包', course: 426 },
  { id: 6702, title: '循环系统精讲课', course: 212 },
  { id: 6703, title: '考点速记课', course: 425, status: 0 },
  { id: 6704, title: '基础护理课', course: 420, status: 3 },
]

/**
 * A fixed `status` wins over ownership. It takes `??` because 0 is a real state here: with `||`, a
 * gift that isn't open yet would turn into one that can be claimed. Without a fixed status, the
 * result is 2 for users who have the course and 1 for the others.
 */
const giftStatus = (user: User, { course, status }: (typeof gifts)[number]) =>
  status ?? (hasCourse(user, course) ? 2 : 1)

/** `type` 1: a course, 2: a product. The sample user owns one of the courses, so the page also shows a bought offer. */
const offers = [
  { id: 105, type: 1 },
  { id: 201, type: 1 },
  { id: 501, type: 2 },
  { id: 202, type: 1 },
  { id: 512, type: 2 },
  { id: 518, type: 2 },
]

/** `price` is what a user pays at the checkout if they have the coupon of the Qixi festival. */
function offerRow(user: User, { id, type }: (typeof offers)[number]) {
  // Stays undefined for a product. The lines below use that to tell the two kinds apart, and
  // `productOf` is only asked when there is no course.
  const course = type === 1 ? courseOf(id) : undefined
  const item = course ?? productOf(id)!
  // Counts in cents, so that the subtraction below works on whole numbers. Only courses have a
  // price that depends on the user.
  const price = inCents(course ? priceFor(user, course) : item.price)
  // Users who haven't claimed the coupon yet still see the price they would get with it, so it is
  // passed along as an extra. For those who have claimed it, the list is empty, or it would be
  // considered twice.
  const untaken = claimedCoupons(user).has(coupon.id) ? [] : [coupon]
  const { money } = bestCoupons(user, item, price, course ? ofCourses : ofGoods, untaken)
  return {
    id,
    type,
    status: course && hasCourse(user, id) ? 1 : 0,
    price: inYuan(price - money),
    origin_price: String(Number(item.price)),
  }
}

/**
 * The page's answer sends these objects as they are, so a field added here also reaches the app.
 */
const doubles = [{ id: 203 }, { id: 104 }]

/**
 * The function gets no user, so nothing personal can be drawn. That is why the offers have their
 * `price` set to undefined after the spread: `offerRow` works it out for each user. The offers are
 * cut into pairs, from 0, 2 and 4, so a seventh offer would need another start index.
 */
const backImage = salePoster('files/sales/qixi.svg', () => ({
  height: 3460,
  tint: ['#c9438a', '#8e2a7c'],
  title: '七夕特惠',
  line: '爱自己，先上岸',
  pictured: true,
  headings: [
    ['七夕折恵', 980],
    ['会员秒杀', 2020],
    ['买一送一', 3000],
  ],
  offers: [
    ...inRows(280, 160, [gifts.slice(0, 2), gifts.slice(2)]),
    ...inRows(600, 260, [
      [
        {
          title: isOver(coupon) ? '七夕专享券已过期' : `七夕专享券，全场立减${Number(coupon.money)}元`,
          cover: `立减\n${Number(coupon.money)}元`,
          notes: ['课程、图书都能用，和其他优惠叠加'],
        },
      ],
    ]),
    ...inRows(
      1010,
      305,
      [0, 2, 4].map(i =>
        offers.slice(i, i + 2).map(({ id, type }) => ({ ...offerWords(type === 1, id), price: undefined })),
      ),
    ),
    ...inRows(
      2050,
      430,
      [plans.slice(0, 2), plans.slice(2)].map(row =>
        row.map(({ name, price, line_price, day_num }) => ({
          title: `会员${name}`,
          price,
          old: line_price,
          cover: `会员\n${name}`,
          notes: [`${day_num}天内题库、视频、模考随便学`, '全场课程享会员价'],
        })),
      ),
    ),
    ...inRows(3030, 320, [
      doubles.map(({ id }) => {
        // The cover text can span two lines. Its first line break becomes a space to make a title
        // of one line.
        const words = offerWords(true, id)
        return {
          ...words,
          title: words.cover!.replace('\n', ' '),
          notes: presentsOf(id).map(title => `送 ${title}`),
        }
      }),
    ]),
  ],
}))

answer('act/qxi/index', ({ user }) =>
  success({
    info: {
      back_img: backImage,
      coupon_status: claimedCoupons(user).has(coupon.id) || isOver(coupon) ? '1' : '0',
      type: examType(user, 'qixi').type,
    },
    tops: gifts.map(gift => ({ id: gift.id, status: String(giftStatus(user, gift)) })),
    doubles,
    lists: offers.map(offer => offerRow(user, offer)),
    types: campaignExams.map(({ type, title }) => ({ type, name: title })),
    share: campaignShare(user, '七夕特惠，和TA一起上岸'),
  }),
)

// Hands over to `claimCoupon`, whose result is the whole answer.
answer('act/qxi/coupon_action', ({ user }) => claimCoupon(user, coupon))

answer('act/qxi/receive_action', ({ user, fields }) => {
  const gift = gifts.find(({ id }) => id === Number(fields.id))
  if (!gift) return refuse('该礼物已下架')
  const status = giftStatus(user, gift)
  // The status picks the message: 0 is not open yet, 2 already claimed, 3 no longer valid. The
  // empty text at index 1 only keeps the positions right, since status 1 doesn't get here.
  if (status !== 1) return refuse(['礼物还未开启', '', '您已领取过了', '礼物已失效'][status]!)
  giveCourse(user, gift.course)
  return success(null, '领取成功')
})

answer('act/qxi/type_action', ({ user, fields }) => chooseExamType(user, 'qixi', fields.type))
