import type { User } from '../users'
import { courseOf } from './courses'
import { homeOf, practiceFigures, productItem } from './home'
import { categories } from './materials'
import { progressOf } from './study'
import { subjectOf } from './subjects'

/** The question bank that both home pages show first, by exam subject. */
export const practiceBanks: Record<number, number> = { 11: 101, 12: 104 }

/** What the older home page reads beside the fields of today's. */
export function olderHome(user: User) {
  const { advert } = homeOf(user)
  const { done_day, done_num, correct_rate } = practiceFigures(user)
  const bank = courseOf(practiceBanks[user.subject])
  return {
    basic: {
      title: subjectOf(user.subject)?.title ?? '',
      day_num: done_day,
      done_num,
      correct_rate,
      every_num: 3068,
      index_img: advert?.image ?? '',
      index_type: advert?.type ?? 0,
      index_url: advert?.url ?? '',
      question: user.subject === 11 ? '上夜班的你，都是什么时候刷题的？' : '',
    },
    vip: bank ? { ...productItem(user, bank), ...progressOf(user, bank) } : null,
    categories,
    mails: ['2027年护士资格考试1月6日起网上报名', '题库已更新至2027版', '学习小组上线，和同事一起打卡吧'],
  }
}
