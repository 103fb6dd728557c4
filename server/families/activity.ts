import { mustLearnOf } from '../data/courseClaims'
import { currentPlan, shareDay } from '../data/studyPlans'
import { qrPicture } from '../pictures'
import { answer, refuse, success } from '../respond'

/** The app has three posters that advertise a free offer. This is what the QR code on each of them leads to. */
const offers: Record<string, string> = { 1: '考前必修课', 2: '高频考点资料', 3: '模考交流群' }

answer(
  'activity/code',
  ({ fields }) =>
    success({
      info: {
        er_code: qrPicture(offers[fields.type] ?? offers[1]!),
        gzh_code: qrPicture('岚川护理公众号'),
      },
    }),
  'guest',
)

answer('activity/code_index', ({ user }) => success(mustLearnOf(user)))

answer('activity/index', () => success({ info: currentPlan }))

answer('activity/spring_share', ({ user, fields }) =>
  shareDay(user, fields.id) ? success() : refuse('该章节不能分享解锁'),
)
