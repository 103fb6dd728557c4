/*
 * Serves the Teachers' Day campaign: a poster, the page's data and the choice of an exam. The ids
 * in the constants feed both the poster and the page's answer, so changing one changes the picture
 * and the data together. `gift` is drawn on the poster, and the page reports whether the user
 * already has it.
 */
import { campaignShare, chooseExamType, examType } from '../../data/campaignOffers'
import { campaignExams } from '../../data/courses'
import { hasCourse } from '../../data/giveaways'
import { inRows, offerWords, salePoster } from '../../data/salePosters'
import { presentsOf } from '../../data/sales'
import { qrPicture } from '../../pictures'
import { answer, success } from '../../respond'

/** The id of the free book. Users get it from a teacher, whose QR code appears once they have shared the page. */
const gift = 302

/**
 * The poster shows these in three rows of two, cut at 0, 2 and 4. A seventh id would be sent to
 * the app but not drawn.
 */
const ones = [201, 202, 203, 204, 124, 148]
const two = 105
/**
 * These are products, not courses, hence the `false` passed to `offerWords`. They are drawn in two
 * rows of two.
 */
const threes = [501, 503, 512, 518]

salePoster('files/static/campaign/teacher.jpg', () => ({
  height: 5300,
  tint: ['#387e65', '#1f6b52'],
  title: '谢师恩',
  line: '教师节，老师给你送福利',
  headings: [
    ['精选视频课', 880],
    ['买1得6', 2840],
    ['必备资料', 4120],
  ],
  offers: [
    ...inRows(440, 350, [
      [{ title: offerWords(true, gift).title, notes: ['分享给好友，免费领取', '考前速记，边走边背'] }],
    ]),
    ...inRows(
      910,
      600,
      [0, 2, 4].map(i => ones.slice(i, i + 2).map(id => offerWords(true, id))),
    ),
    ...inRows(2870, 1150, [
      [
        {
          ...offerWords(true, two),
          notes: ['一次购买，六本口袋笔记同时到手'],
          presents: presentsOf(two),
          button: '立即抢购',
        },
      ],
    ]),
    ...inRows(
      4150,
      540,
      [0, 2].map(i => threes.slice(i, i + 2).map(id => offerWords(false, id))),
    ),
  ],
}))

// The ids in `threes` go out as strings, while those in `ones` and `two_id` stay numbers.
answer('act/teachers/index', ({ user }) =>
  success({
    info: {
      buy_status: hasCourse(user, gift) ? '1' : '0',
      ones,
      two_id: two,
      threes: threes.map(String),
      er_code: qrPicture('https://example.com/teachers-day'),
      type: examType(user, 'teachers').type,
    },
    types: campaignExams.map(({ type, title }) => ({ type, name: title })),
    share: campaignShare(user, '教师节福利，分享免费领'),
  }),
)

answer('act/teachers/type_action', ({ user, fields }) => chooseExamType(user, 'teachers', fields.type))
