/*
 * Answers general requests that many pages of the app share: adverts, help, contact details,
 * picture uploads, subjects, legal texts and points for following or inviting. Most answers come
 * from constants or from a single call to other code. The help pages are the exception: one list
 * is written by category, then flattened into `questions`, and the detail page goes back from a
 * question to its category. That works because both lists hold the very same objects.
 */
import { privacyPolicy, userAgreement } from '../data/agreements'
import { areas } from '../data/areas'
import { campaignLink } from '../data/campaign'
import { liveLesson } from '../data/lessons'
import { rewardTask } from '../data/pointsTasks'
import { followsNow } from '../data/signIns'
import { subjectGroups, subjectOf } from '../data/subjects'
import { isPicture, keepPicture } from '../data/uploads'
import { picture, qrPicture } from '../pictures'
import { answer, type Call, refuse, success } from '../respond'

answer('base/advert_view', () => success(), 'guest')

/**
 * `type` is the place where an advert appears. Several entries may share one, and they are sent in
 * this order.
 */
const adverts = [
  { type: 5, image: picture('banner', '高频考点速记手册'), url: '' },
  {
    type: 5,
    image: picture('banner', '考前30天冲刺营\n每天一讲'),
    url: '/pages/course_purchase/course?id=203',
  },
  {
    type: 6,
    image: picture('banner', '学完考点练一练\n考前冲刺密卷'),
    url: 'https://m.example.com/#/pages/course_purchase/course?id=103',
  },
  { type: 7, image: picture('banner', '邀请好友，一起备考'), url: '/pages/share/share2' },
  { type: 8, image: picture('banner', '模考错在哪？\n名师逐题讲解'), url: '/pages/free/free' },
  { type: 8, image: picture('banner', '下一场模考预约中'), url: '' },
  { type: 11, image: picture('banner', '全部资料免费领'), url: '/pages/free/free' },
  { type: 11, image: picture('banner', '每晚八点\n直播间见'), url: '' },
]

/** Adverts between the articles of the older of the app's two home pages. `type` 1: near the top, 2: further down */
const articleAdverts = [
  { type: 1, image: picture('banner', '考点打卡营\n每天三分钟'), url: '/pages/activity/fall/index' },
  { type: 2, image: picture('banner', '纸质考点手册\n加印中'), url: '' },
]

answer(
  'base/advert',
  ({ fields, request }) => {
    const type = Number(fields.type)
    // Type 1 asks for the adverts between articles, whose own `type` has a different meaning. They
    // must not go through the filter below.
    if (type === 1) return success({ lists: articleAdverts })
    // `filter` makes a new array, so the advert pushed below belongs to this answer only and
    // doesn't pile up in `adverts`. A missing or unknown type gives an empty list.
    const lists = adverts.filter(advert => advert.type === type)
    // Type 4 has no entries above, so this is its only advert. Type 11 gets it as the third. It is
    // added here because its link depends on the request.
    if (type === 4 || type === 11)
      lists.push({ type, image: picture('banner', '考前30天冲刺营\n每天一讲'), url: campaignLink(request) })
    return success({ lists })
  },
  'guest',
)

answer(
  'base/customer',
  () =>
    success({
      info: {
        work_time: '工作日 9:00 - 18:00',
        customer_phone: '4000000000',
        customer_wx: qrPicture('岚川教育客服'),
      },
    }),
  'guest',
)

answer('base/teacher', () => success({ teacher: { phone: '4000000000', er_code: qrPicture('陈静老师') } }))

/**
 * The ids come from the positions: the third question of the second category is 10 × 2 + 2 = 22. A
 * category can hold ten questions at most, since an eleventh in the first would get 20, the id of
 * the second category's first. `answers` and `items` keep the same order, so one index fits both.
 * The first question of each category is marked as hot, and moving questions changes their ids.
 */
