/*
 * Runs the campaign "感恩有你", in which users claim free courses for their exam and see a few offers.
 * `statusOf` is the centre: the main page, the list of gifts and the claim all ask it, so they
 * agree on what is locked. Claiming the first two gifts makes `hasCourse` true for them, which
 * opens the locked one at the next request. The order of `coursesFor` therefore matters.
 */
import { campaignShare } from '../../data/campaignOffers'
import { campaignExams, courseOf } from '../../data/courses'
import { countdown } from '../../data/dates'
import { claimCourse, courseGifts, coursesFor, examOf, hasCourse, isExam } from '../../data/giveaways'
import { goodsCard } from '../../data/goods'
import { offerWords, salePoster } from '../../data/salePosters'
import { picture, qrPicture } from '../../pictures'
import { answer, refuse, success } from '../../respond'
import type { User } from '../../users'

/**
 * The position is the state that `statusOf` returns, so the order must stay 0, 1, 2.
 */
const words = ['暂未解锁', '立即领取', '立即学习']

/** A gift's state. 0: locked, 1: can be claimed, 2: claimed. One gift is locked until the first two are claimed. */
function statusOf(user: User, exam: number, course: number) {
  // The lock is on the last gift but one. With six courses A to F, `others` is C, D, E, F and
  // `at(-2)` is E. If fewer than two courses follow the first two, `at(-2)` is undefined and
  // nothing is locked.
  const [first, second, ...others] = coursesFor(exam)
  // Comes before the check of the lock, so a course the user already has counts as claimed even if
  // the first two gifts aren't.
  if (hasCourse(user, course)) return 2
  const isLast = course === others.at(-2)
  return isLast && !(hasCourse(user, first!) && hasCourse(user, second!)) ? 0 : 1
}

answer('act/thanks/receive', ({ user, fields }) => {
  // The exam chosen on the page comes first. Without a valid one, the user's own exam is taken.
  const exam = isExam(fields.type) ? Number(fields.type) : examOf(user)
  return success({
    lists: courseGifts(user, exam, 'harvest').map(({ name, course: cid, ...gift }) => {
      const status = statusOf(user, exam, cid)
      // State 0 becomes undefined, which JSON leaves out, so a locked gift arrives without
      // `status`. The text of its button still says that it is locked.
      return { ...gift, cid, title: name, status: status || undefined, btn: words[status] }
    }),
    types: campaignExams.map(one => ({ ...one, act_status: one.type === exam ? 1 : 0 })),
    share: campaignShare(user, '感恩有你，好课相送'),
  })
})

answer('act/thanks/receive_action', ({ user, fields }) => {
  const exam = Number(fields.type)
  const course = Number(fields.cid)
  // The exam is checked first, so `coursesFor` is only asked about exams that exist. A missing
  // `cid` becomes NaN and isn't in the list.
  if (!isExam(exam) || !coursesFor(exam).includes(course)) return refuse('该礼物已下架')
  // Only state 0 stops here. A gift that was already claimed has state 2 and goes on to
  // `claimCourse`, which decides the answer.
  if (!statusOf(user, exam, course)) return refuse('先领取前两份礼物吧')
  return claimCourse(user, coursesFor(exam), course)
})

const backImage = salePoster('files/sales/thanks.svg', () => ({
  height: 2600,
  tint: ['#a9611b', '#a8541a'],
  title: '感恩有你',
  line: '一路同行，好礼相送',
}))

/** What the campaign "感恩有你" shows about a course or, if `course` is false, about a product of the shop. */
function cardOf(course: boolean, id: number) {
  // Courses and products share these four fields, so one card fits both.
  const { title, label, price, original_price } = course ? courseOf(id)! : goodsCard(id)
  return {
    icon: picture('goods', offerWords(course, id).cover!, 'harvest'),
    name: title,
    subtitle: course ? '跟着老师学，进度看得见' : goodsCard(id).subtitle,
    label: label[0] ?? '',
    money: price,
    price: original_price,
  }
}

const offerEnds = countdown(25.5)

// Shows only the last four gifts. Of six, these are the third to the sixth, so the locked one, the
// fifth, is among them. Here the state is sent as a string, so a locked gift has '0'.
answer('act/thanks/index', ({ user }) => {
  const exam = examOf(user)
  return success({
    gifts: courseGifts(user, exam, 'harvest')
      .slice(-4)
      .map(({ name, icon, receive_num, course }) => {
        const status = statusOf(user, exam, course)
        return { icon, name, receive_num, status: String(status), btn: words[status] }
      }),
    product: { id: 202, type: 1, ...cardOf(true, 202), millisecond: offerEnds() },
    lists: [
      { btn: '精讲课', ...cardOf(true, 203) },
      { btn: '题库', ...cardOf(true, 105) },
      { btn: '图书', ...cardOf(false, 501) },
      { btn: '文具', ...cardOf(false, 504) },
    ],
    share: {
      ...campaignShare(user, '感恩有你，好课相送'),
      back_img: backImage,
      er_code: qrPicture('https://example.com/thanks'),
    },
  })
})
