/*
 * Serves the home page's status, the user's personal page and the pages reached from there, such
 * as balance, materials, catalogue and skill courses. Most figures are worked out by the data
 * modules at the time of the request, and little is stored here. Two handlers do leave a mark:
 * `home/guide_cache` remembers a guide that was seen, which `home/other` reads later, and
 * `home/more` notes a visit to the catalogue.
 */
import { isWaiting } from '../data/backOffice'
import { campaignLink } from '../data/campaign'
import { catalogueBanner, catalogueOf, cataloguePictures, catalogueVisits } from '../data/catalogue'
import { channelPictures, unreadOf } from '../data/channels'
import { checkinsOf } from '../data/checkins'
import { usableCoupons } from '../data/coupons'
import { practiceFigures } from '../data/doneQuestions'
import { levelOf, likesOf, medalsOf } from '../data/earned'
import { earningsOf, ledgerRows } from '../data/earnings'
import { goodsCards } from '../data/goods'
import { seenGuides } from '../data/guides'
import { homeOf, homePictures, practiceBank, skillCourses } from '../data/home'
import { mallCard, mallItems } from '../data/mallItems'
import { categories, materials } from '../data/materials'
import { signedToday } from '../data/signIns'
import { subjectOf } from '../data/subjects'
import { welfareOf } from '../data/welfare'
import { picture, qrPicture } from '../pictures'
import { answer, answerDrawing, morePages, pageOf, success } from '../respond'
import { maskedMobile } from '../users'

answer(
  'home/guide_cache',
  ({ user, fields }) => {
    // The set holds numbers, and `home/other` asks it for the number 1. Without `Number`, the text
    // '1' from a request would never match.
    seenGuides(user).add(Number(fields.type))
    return success()
  },
  'guest',
)

answer(
  'home/center',
  ({ user, request }) => {
    // `join_num` counts only medals with a star, and `day_num` is the number of different check-in
    // days. The two banners in `lists` go only to users whose `level` is 0 or unset.
    return success({
      info: {
        vip_level: user.level,
        avatar: user.avatar,
        nickname: user.nickname,
        verify_status: isWaiting(user) ? 0 : 1,
        mobile: maskedMobile(user),
        mobile_full: user.mobile,
        ...levelOf(user),
        balance: user.coins,
        amount: earningsOf(user).amount,
        integral: user.points,
        day_num: checkinsOf(user).days.size,
        join_num: medalsOf(user).filter(({ star }) => star).length,
        course_num: likesOf(user).length,
        coupon_num: usableCoupons(user).length,
      },
      lists: user.level
        ? []
        : [
            { image: picture('banner', '免费专区\n每天上新'), url: '/pages/free/free' },
            {
              image: picture('banner', '考前30天冲刺营\n每天一讲'),
              url: campaignLink(request),
            },
          ],
      welfare: welfareOf(user),
    })
  },
  'user',
)

const balanceTasks = [
  { title: '邀请好友一起备考', remark: '每位好友注册得1元红包', path: '/pages/invite/index' },
  { title: '把好课分享给同事', remark: '好友购买得商品价格20%的红包', path: '/pages/share/share' },
  { title: '去首页看看今天上新', remark: '看到适合同事的课，顺手分享', path: '/pages/index/index' },
]

answer(
  'home/balance',
  ({ user }) =>
    success({
      info: earningsOf(user),
      tasks: balanceTasks,
      courses: skillCourses(user),
      goods: goodsCards,
    }),
  'user',
)

// `type` selects the ledger rows before paging, so the pages are counted within that selection.
answer(
  'home/amounts',
  ({ user, fields }) => success(pageOf(ledgerRows(user, Number(fields.type)), fields)),
  'user',
)

answer(
  'home/other',
  ({ user, guest, request }) => {
    // There are three cases. An activity with a path gets the lottery icon and its own path, one
    // without a path gets the camp icon and the campaign link, and with no activity the type is 0
    // and both texts are empty.
    const { activity } = homeOf(user)
    // Unread mail counts as 0 until the user has chosen a subject. Guests are reported as having
    // seen the guide, whatever the set contains.
    return success({
      info: {
        sign_status: signedToday(user) ? 1 : 0,
        mail_num: user.subject ? unreadOf(user) : 0,
        activity_type: activity?.type ?? 0,
        activity_icon: activity ? `/files/home/${activity.path ? 'lottery' : 'camp'}.svg` : '',
        activity_path: activity?.path ?? (activity ? campaignLink(request) : ''),
        basic_title: subjectOf(user.subject)?.title ?? '选择考试',
        guide_status: guest || seenGuides(user).has(1) ? 1 : 0,
      },
    })
  },
  'guest',
)

answer(
  'home/every',
  ({ user }) =>
    success({
      vip: practiceBank(user),
      info: {
        ...practiceFigures(user),
        back_img: '/files/home/poster.svg',
        wx_code: qrPicture('岚川医考 每日一练'),
      },
    }),
  'user',
)

answer(
  'home/material',
  ({ fields }) => {
    const type = Number(fields.type)
    // A `type` that is missing, 0 or not a number is falsy here and shows the materials of all
    // categories.
    const shown = materials.filter(({ category }) => !type || category === type)
    return success({ categories, ...pageOf(shown, fields), ...morePages(shown, fields) })
  },
  'guest',
)

answer(
  'home/more',
  ({ user }) => {
    // Sets the mark on the record that `catalogueVisits` returns, so that function must return the
    // stored object and not a copy.
    catalogueVisits(user).made = true
    return success({ ...catalogueOf(user), banner: catalogueBanner })
  },
  'guest',
)

answer(
  'home/skill',
  ({ user, fields, request }) =>
    success({
      banner: [
        { image: picture('banner', '积分好物节\n学习用品低至五折'), url: '/pages/integral/index' },
        { image: picture('banner', '考前30天冲刺营\n每天一讲'), url: campaignLink(request) },
        { image: picture('banner', '技能提升\n每周三上新'), url: '' },
      ],
      // The app's tab "技能提升" shows prices in money only, so items that cost points are left out.
      lists: pageOf(mallItems.filter(({ score }) => !score).map(mallCard), fields).lists,
      courses: skillCourses(user),
    }),
  'guest',
)

// The three tables are merged first, so their paths must differ. If two tables had the same path,
// only the later picture would get a route.
for (const [path, svg] of Object.entries({ ...homePictures, ...cataloguePictures, ...channelPictures })) {
  answerDrawing(path, () => svg)
}