const problems = [
  {
    title: '账号',
    answers: {
      '怎么更换手机号？':
        '1. 打开“学习”中的“课程领取”，点手机号旁边的“更换手机”。\n2. 输入新手机号和收到的验证码，点“立即更换”，结果马上生效。',
      '怎么注销账号？': '打开“我的 - 功能设置 - 账号注销”，按提示确认。注销后，学习记录和已购课程不能恢复。',
    },
  },
  {
    title: '题库',
    answers: {
      '题目做错了怎么重做？':
        '1. 打开“学习”，点页面顶部的“错题”。\n2. 选择题库和章节，再选“练习模式”，就可以重做；只想看答案，选“背题模式”。',
      '收藏的题目在哪里看？': '打开“学习”，点页面顶部的“收藏”。',
      '题目有错误怎么反馈？': '在题目下方点“纠错”，说明哪里有误。处理结果在“消息中心 - 我的纠错”中查看。',
      '题库多久更新一次？': '每年新大纲公布后全面更新一次，平时发现的错误会随时改正。已购题库免费更新。',
      '换了手机，做题记录还在吗？': '还在。记录跟着账号走，用原来的微信登录就能接着学。',
    },
  },
  {
    title: '支付',
    answers: {
      '付款后课程没有开通怎么办？':
        '1. 重新打开“学习”，看课程是否已经出现。\n2. 在“我的订单”中确认订单已付款。\n3. 付款成功却没有课程，请把订单号发给客服。',
    },
  },
].map(({ title, answers }, i) => ({
  id: i + 1,
  title,
  icon: picture('avatar', title[0]!),
  answers: Object.values(answers),
  items: Object.keys(answers).map((name, n) => ({ id: 10 * (i + 1) + n, name, hot_status: n === 0 ? 1 : 0 })),
}))

/**
 * Holds the same objects as the categories, not copies. The detail page compares them by identity.
 */
const questions = problems.flatMap(category => category.items)

// Leaves out the answers, which the app fetches one at a time from `base/problem/info`. `tops` has
// the first question of each category.
answer('base/problem', () =>
  success({
    tops: questions.filter(({ hot_status }) => hot_status),
    lists: problems.map(({ answers, ...category }) => category),
  }),
)

answer('base/problem/info', ({ fields }) => {
  const question = questions.find(({ id }) => id === Number(fields.id))
  if (!question) return refuse('问题不存在')
  // Finds a category for sure, because the question was taken from one of them. Its place in
  // `items` is also the place of its answer.
  const category = problems.find(({ items }) => items.includes(question))!
  return success({
    info: {
      name: question.name,
      answer: `${category.answers[category.items.indexOf(question)]}\n\n仍有疑问，请联系客服，工作日 9:00 至 18:00。`,
    },
    lists: category.items.filter(other => other !== question),
  })
})

answer('base/live_schedule', () => success({ info: liveLesson() }), 'guest')

async function upload({ fields: { file }, request }: Call) {
  // A form can send plain text under the name `file`, so the type is checked before anything reads
  // from it. The picture's kind is taken from what the upload declares.
  if (!(file instanceof File) || !isPicture(file.type)) return refuse('请选择图片')
  const url = keepPicture(new Uint8Array(await file.arrayBuffer()), file.type)
  // `fullurl` completes the stored address with the host of this request, so it suits whichever
  // address the app used to reach the server.
  return success({ url, fullurl: new URL(url, request.url).href })
}

// Two addresses share one function, so a change to `upload` affects both.
answer('base/upload', upload)
answer('second:base/upload', upload, 'user')

/**
 * Takes the first group apart from the rest, so that the list below can put it second. With groups
 * A, B, C, the order becomes B, A, C. It needs at least two groups, and A must be nursing.
 */
const [nursing, ...others] = subjectGroups
/**
 * The page of the national exams leaves out the first subject of this list. Nursing has national exams, so it mustn't
 * come first.
 */
const subjects = [others[0]!, nursing!, ...others.slice(1)].flatMap(({ items }) =>
  items.map(({ id, title }) => ({ id, title })),
)

// Users whose subject is unknown or not chosen yet get subject 11 as the current one.
answer(
  'base/basic',
  ({ user }) => success({ info: subjectOf(user.subject) ?? subjectOf(11), lists: subjects }),
  'guest',
)

answer('base/qrcode', () => success({ qrcode: qrPicture('新手福利激活群') }), 'guest')

answer('base/areas', () => success({ lists: areas }), 'guest')

// Type 1 is the user agreement. Anything else, even a missing type, gives the privacy policy.
answer(
  'base/about',
  ({ fields }) => success({ value: (Number(fields.type) === 1 ? userAgreement : privacyPolicy).html }),
  'guest',
)

answer(
  'base/subscribe',
  ({ user }) => {
    const follows = followsNow(user)
    // This runs at each request from a user who follows, not just the first, so how repeats count
    // is up to `rewardTask`.
    if (follows) rewardTask(user, 'follow')
    return success({ subscribe: follows ? 1 : 0 })
  },
  'user',
)

/** The app reports here that the user has invited friends to the daily practice. The user gets points for it. */
answer(
  'base/share_action',
  ({ user }) => {
    // The task's name must match one that `rewardTask` knows, like 'follow' above.
    rewardTask(user, 'invitation')
    return success()
  },
  'user',
)
