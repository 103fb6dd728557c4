import { picture } from '../pictures'
import type { User } from '../users'
import { type Course, courseItem, courseOf } from './courses'
import { practiceFigures } from './doneQuestions'
import { examNews } from './examGuide'
import { goodsCards } from './goods'
import { memberPrice, secondsLeft } from './sales'
import { shortVideos, videoRecord } from './shortVideos'
import { progressOf } from './study'
import { subjectOf } from './subjects'

/** What the home tab shows for an exam subject. */
interface SubjectHome {
  /**
   * A campaign whose picture stands in the row of sections at the top of the home tab. `type` 1: a tap opens the app's
   * page `path`, 2: a tap opens the campaign's web page.
   */
  activity?: { type: 1 | 2; path?: string }
  /** The pop-up advert. `type` 0: the app shows it at each start, 1: only once. */
  advert?: { image: string; type: 0 | 1; url: string }
  msg?: string
  /** Ids of the courses that the home tab shows. Empty when the app has nothing for the subject yet. */
  courses: number[]
}

const homes: Record<number, SubjectHome> = {
  11: {
    activity: { type: 1, path: '/pages/activity/lottery' },
    get msg() {
      return examNews()
    },
    courses: [101, 104, 103, 202, 102, 201, 301, 204, 179],
  },
  12: {
    activity: { type: 2 },
    advert: {
      image: picture('goods', '考前30天\n冲刺营'),
      type: 1,
      url: '/pages/course_purchase/course?id=203',
    },
    courses: [104, 202, 302],
  },
  13: {
    advert: { image: picture('goods', '主管护师\n密卷上新'), type: 0, url: '' },
    courses: [103, 201],
  },
  21: { courses: [] },
}

export const homeOf = (user: User): SubjectHome => homes[user.subject] ?? { courses: [101, 102, 201, 301] }

interface CardExtras {
  badge_type?: number
  sham_num?: number
  sham_rate?: number
  buy_num?: number
}

const extras: Record<number, CardExtras> = {
  101: { badge_type: 2 },
  102: { badge_type: 1 },
  104: { badge_type: 2, sham_num: 50, sham_rate: 64, buy_num: 18 },
  301: { sham_num: 100, sham_rate: 35, buy_num: 65 },
}

/** A course as the cards of the home and skill tabs show it. */
export const productItem = (user: User, course: Course) => ({
  ...courseItem(user, course),
  badge_type: 0,
  down_seconds: secondsLeft(course.id),
  sham_num: 0,
  sale_num: course.sold,
  vip_price: memberPrice(course.id),
  ...extras[course.id],
})

const withProgress = (user: User, course: Course) => ({
  ...productItem(user, course),
  ...progressOf(user, course),
})

export const homeCourses = (user: User) => homeOf(user).courses.map(id => withProgress(user, courseOf(id)!))

/** The question bank for practice, on both the present and the older home page. Null if the exam subject has none. */
export function practiceBank(user: User) {
  const bank = courseOf({ 11: 101, 12: 104 }[user.subject])
  return bank ? withProgress(user, bank) : null
}

/** The courses of the skill tab, which are the same for every subject. */
export const skillCourses = (user: User) => [202, 104, 204, 302].map(id => productItem(user, courseOf(id)!))

export const homeGoods = (user: User) =>
  homeOf(user).courses.length ? goodsCards.map((item, i) => ({ ...item, badge_type: [1, 2][i] ?? 0 })) : []

export const homeVideos = (user: User) =>
  homeOf(user).courses.length ? shortVideos.slice(0, 4).map(video => videoRecord(user, video)) : []

/** The user's exam subject, practice figures and pop-up advert, which both the present and the older home page show. */
export function subjectFigures(user: User) {
  const { advert } = homeOf(user)
  const { done_day, done_num, correct_rate } = practiceFigures(user)
  return {
    title: subjectOf(user.subject)?.title ?? '',
    day_num: done_day,
    done_num,
    correct_rate,
    index_img: advert?.image ?? '',
    index_type: advert?.type ?? 0,
    index_url: advert?.url ?? '',
  }
}

const sans = 'font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-weight="600" fill="#8f1a45"'

const sectionPicture = (
  words: string,
) => `<svg xmlns="http://www.w3.org/2000/svg" width="168" height="64" viewBox="0 0 168 64">
<rect width="168" height="64" rx="32" fill="#ffdbe5"/><text x="84" y="42" font-size="29" text-anchor="middle" ${sans}>${words}</text></svg>`

export const homePictures = {
  'files/home/lottery.svg': sectionPicture('天天抽奖'),
  'files/home/camp.svg': sectionPicture('冲刺营'),
  'files/home/practice.svg': `<svg xmlns="http://www.w3.org/2000/svg" width="702" height="160" viewBox="0 0 702 160">
<defs><linearGradient id="g" x2="1"><stop stop-color="#ffdbe5"/><stop offset="1" stop-color="#ffe0c2"/></linearGradient></defs>
<rect width="702" height="160" rx="24" fill="url(#g)"/><circle cx="610" cy="150" r="90" fill="#fff" opacity=".18"/>
<text x="40" y="74" font-size="38" ${sans}>免费专区 每天上新</text><text x="40" y="120" font-size="26" ${sans}>历年真题、考点速记，免费领取</text></svg>`,
  'files/home/poster.svg': `<svg xmlns="http://www.w3.org/2000/svg" width="622" height="756" viewBox="0 0 622 756">
<defs><linearGradient id="g" x2=".4" y2="1"><stop stop-color="#ffb3c8"/><stop offset="1" stop-color="#8fb9ff"/></linearGradient></defs>
<rect width="622" height="756" fill="url(#g)"/><circle cx="540" cy="90" r="170" fill="#fff" opacity=".16"/><circle cx="60" cy="480" r="130" fill="#fff" opacity=".14"/>
<text x="48" y="190" font-size="64" ${sans}>今天也打卡了</text><text x="48" y="262" font-size="34" ${sans}>每天十道题，离上岸近一点</text></svg>`,
}
