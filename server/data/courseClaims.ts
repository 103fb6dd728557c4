import { picture, qrPicture } from '../pictures'
import { refuse, remembered, success } from '../respond'
import { type User, users } from '../users'
import { isMobile, ownerOf } from './accounts'
import { type Course, courseOf, giveCourse, ownedCourses } from './courses'

/** Orders from live streams, by the phone number that the buyer gave in the stream. */
const orders: Record<string, { courses: number[]; wasClaimed?: true }> = {
  13800138000: { courses: [1674, 105, 203, 103] },
  13800138001: { courses: [101, 102], wasClaimed: true },
}

interface OrderPhone {
  mobile: string
  /**
   * The phone number that the user's account had when orders were last linked to it. `mobile` is the number with which
   * these orders were made.
   */
  account: string
}

const orderPhone = (user: User) =>
  remembered<OrderPhone>(user, 'orderPhone', () => ({ mobile: '', account: user.mobile }))

function link(user: User, mobile: string) {
  Object.assign(orderPhone(user), { mobile, account: user.mobile })
  for (const id of orders[mobile]?.courses ?? []) giveCourse(user, id)
}

const cardOf = (user: User, { id, title, cover_img, type, temp_type }: Course) => ({
  id,
  title,
  cover_img,
  type,
  temp_type,
  status: ownedCourses(user).has(id) ? 1 : 0,
})
const cardsOf = (user: User, ids: number[]) => ids.map(id => cardOf(user, courseOf(id)!))

export function linkOrders(user: User, number: unknown) {
  const mobile = String(number)
  if (!isMobile(mobile)) return refuse('手机号格式不正确')
  const isTaken = users.some(
    other => other !== user && (other.mobile === mobile || orderPhone(other).mobile === mobile),
  )
  if (isTaken) return refuse('该手机号已绑定其他账号')
  link(user, mobile)
  return success()
}

/**
 * The courses that a user has ordered in live streams, found by the phone number that the user has entered. If the
 * phone number of the user's account has changed since then, the orders made with its new number count instead.
 */
export function claimOf(user: User, webUrl: string) {
  const phone = orderPhone(user)
  if (phone.mobile && phone.account !== user.mobile) link(user, user.mobile)
  const { courses, wasClaimed } = orders[phone.mobile] ?? { courses: [] }
  return {
    mobile: phone.mobile,
    lists: wasClaimed ? [] : cardsOf(user, courses),
    er_code: qrPicture('岚川教育客服'),
    mcm_num: courses.length,
    cards: [
      { icon: picture('medal', '臻'), name: '臻享会员' },
      { icon: picture('medal', '体'), name: '体验会员' },
    ],
    items: [
      {
        image: picture('banner', '外科护理学 考点串讲\n主播推荐'),
        url: `${webUrl}/#/pages/course_purchase/course?id=202`,
      },
      { image: picture('banner', '会员全场享折扣'), url: `${webUrl}/#/pages/members/members` },
    ],
  }
}

/** The phone number that a user has given to get the free courses for fans (users who own at least one course). */
export const fanPhone = (user: User) => remembered(user, 'fanPhone', () => ({ mobile: '' }))

export function takeFanPhone(user: User, number: unknown) {
  const mobile = String(number)
  if (!isMobile(mobile)) return refuse('手机号格式不正确')
  if ((ownerOf(mobile) ?? user) !== user) return refuse('该手机号已存在')
  fanPhone(user).mobile = mobile
  return success()
}

/**
 * What the page with free courses for "fans" shows. `count`: how many courses the user owns. Whoever owns at least one
 * is a fan.
 */
export const fanWelfareOf = (user: User) => ({
  ...fanPhone(user),
  count: ownedCourses(user).size,
  lists: cardsOf(user, [204, 102, 104, 202]),
})

export function mustLearnOf(user: User) {
  const lists = cardsOf(user, [201, 202, 204])
  return { lists, status: lists.some(({ status }) => status) ? 1 : 0 }
}
