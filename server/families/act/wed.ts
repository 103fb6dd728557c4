import { answer, refuse, remembered, success } from '../../answers'
import { campaignShare } from '../../data/campaignOffers'
import { courseOf, ownedCourses } from '../../data/courses'
import { courseGifts, coursesFor, hasCourse } from '../../data/giveaways'
import { extendMembership } from '../../data/memberships'
import { placeOrder } from '../../data/orders'
import { picture, qrPicture } from '../../pictures'
import type { User } from '../../users'

/** What members of the chat group may claim, with the right to it that a user begins with: 1 yes, 0 no, 2 claimed. */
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
      image: picture('goods', gift.title.replace(/（.*/, '').replace(/(?=\d)/, '\n')),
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

/** Courses at a price of this campaign alone. */
const seckills = coursesFor(2)
const seckillPrice = '9.90'

answer('act/wed/courses', ({ user }) =>
  success({
    lists: courseGifts(user, 2, 'goods').map(({ course, name, icon, receive_num, status }) => ({
      id: course,
      title: name,
      cover_img: icon,
      price: seckillPrice,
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
  const basket = {
    total: Math.round(100 * Number(seckillPrice)),
    promotion: 0,
    vip: 0,
    coupons: { used: [], money: 0 },
    deliver: () => ownedCourses(user).add(course),
  }
  return placeOrder(user, basket, { pay_type: 1 })
})
