import { campaignShare } from '../../data/campaignOffers'
import { campaignExams } from '../../data/courses'
import {
  elevenPage,
  hasBoughtInSale,
  orderCard,
  orderDiscounted,
  orderForOneYuan,
} from '../../data/elevenSale'
import { give, goodsGift, specsOf } from '../../data/gifts'
import { claimGift, courseGifts, examOf } from '../../data/giveaways'
import { picture } from '../../pictures'
import { answer, refuse, remembered, success } from '../../respond'
import type { User } from '../../users'

const bookId = 6501

const book = (user: User) => remembered(user, 'pocket book', () => ({ isClaimed: false }))

/** The state of the free book. 0: can be claimed, 1: claimed, 2: the user has to buy something in the sale first */
const bookStatus = (user: User) => (book(user).isClaimed ? 1 : hasBoughtInSale(user) ? 0 : 2)

answer('act/eleven/index', ({ user }) => success(elevenPage(user)))
answer('act/eleven/one_action', ({ user, fields }) => orderForOneYuan(user, fields))
answer('act/eleven/discount_action', ({ user, fields }) => orderDiscounted(user, fields))
answer('act/eleven/vip_action', ({ user, fields }) => orderCard(user, fields))

answer('act/eleven/receive', ({ user }) =>
  success({
    // In reverse order, so that the sample user's exam isn't the first tab. Otherwise nobody would notice if the page
    // always opened the first tab instead of the user's own.
    lists: [...campaignExams].reverse().map(({ type, title }) => {
      const [first, ...others] = courseGifts(user, type, 'eleven').map(({ icon, ...gift }) => ({
        ...gift,
        image: icon,
      }))
      const pocketBook = {
        id: bookId,
        name: '考点掌中宝 实物书',
        image: picture('goods', '考点掌中宝', 'eleven'),
        type: 2,
        receive_num: 932,
        status: bookStatus(user),
      }
      return { type, title, items: [first, pocketBook, ...others] }
    }),
    share: { ...campaignShare(user, '双11好课免费领'), type: examOf(user) },
  }),
)

answer('act/eleven/receive_action', ({ user, fields: { id, address_id } }) => {
  if (Number(id) !== bookId) {
    const exam = campaignExams.find(({ type }) =>
      courseGifts(user, type, 'eleven').some(gift => gift.id === Number(id)),
    )
    return exam ? claimGift(user, exam.type, id) : refuse('该礼物已下架')
  }
  const status = bookStatus(user)
  if (status) return refuse(status === 1 ? '您已领取过了' : '购买任意资料后即可领取')
  const gift = goodsGift(501)
  const refusal = give(user, gift, { spec_id: specsOf(gift)[0]?.id, address_id })
  if (refusal) return refusal
  book(user).isClaimed = true
  return success(null, '领取成功')
})
