/*
 * Serves the course pages: lists and details, chapters, purchases, and the playing of video
 * lessons. Purchases share one pattern, in which a function builds a basket from the user and the
 * fields, and the basket is then previewed, turned into an order or sold directly. Video calls
 * first look up the lesson, then check mayWatch, and only then give out a video or store progress.
 * Missing courses and lessons are refused with shared answers that are built once, when the module
 * loads.
 */
import { chaptersOf } from '../data/chapterTree'
import { offeredCoupons } from '../data/coupons'
import { fanPhone } from '../data/courseClaims'
import { courseOf, courses, sharedChapters, sloganOf, triedCourses } from '../data/courses'
import { productItem } from '../data/home'
import { inYuan } from '../data/money'
import { orderOf, placeOrder, previewOf, sell } from '../data/orders'
import { reviewsOf } from '../data/reviews'
import { addOnsOf, comboBasket, combosOf, courseBasket, courseSoldAs, saleInfo } from '../data/sales'
import { hasLesson, lessonBasket, remainingBasket } from '../data/singleLessons'
import { progressOf } from '../data/study'
import { planChapter, planChapters } from '../data/studyPlans'
import { lessonOf, mayWatch, videoChapters, videoLessons, videoOf } from '../data/videoCourses'
import { stoppedAt } from '../data/watched'
import { picture } from '../pictures'
import { answer, type Call, pageOf, refuse, success } from '../respond'
import { users } from '../users'

/**
 * This one object is returned to many calls, so no code should change it in place.
 */
const noCourse = refuse('课程不存在或已下架')

answer(
  'course/index',
  ({ user, fields }) => {
    const { lists, total_page } = pageOf(courses, fields)
    return success({
      lists: lists.map(course => ({
        ...productItem(user, course),
        subtitle: sloganOf(course),
        ...progressOf(user, course),
      })),
      total_page,
      banner: [{ image: picture('banner', '在线题库\n碎片时间也能学'), url: '/pages/free/free' }],
    })
  },
  'guest',
)

answer(
  'course/info',
  ({ fields, user }) => {
    const sale = saleInfo(user, fields.id)
    if (!sale) return noCourse
    const sharer = users.find(({ id }) => id === Number(fields.sid))
    // A visit through a shared link is credited to the sharer, not to the visitor. A missing, zero
    // or non-numeric cid is falsy after Number and records nothing, and an unknown sid finds no
    // sharer.
    if (sharer && Number(fields.cid)) sharedChapters(sharer).add(Number(fields.cid))
    // evaluation_num counts the whole list of reviews, although no more than the first three are
    // sent.
    const { reviews, labels } = reviewsOf(sale.info.id)
    return success({
      info: { ...sale.info, evaluation_num: reviews.length },
      composes: sale.composes,
      coupons: offeredCoupons(user, sale.info),
      labels,
      evaluations: reviews.slice(0, 3),
    })
  },
  'guest',
)

answer('course/chapter', ({ fields, user }) => {
  const course = courseOf(fields.id)
  return course ? success(chaptersOf(user, course)) : noCourse
})

answer('course/chapter_child', ({ fields, user }) => {
  const course = courseOf(fields.course_id)
  // An unknown course leaves chapters undefined, so it gets the same refusal as an unknown
  // chapter.
  const chapters = course && chaptersOf(user, course, Number(fields.chapter_id))
  return chapters ? success(chapters) : refuse('章节不存在')
})

// Both paths differ only in the function that makes the list. "as const" keeps each pair a tuple,
// so that listOf is typed as a function and not as a string or a function.
for (const [path, listOf] of [
  ['course/combos', combosOf],
  ['course/binding', addOnsOf],
] as const) {
  answer(
    path,
    ({ fields, user }) => (courseSoldAs(fields.id) ? success({ lists: listOf(fields.id, user) }) : noCourse),
    'guest',
  )
}

const cannotBuy = '你已拥有该课程，无需重复购买'

/**
 * Takes the function that builds the basket and returns the handler. The basket itself isn't sent:
 * it is split off, and previewOf supplies the figures for it beside the remaining lines.
 */
const preview =
  (basketFor: typeof courseBasket | typeof comboBasket) =>
  ({ user, fields }: Call) => {
    const found = basketFor(user, fields)
    if (!found) return refuse(cannotBuy)
    const { basket, ...lines } = found
    return success({ ...lines, ...previewOf(user, basket) })
  }

