import { campaignShare } from '../../data/campaignOffers'
import { courseOf, giveCourse } from '../../data/courses'
import { countdown } from '../../data/dates'
import { courseGifts, coursesFor, hasCourse } from '../../data/giveaways'
import { productOf, stockOf } from '../../data/goods'
import { extendMembership } from '../../data/memberships'
import { inCents } from '../../data/money'
import { plainBasket, sell } from '../../data/orders'
import { inRows, offerWords, salePoster } from '../../data/salePosters'
import { picture, qrPicture } from '../../pictures'
import { answer, refuse, remembered, success } from '../../respond'
import type { User } from '../../users'

/**
 * Gifts for members of the chat group. `right`: the state from which each user starts. 1: they can claim the gift,
 * 0: they can't, 2: they already have it
 */
const gifts = [
  { id: 9701, title: '体验会员7天', price: '0.00', money: '28.00', receive_num: 4312, right: 1 },
  { id: 9702, title: '体验会员3天', price: '0.00', money: '12.00', receive_num: 860, right: 2 },
  { id: 9703, title: '会员月卡（老学员专享）', price: '0.00', money: '58.00', receive_num: 97, right: 0 },
]

const rights = (user: User) =>
  remembered(user, 'group gifts', () => new Map(gifts.map(({ id, right }) => [id, right])))

answer('act/wed/halloween', ({ user }) =>
  success({
    lists: gifts.map(({ right, ...gift }) => ({
      ...gift,
      image: picture('goods', gift.title.replace(/（.*/, '')),
      receive_status: rights(user).get(gift.id),
    })),
    share: {
      ...campaignShare(user, '本群福利，进群就领'),
      er_code: qrPicture('https://example.com/group/halloween'),
    },
  }),
)

answer('act/wed/halloween_action', ({ user, fields }) => {
  const right = rights(user).get(Number(fields.id))
  if (right !== 1) return refuse(right === 2 ? '您已领取过了' : '暂无资格领取')
  rights(user).set(Number(fields.id), 2)
  extendMembership(user, user.level || 1, 7)
  return success(null, '领取成功')
})

/**
 * The courses and products in the flash sale. In this sample, they cost the same as outside the sale. `type` 1: a
 * course, 2: a product. `pieces`: how many are for sale. `had`: how many of these are already sold when the server
 * starts.
 */
const bargains = [
  { type: 1, id: 105, pieces: 200, had: 163 },
  { type: 2, id: 501, pieces: 300, had: 12 },
  { type: 1, id: 202, pieces: 50, had: 49 },
  { type: 2, id: 518, pieces: 100, had: 55 },
]

const leftOf = (user: User, { type, id, pieces, had }: (typeof bargains)[number]) => {
  const product = type === 2 ? productOf(id) : undefined
  const sold = product ? product.inventory_num - stockOf(product) : Number(hasCourse(user, id))
  return Math.max(0, pieces - had - sold)
}

const bargainPoster = salePoster('files/sales/seckill.svg', () => ({
  height: 1720,
  tint: ['#d2441f', '#c2141c'],
  title: '限时秒杀',
  line: '好课好书，抢完就没有了',
  offers: inRows(
    430,
    260,
    bargains.map(({ type, id }) => [offerWords(type === 1, id)]),
  ),
  headings: [['邀请好友一起抢 ›', 1640]],
}))

const saleEnds = countdown(25.5)

answer('act/wed/index', ({ user }) =>
  success({
    info: {
      back_img: bargainPoster,
      less_time: Math.round(saleEnds() / 1000),
      ms: ['李**', '王**', 'Nurse_陈'],
    },
    lists: bargains.map(item => {
      const left = leftOf(user, item)
      return {
        object_type: item.type,
        object_id: item.id,
        less_num: left,
        rate_num: Math.round(100 * (1 - left / item.pieces)),
      }
    }),
    share: campaignShare(user, '限时秒杀，抢完就没有了'),
  }),
)

/** The courses that this campaign sells. They cost the same as on their own pages. */
const seckills = coursesFor(2)

answer('act/wed/courses', ({ user }) =>
  success({
    lists: courseGifts(user, 2, 'orange').map(({ course, name, icon, receive_num, status }) => ({
      id: course,
      title: name,
      cover_img: icon,
      price: courseOf(course)!.price,
      original_price: courseOf(course)!.original_price,
      buy_num: receive_num,
      buy_status: status,
    })),
    share: campaignShare(user, '好课一口价，抢到就能学'),
  }),
)

answer('act/wed/buy_action', ({ user, fields }) => {
  const course = Number(fields.id)
  if (!seckills.includes(course)) return refuse('该课程已下架')
  if (hasCourse(user, course)) return refuse('您已购买过了')
  return sell(
    user,
    plainBasket(inCents(courseOf(course)!.price), () => giveCourse(user, course)),
  )
})
