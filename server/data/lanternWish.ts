/*
 * Builds the lantern campaign page, with its courses, pictures and sharing data, and lets each
 * user make one wish. `makeWish` changes the remembered object that `lanternPage` reads, so
 * `wish_status` turns from '0' to '1'.
 */
import { picture, qrPicture } from '../pictures'
import { answerDrawing, refuse, remembered, success } from '../respond'
import type { User } from '../users'
import { campaignShare } from './campaignOffers'
import { courseOf } from './courses'
import { offerWords, salePoster } from './salePosters'

/**
 * The page lists the courses in this order. Each id must be known to `courseOf`, or destructuring
 * its result in `lanternPage` throws.
 */
const sold = [203, 105, 202, 104, 204, 103]

const backImage = salePoster('files/sales/lantern.svg', () => ({
  height: 3000,
  tint: ['#cf3f26', '#a3201c'],
  title: '元宵许愿',
  line: '点一盏灯，愿你一次上岸',
}))

const flower = 'files/sales/flower.svg'
/**
 * Five petals, 360 / 5 = 72 degrees apart around (50, 50). They end 2 units short of that centre,
 * and the circle drawn after them covers the gap.
 */
const petals = [0, 72, 144, 216, 288]
  .map(turn => `<ellipse cx="50" cy="26" rx="15" ry="22" transform="rotate(${turn} 50 50)"/>`)
  .join('')
answerDrawing(
  flower,
  () =>
    `<svg xmlns="http://www.w3.org/2000/svg" width="100" height="100" viewBox="0 0 100 100" fill="#ffd0c2">${petals}<circle cx="50" cy="50" r="10" fill="#ffd76a"/></svg>`,
)

const wish = (user: User) => remembered(user, 'lantern wish', () => ({ made: false }))

export const lanternPage = (user: User) =>
  success({
    lists: sold.map(id => {
      const { title, price, original_price } = courseOf(id)!
      return {
        id,
        image: picture('goods', offerWords(true, id).cover!, 'lantern'),
        label: title,
        origin_price: original_price,
        price,
      }
    }),
    share: {
      ...campaignShare(user, '元宵许愿，一次上岸'),
      back_img: backImage,
      flower_img: `/${flower}`,
      lantern_img: '/pages/activity/lantern/img/lantern.png',
      er_code: qrPicture('https://example.com/lantern'),
      wish_status: wish(user).made ? '1' : '0',
    },
  })

export function makeWish(user: User) {
  if (wish(user).made) return refuse('您已许过愿了')
  wish(user).made = true
  return success()
}
