/*
 * Answers the guest pages of a private live lesson: trading a code for an openid, showing offers,
 * and handing out the lesson's QR code. Nothing is stored between these steps. The openid carries
 * the code itself, so subscribing takes the prefix off and looks the code up in `owners` again.
 */
import { owners } from '../data/accounts'
import { courseItem, courseOf } from '../data/courses'
import { goodsCards } from '../data/goods'
import { plans } from '../data/memberships'
import { drawPicture, picture, qrPicture } from '../pictures'
import { answer, answerDrawing, refuse, success } from '../respond'
import type { User } from '../users'

/** The only private live lesson. Users who enter the password get its QR code. */
const lesson = { id: 9, er_code: qrPicture('https://live.example.com/private/9') }
const password = 'hushi2027'

const prefix = 'openid-'

// Tests with `has`, because `owners` can hold a code whose user is `undefined`, as
// `mine/change_wx` leaves behind.
answer(
  'live/authorize',
  ({ fields }) =>
    owners.has(fields.code)
      ? success({ openid: prefix + fields.code })
      : refuse('授权已失效，请重新进入页面'),
  'guest',
)

const cards = [
  {
    icon: picture('course', '会员\n题库+视频'),
    name: '会员卡 题库、视频和模考全部畅学',
    label: ['VIP题库', 'VIP视频'],
    first_price: plans.at(-1)!.price,
    sale_num: 6204,
  },
]

const coursesFor = (user: User, ids: number[]) =>
  ids.map(id => {
    // The `!` relies on the course data containing each id listed in `live/index`.
    const course = courseOf(id)!
    return { ...courseItem(user, course), sale_num: course.sold }
  })

answer(
  'live/index',
  ({ user, fields }) => {
    // Any other id, or none, gets the membership card and the second set of courses.
    const isBooked = Number(fields.id) === lesson.id
    return success({
      cards: isBooked ? [] : cards,
      courses: coursesFor(user, isBooked ? [203, 302] : [102, 104, 202]),
      goods: goodsCards.slice(0, 2),
      share: {
        title: '私密直播预约',
        subtitle: '输入密码，预约老师的小班直播',
        share_img: picture('teacher', '播'),
      },
    })
  },
  'guest',
)

answer(
  'live/subscribe',
  ({ fields }) => {
    if (!owners.has(String(fields.openid).replace(prefix, ''))) return refuse('请先完成微信授权')
    return fields.password === password ? success(lesson) : refuse('密码错误，请核对后重试')
  },
  'guest',
)

/** The picture that chats show beside a shared timetable. */
answerDrawing('files/static/timetable/share.png', () => drawPicture('teacher', '播'))
