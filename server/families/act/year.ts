/*
 * Serves the campaigns around the turn of the year: the year-end sale, free days of membership,
 * free courses, the lantern wishes and a course sold for a single day. The membership gifts are
 * kept here, with a set for each user of those already claimed. Free courses are listed by
 * `courseGifts` and claimed through `claimGift`, both for the user's own exam. Most other pages
 * are built elsewhere and only passed on.
 */
import { campaignShare } from '../../data/campaignOffers'
import { campaignCourses, campaignExams } from '../../data/courses'
import { yearBooksPage, yearEndPage } from '../../data/festivalSales'
import { claimGift, courseGifts, examOf } from '../../data/giveaways'
import { lanternPage, makeWish } from '../../data/lanternWish'
import { extendMembership } from '../../data/memberships'
import { isPaid, shopOrdersOf } from '../../data/shopOrders'
import { videoChapters, videoLessons } from '../../data/videoCourses'
import { picture } from '../../pictures'
import { answer, refuse, remembered, success } from '../../respond'
import { sampleUser, type User } from '../../users'

/** Free days of membership. `type` 1: for all users, 2: only for users who have bought something. */
const memberGifts = [
  { id: 6601, name: '体验会员3天', days: 3, type: 1, receive_num: 8214 },
  { id: 6602, name: '体验会员7天', days: 7, type: 1, receive_num: 5120 },
  { id: 6603, name: '会员半月卡', days: 15, type: 1, receive_num: 2306 },
  { id: 6604, name: '会员月卡', days: 30, type: 2, receive_num: 874 },
  { id: 6605, name: '跨年夜学习卡', days: 1, type: 1, receive_num: 12_045 },
  { id: 6606, name: '元旦三日卡', days: 3, type: 1, receive_num: 3390 },
  { id: 6607, name: '寒假周卡', days: 7, type: 1, receive_num: 1268 },
]

/**
 * The ids that a user has claimed. `remembered` keeps the set for the user, so what the claim adds
 * shows up in the next list. The sample user starts with 6602, so one gift already appears as
 * claimed.
 */
const claimed = (user: User) =>
  remembered(user, 'year-end gifts', () => new Set(user === sampleUser ? [6602] : []))

answer('act/year/index', () => success(yearEndPage()))
answer('act/year/books', ({ user }) => success(yearBooksPage(user)))

// The icon has the name on one line and the days on the next. '体验会员3天' loses its ending and
// becomes '体验会员' above '3天', while '会员月卡' has no such ending and stays whole above '30天'. `days`
// itself isn't sent.
answer('act/year/receive', ({ user }) =>
  success({
    lists: memberGifts.map(({ days, ...gift }) => ({
      ...gift,
      icon: picture('goods', `${gift.name.replace(/\d+天$/, '')}\n${days}天`, 'winter'),
      receive_status: claimed(user).has(gift.id) ? 1 : 0,
    })),
    share: campaignShare(user, '年终好礼，学习不打烊'),
  }),
)

answer('act/year/receive_action', ({ user, fields }) => {
  const gift = memberGifts.find(({ id }) => id === Number(fields.id))
  if (!gift) return refuse('该礼物已下架')
  if (claimed(user).has(gift.id)) return refuse('您已领取过了')
  // One paid order in the shop is enough for a gift of type 2. Orders that aren't paid don't
  // count.
  if (gift.type === 2 && !shopOrdersOf(user).some(isPaid)) return refuse('购买任意资料后即可领取')
  // Marks the gift as claimed only after all checks, so a refused user can try again later, for
  // instance after buying something.
  claimed(user).add(gift.id)
  // A user without a membership has level 0 and gets the days at level 1. Others keep their level.
  extendMembership(user, user.level || 1, gift.days)
  return success(null, '领取成功')
})

// The theme 'newYear' is the only difference from the lantern list further down. Both offer the
// courses for the user's exam.
answer('act/year/books_receive', ({ user }) =>
  success({
    lists: courseGifts(user, examOf(user), 'newYear'),
    share: campaignShare(user, '年货节，好课免费搬回家'),
  }),
)
answer('act/year/books_action', ({ user, fields }) => claimGift(user, examOf(user), fields.id))

answer('act/year/lantern', ({ user }) => lanternPage(user))
answer('act/year/lantern_wish', ({ user }) => makeWish(user))
answer('act/year/lantern_receive', ({ user }) =>
  success({
    lists: courseGifts(user, examOf(user), 'lantern'),
    share: campaignShare(user, '元宵猜灯谜，好课免费领'),
  }),
)
// The same claim as in `books_action`. A course claimed in one campaign goes through the same
// function in the other.
answer('act/year/lantern_action', ({ user, fields }) => claimGift(user, examOf(user), fields.id))

/** The course that the campaign sells for one day only. There is one for each exam. */
const soldToday = (type: unknown) => campaignCourses.find(({ id }) => id === 400 + 10 * Number(type) + 6)

/** The chapters and lessons of a course. `update_status` 1 marks a lesson as new. */
const catalogueOf = (user: User, course?: { id: number; title: string }) =>
  (videoChapters(user, course?.id)?.lists ?? []).map(({ id, name }) => ({
    name: name.replace(' ', ` ${course?.title.split(' ')[0]} `),
    children: (videoLessons(user, course?.id, id)?.lists ?? []).map((lesson, i) => ({
      name: lesson.name,
      update_status: i % 5 === 1 ? 1 : 0,
    })),
  }))

// Each campaign exam needs its course here: exam 2 leads to id 400 + 20 + 6 = 426. If one were
// missing, reading its `id` would make the whole page fail. Only the lessons for the user's own
// exam are included, and `new_list` delivers those for another exam.
answer('act/year/new_year', ({ user }) =>
  success({
    type: examOf(user),
    types: campaignExams.map(({ type, title }) => ({
      type,
      title,
      course_id: soldToday(type)!.id,
      img: picture('banner', `${title}\n考前押题冲刺课`, 'red'),
    })),
    lists: catalogueOf(user, soldToday(examOf(user))),
    share: {
      ...campaignShare(user, '一日秒杀，只在今天'),
      back_img: picture('banner', '新年第一课\n仅此一天', 'red'),
    },
  }),
)

answer('act/year/new_list', ({ user, fields }) => {
  // A missing type becomes NaN and matches no course, so the request is refused instead of getting
  // an empty list.
  const course = soldToday(fields.type)
  return course ? success({ lists: catalogueOf(user, course) }) : refuse('该课程已下架')
})
