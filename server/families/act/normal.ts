/*
 * Answers the requests of the campaign where users try e-books for free, plus a presale page.
 * `trials` decides which courses are offered, and both the page and the claim read it. The page
 * sends a gift's id as 6000 plus the course's id and the claim checks the same sum, so the two
 * must change together.
 */
import { bookFigures } from '../../data/books'
import { campaignShare } from '../../data/campaignOffers'
import { campaignBooks, campaignExams, courseOf, wholeCourses } from '../../data/courses'
import { countdown } from '../../data/dates'
import { claimCourse, hasCourse, isExam } from '../../data/giveaways'
import { picture, qrPicture } from '../../pictures'
import { answer, refuse, success } from '../../respond'

const little = campaignBooks.map(({ id }) => id)

/** Ids of the e-books that users can try for free, for each exam. The keys are the `type` of the exam. */
const trials: Record<number, number[]> = {
  2: [301, 302, ...little],
  3: [302, ...little.slice(3)],
  4: [301, ...little.slice(0, 5)],
}

answer('act/normal/try', ({ user, fields }) => {
  // A missing or unknown exam falls back to 2, which is a key of `trials`, so the lookup below
  // finds a list.
  const exam = isExam(fields.type) ? Number(fields.type) : 2
  return success({
    lists: trials[exam]!.map(id => {
      const { title, sold } = courseOf(id)!
      return {
        id: 6000 + id,
        course_id: id,
        name: title,
        type: 1,
        try_num: bookFigures(id).ebook_num,
        receive_num: sold,
        buy_status: hasCourse(user, id) ? 1 : 0,
      }
    }),
    types: campaignExams.map((exam, i) => ({ ...exam, try_id: wholeCourses[i]!.id })),
    share: {
      ...campaignShare(user, '电子书免费试学'),
      back_img: picture('banner', '免费试学\n扫码激活，马上开始'),
      er_code: qrPicture('https://example.com/trial'),
    },
  })
})

answer('act/normal/try_receive', ({ user, fields }) => {
  const course = Number(fields.course_id)
  // Course 301 passes only with id 6301. A missing `course_id` becomes NaN, which equals nothing,
  // so it is refused too.
  if (Number(fields.id) !== 6000 + course) return refuse('该礼物已下架')
  // The books of all exams are allowed, because the claim doesn't look at the exam.
  return claimCourse(user, Object.values(trials).flat(), course)
})

const presaleEnds = countdown(27.5)

answer('act/normal/presale', ({ user }) =>
  success({
    info: {
      id: 501,
      back1: picture('upright', '新书预售', 'red'),
      back2: picture('upright', '考点掌中宝\n2027版\n预售开启', 'red'),
      back3: picture('upright', '', 'red'),
      millisecond: presaleEnds(),
    },
    share: campaignShare(user, '新书预售，先到先得'),
  }),
)
