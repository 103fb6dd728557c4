import { answer, success } from '../answers'
import { qrPicture } from '../pictures'

/** What the three posters offer to scan. */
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
