import { campaignShare } from '../../data/campaignOffers'
import { inRows, offerWords, salePoster } from '../../data/salePosters'
import { answer, success } from '../../respond'

/** `type` 1: a course, 2: a product. The page shows the first and the fourth offer larger than the others. */
const offers = [
  { id: 203, type: 1 },
  { id: 502, type: 2 },
  { id: 202, type: 1 },
  { id: 105, type: 1 },
  { id: 503, type: 2 },
  { id: 512, type: 2 },
]

salePoster('files/static/campaign/july.jpg', () => {
  const [first, second, third, fourth, ...rest] = offers.map(({ id, type }) => ({
    ...offerWords(type === 1, id),
    button: '立即抢购',
  }))
  return {
    height: 1560,
    tint: ['#1779aa', '#1672b8'],
    title: '七月充电季',
    line: '这个夏天，把基础打牢',
    pictured: true,
    offers: inRows(360, 280, [[first!], [second!, third!], [fourth!], rest]),
  }
})

answer('act/july/index', ({ user }) =>
  success({ lists: offers, share: campaignShare(user, '七月充电季，好课好书一起带走') }),
)
