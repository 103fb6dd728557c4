/*
 * Answers the requests of the membership pages: what membership offers, the trial, the purchase of
 * a plan, and the materials and courses for members. Most handlers only gather prepared data and
 * add figures about the user, so they change nothing. Two of them change the user's state: the
 * trial extends the membership directly, while a purchase puts together a basket and hands it to
 * `sell`. Pages open to guests are registered with 'guest' as the last argument.
 */
import { goodsGift, sendGift } from '../data/gifts'
import { seenGuides } from '../data/guides'
import {
  exclusiveMaterials,
  memberBanner,
  memberExams,
  memberGoods,
  memberOffers,
  memberPictures,
  memberProblems,
  memberRights,
  memberTotals,
  memberVideos,
} from '../data/memberPages'
import {
  extendMembership,
  isPaying,
  membership,
  membershipText,
  planBasket,
  plans,
} from '../data/memberships'
import { sell } from '../data/orders'
import { welfareOf } from '../data/welfare'
import { answer, answerDrawing, refuse, success } from '../respond'

answer(
  'card/index',
  ({ user, guest, fields }) => {
    // `trial_status` below is 0 for a user of level 4, whatever `trial` holds. For other levels it
    // is 1 while the trial is open and -1 otherwise.
    const { trial } = membership(user)
    return success({
      info: {
        vip_level: user.level,
        vip_status: isPaying(user) ? 1 : 0,
        trial_status: user.level === 4 ? 0 : trial === 'open' ? 1 : -1,
        vip_text: membershipText(user),
        avatar: user.avatar,
        // The older members tab counts sets of questions, the newer one single questions. Only the newer one sends
        // `sid`, the id of the user who shared the page.
        ...memberTotals('sid' in fields ? 'questions' : 'sets'),
        guide_status: guest || seenGuides(user).has(2) ? 1 : 0,
        mid: user.id,
        first_icon: '/files/member/prompt.svg',
        bottom_icon: '/files/member/offer.svg',
        vip_discount: 85,
      },
      banner: memberBanner,
      videos: memberVideos,
      exams: memberExams,
      lists: memberOffers,
      rights: memberRights,
      welfare: welfareOf(user),
    })
  },
  'guest',
)

answer('card/trial_action', ({ user }) => {
  const member = membership(user)
  if (user.level || member.trial !== 'open') return refuse('您已领取过体验会员')
  // Once this is set, a second request is refused even if the user's level is 0 again.
  member.trial = 'used'
  extendMembership(user, 4, 7)
  return success()
})

answer('card/vip', ({ user }) =>
  success({
    info: {
      avatar: user.avatar,
      ...memberTotals('sets'),
      vip_status: isPaying(user) ? 1 : 0,
      vip_time: membership(user).until,
      member_money: user.balance.toFixed(2),
      coin_rule: '<p>余额按整数抵扣，不能超过会员价格。</p><p>余额来自邀请好友获得的红包。</p>',
      yxb_status: 1,
    },
    lists: plans,
    rights: memberRights,
  }),
)

/** The book that users get as a gift when they buy certain membership plans. */
const book = goodsGift(525)

answer('card/card_action', ({ user, fields }) => {
  const plan = plans.find(({ id }) => id === Number(fields.id))
  // The plan supplies the rules for the gift, the basket what `sell` needs. A purchase goes on
  // only if both are found.
  const basket = planBasket(user, fields.id)
  if (!plan || !basket) return refuse('套餐不存在或已下架')
  const parcel = ['province', 'city', 'district', 'address', 'username', 'mobile']
  // An address is needed only for plans that come with the gift. An empty text counts as missing,
  // just like an absent field.
  if (plan.give_status && parcel.some(key => !fields[key])) return refuse('请填写收货地址')
  const { province, city, district, address, username: name, mobile } = fields
  // Adds the gift to what the basket itself delivers. `sell` receives this function instead of the
  // basket's own, because `deliver` comes after the spread below.
  const deliver = () => {
    basket.deliver()
    if (plan.give_status)
      sendGift(user, book, { id: 0, type: 0, name, mobile, province, city, district, address })
  }
  return sell(user, { ...basket, deliver }, fields)
})

answer(
  'card/exclusive',
  ({ fields }) => success({ lists: exclusiveMaterials(String(fields.keyword ?? '').trim()) }),
  'guest',
)

answer('card/problem', () => success({ lists: memberProblems }), 'guest')

answer(
  'card/course',
  ({ user, fields }) => {
    const goods = memberGoods(user, fields.id)
    return goods ? success(goods) : refuse('课程不存在或已下架')
  },
  'guest',
)

// Each entry gets its own path, so a picture added to `memberPictures` is served without a change
// here.
for (const [path, svg] of Object.entries(memberPictures)) {
  answerDrawing(path, () => svg)
}
