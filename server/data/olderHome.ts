import type { User } from '../users'
import { examNews } from './examGuide'
import { practiceBank, subjectFigures } from './home'
import { categories } from './materials'
import { practisingToday } from './plans'

/** The app has two home pages, an older and a newer one. This is the data that only the older one uses. */
export const olderHome = (user: User) => ({
  basic: {
    ...subjectFigures(user),
    every_num: practisingToday,
    question: user.subject === 11 ? '上夜班的你，都是什么时候刷题的？' : '',
  },
  vip: practiceBank(user),
  categories,
  // The exam news is cut off at its first comma, because the page shows each of these messages in one short line.
  mails: [examNews().split('，')[0], '题库已更新至2027版', '学习小组上线，和同事一起打卡吧'],
})
