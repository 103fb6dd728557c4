/*
 * Serves a festival campaign with free offers, specially priced memberships and a further sale
 * page. Requests about the free offers go to the shared campaign functions with the key 'moon',
 * and the last request goes to `nationalPage`. Only the memberships are worked out here: the
 * poster, the list and the order all use `cards`, so they agree on ids and prices.
 */
import {
  campaignShare,
  chooseExamType,
  claimOffer,
  offerPage,
  offerRows,
  scanPage,
} from '../../data/campaignOffers'
import { nationalPage } from '../../data/festivalSales'
import { extendMembership, isPaying, plans } from '../../data/memberships'
import { inCents } from '../../data/money'
import { plainBasket, sell } from '../../data/orders'
import { inRows, salePoster } from '../../data/salePosters'
import { picture } from '../../pictures'
import { answer, refuse, success } from '../../respond'

answer('act/moon/welfare', ({ user }) =>
  success({
    lists: offerRows('moon', 1, 2, 3, 4),
    share: {
      ...campaignShare(user, '双节同庆，本群福利开领'),
      back_img: picture('banner', '双节同庆\n好课免费领', 'rust'),
    },
  }),
)

answer('act/moon/scan', ({ user, fields }) => scanPage(user, 'moon', fields.id))
answer('act/moon/info', call => offerPage(call, 'moon'))
answer('act/moon/type_action', ({ user, fields }) => chooseExamType(user, 'moon', fields.type))
answer('act/moon/free_action', ({ user, fields }) => claimOffer(user, 'moon', fields.id))

/** Memberships at festival prices. The first is only for users without a paid membership. */
const cards = [
  { id: 9801, title: '新会员专享 月卡', plan: 3, price: '9.90' },
  { id: 9802, title: '会员半年卡', plan: 2, price: '68.00' },
  { id: 9803, title: '会员年卡', plan: 1, price: '138.00' },
].map(card => {
  // `plan` counts from 1, so the month card with plan 3 takes its name, old price and days from
  // `plans[2]`. Reordering `plans` would change what the cards give.
  const { name, price: old, day_num: days } = plans[card.plan - 1]!
  return { ...card, old, days, cover: `会员\n${name}`, notes: [`${days}天内题库、视频、模考随便学`] }
})

salePoster('files/campaign/moon.jpg', () => ({
  height: 1120,
  tint: ['#6a5ad0', '#2b2470'],
  title: '花好月圆',
  line: '中秋会员价，团圆也不忘上岸',
  pictured: true,
  offers: inRows(360, 320, [[cards[1]!, cards[2]!], [cards[0]!]]),
}))

answer('act/moon/vip', ({ user }) =>
  success({ lists: cards.map(({ id }) => ({ id })), share: campaignShare(user, '中秋会员价，只在这几天') }),
)

answer('act/moon/vip_action', ({ user, fields }) => {
  const card = cards.find(({ id }) => id === Number(fields.id))
  if (!card) return refuse('活动商品不存在')
  // Compares with the first element, so the card for new members must stay first in `cards`.
  if (card === cards[0] && isPaying(user)) return refuse('您已是会员，请选择其他套餐')
  // The level runs opposite to the plan number: 4 - 3 = 1 for the month card, 2 for the half year
  // and 3 for the year.
  return sell(
    user,
    plainBasket(inCents(card.price), () => extendMembership(user, 4 - card.plan, card.days)),
  )
})

answer('act/moon/national', ({ user }) => success(nationalPage(user)))
