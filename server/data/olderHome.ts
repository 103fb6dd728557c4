import type { User } from '../users'
import { examNews } from './examGuide'
import { practiceBank, subjectFigures } from './home'
import { categories } from './materials'
import { practisingToday } from './plans'

/** The data that only the older home page reads, next to what both home pages get. */
export const olderHome = (user: User) => ({
  basic: {
    ...subjectFigures(user),
    every_num: practisingToday,
    question: user.subject === 11 ? '上夜班的你，都是什么时候刷题的？' : '',
  },
  vip: practiceBank(user),
  categories,
  // Only the first part of the news, because the line has room for a few words.
  mails: [examNews().split('，')[0], '题库已更新至2027版', '学习小组上线，和同事一起打卡吧'],
})