/**
 * Builds the basket anew with the same function as the preview, so what is ordered comes from the
 * server's data and not from figures the app sends back.
 */
const charge =
  (basketFor: typeof courseBasket | typeof comboBasket) =>
  ({ user, fields }: Call) => {
    const found = basketFor(user, fields)
    return found ? placeOrder(user, found.basket, fields) : refuse(cannotBuy)
  }

answer('course/payment', preview(courseBasket), 'user')
answer('course/payment_action', charge(courseBasket), 'user')
answer('course/combo', preview(comboBasket), 'user')
answer('course/combo_action', charge(comboBasket), 'user')

answer(
  'course/pay_success',
  ({ fields, user }) => {
    const order = orderOf(user, fields.order_id)
    if (!order) return refuse('订单不存在')
    return success({
      info: {
        pay_amount: order.pay_amount,
        order_no: order.order_no,
        type: 0,
        mobile: user.mobile || fanPhone(user).mobile,
      },
    })
  },
  'user',
)

answer('course/single_action', ({ fields, user }) => {
  const [course, lesson] = [Number(fields.id), Number(fields.chapter_id)]
  // This has to come before the basket is built, so that an owner is told the lesson is unlocked
  // and not that it isn't sold singly.
  if (hasLesson(user, course, lesson)) return refuse('本节课程已解锁，去学习吧')
  const basket = lessonBasket(user, course, lesson)
  return basket ? sell(user, basket) : refuse('本节课程不单独出售')
})

answer('course/remaining_action', ({ fields, user }) => {
  const basket = remainingBasket(user, Number(fields.id))
  if (!basket) return refuse(cannotBuy)
  // The price the user saw must still match. Both sides are compared as texts, so a sent price of
  // 99.5 first becomes "99.50". A missing price becomes "NaN" and is refused.
  if (inYuan(basket.total) !== Number(fields.price).toFixed(2)) return refuse('价格已更新，请刷新后重试')
  return sell(user, basket)
})

answer('course/chapter_video', ({ fields, user }) => {
  // The user's study plan has priority. The ordinary video chapters are used only if the plan
  // gives null or undefined; an empty list from the plan would stand.
  const chapters = planChapters(user, fields.id) ?? videoChapters(user, fields.id)
  return chapters ? success(chapters) : noCourse
})

answer('course/chapter_video_child', ({ fields, user }) => {
  const lessons =
    planChapter(user, fields.chapter_id) ?? videoLessons(user, fields.course_id, fields.chapter_id)
  return lessons ? success(lessons) : refuse('章节不存在')
})

const noLesson = refuse('课时不存在')
const notBought = refuse('请先购买该课程')

answer('course/video_info', ({ fields, user }) => {
  const lesson = lessonOf(fields.chapter_id)
  if (!lesson) return noLesson
  if (!mayWatch(user, lesson)) return notBought
  const video = videoOf(user, lesson)
  return video ? success(video) : refuse('视频正在制作，请稍后再来')
})

answer('course/video_url', ({ fields, user }) => {
  // The video id is the lesson id with a prefix: "vod-12" leads to lesson 12. The auth value below
  // uses the full id again.
  const lesson = lessonOf(String(fields.video_id).replace('vod-', ''))
  if (!lesson) return noLesson
  return mayWatch(user, lesson) ? success({ auth: `play-${fields.video_id}` }) : notBought
})

// The app reports how far a video was watched to the main server or to the second one. Both keep the same figures.
for (const path of ['course/video_study', 'second:course/video_study'])
  answer(path, ({ fields, user }) => {
    const lesson = lessonOf(fields.id)
    if (!lesson) return noLesson
    if (!mayWatch(user, lesson)) return notBought
    const seconds = Number(fields.seconds)
    // The condition is negated as a whole so that NaN, from missing or unreadable seconds, is
    // refused too. The upper limit leaves some slack for rounding: for a length of 600, 601 passes
    // and 602 doesn't.
    if (!(seconds > 0 && seconds < lesson.length + 2)) return refuse('学习进度有误')
    triedCourses(user).add(lesson.course_id)
    return success({ rate: stoppedAt(user, lesson, seconds) })
  })
