/*
 * Checks that a page finds out by itself whether an action was done when the server's answer to it
 * got lost. The table `onceOnly` describes the actions: the page, the steps up to the decisive
 * tap, and what the server tells before and after. `open` turns an entry into a page with a
 * simulated server, whose switches the test flips while the page is in use. Each entry then goes
 * through three cases on fresh pages: the action was done, it was done but the network stays down
 * for a while, and it never reached the server.
 */
import { expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../tests/openPage'

type Page = Awaited<ReturnType<typeof openPage>>

/**
 * One action under test. `isShown` must be false on the page as first opened and prepared, and
 * true once the page knows that the action is done. `open` takes the list of endpoints from
 * `tells(false)`, so an endpoint that occurred only in `tells(true)` would get no answer from the
 * table.
 */
interface Once {
  route: string
  /** The endpoint that performs the action. */
  action: string
  /** Set if the page shows the server's refusal in a pop-up instead of a toast. */
  tellsRefusal?: boolean
  /**
   * Set if the server performs the action again when it is asked again. "seen": if the server's answer was lost, the
   * page can find out whether the action was done. "unseen": it can't.
   */
  repeats?: 'seen' | 'unseen'
  /** The action moves money, so the page must not do it twice. */
  isMoney?: boolean
  /** The toast that appears once the action is known to be done. */
  says?: string
  /** The server's answer when the action succeeds. */
  answer?: object
  /**
   * The server's answers to all requests except the action itself, by endpoint. `isDone`: whether the server has
   * already performed the action.
   */
  tells: (isDone: boolean) => Record<string, unknown>
  /** All steps before the tap that performs the action; `tap` is that tap. */
  prepare?: (page: Page) => Promise<unknown>
  /**
   * This runs up to three times on the same page, while `prepare` runs only once. If a failed
   * attempt may close a menu or dialog, `tap` itself has to open it again.
   */
  tap: (page: Page) => Promise<unknown>
  /** Whether the page shows the action as done. */
  isShown: (page: Page) => boolean
}

const type = async (page: Page, entries: Record<string, string>) => {
  for (const [field, text] of Object.entries(entries)) await page.type(field, text)
}
const identity = {
  'input[autocomplete=name]': '李丽',
  'input[placeholder="请输入身份证号码"]': '32010219900101002X',
  'input[type=tel]': '13800138009',
  'input[placeholder="请输入验证码"]': '123456',
}
const submit = (page: Page) => page.tap('button[type=submit]')
/**
 * Returns a function, so that the result can serve directly as `isShown`. A missing element counts
 * as not pressed.
 */
const isPressed = (selector: string) => (page: Page) =>
  page.find(selector)?.getAttribute('aria-pressed') === 'true'
/**
 * The answers below add `like_status` to this entry, and one of them also raises `like_num` from 3
 * to 4.
 */
const entry = { id: 5, nickname: '小林', basic_name: '护师', score_json: [], like_num: 3, total_score: 300 }

const me = { id: 9, object_id: 5, member_id: 10001, nickname: '小林同学', avatar: '', replies: [] }
/**
 * A list with an older comment by the user and, once the action is done, a new one with the same text. The page must
 * not take the older one for the new one.
 */
const twice = (content: string, isDone: boolean) =>
  [...(isDone ? [10] : []), 9].map(id => ({ ...me, id, content, create_time: id }))
/**
 * Splitting at a text that occurs twice gives three pieces. The older comment alone gives two, and
 * a comment shown once too often gives four, so both fail.
 */
const isThereTwice = (text: string) => (page: Page) => page.text().split(text).length === 3
const news = { info: { title: '报名开始', url: '', content: '' }, items: [] }
const question = {
  id: 11,
  name: '题干',
  type: 1,
  answer: 'A',
  option: [{ name: 'A', value: 'A', text: '选项A' }],
  collect_status: 0,
}
/**
 * The question in this list stays uncollected whatever the user does. A test that needs its new
 * state must add another endpoint.
 */
const analysis = { 'every/parse': { info: { course_id: 101 }, lists: [question] } }
const practice = { info: { id: 1101, chapter_id: 705, doubt_status: 1 }, lists: [question] }

const onceOnly: Record<string, Once> = {
  "a student's certification": {
    route: '/pages/contract/student',
    action: 'contract/student',
    tellsRefusal: true,
    // The same endpoint answers the page's question and performs the action. `open` tells the two
    // apart by the method: only a POST performs it.
    tells: isDone => ({ 'contract/student': isDone ? { info: { status: '2' } } : {} }),
    prepare: page => type(page, identity),
    tap: submit,
    isShown: page => page.stack().at(-1) === '/pages/contract/student_list',
  },
  "a rejected teacher's new application": {
    route: '/pages/contract/staff',
    action: 'contract/staff',
    // The status goes from 1, with which the page offers a new application, down to 0, with which
    // it shows that one is under review. A plain test for a truthy status would get this the wrong
    // way round.
    tells: isDone => ({
      'contract/staff': { info: { status: isDone ? 0 : 1, username: '李丽', id_card: '32', mobile: '' } },
      'contract/password': { info: { name: '乙公司', number_code: '320500' } },
    }),
    // Two forms follow each other: the code has to be submitted first, and only then can the
    // personal details be typed.
    async prepare(page) {
      await page.tap('重新申请')
      await page.type('input', 'LC2027')
      await submit(page)
      await type(page, identity)
    },
    async tap(page) {
      // A direct click doesn't wait for anything, so `settle` must follow. Otherwise the checks
      // would run before the request has ended.
      page.find('提交审核')!.closest('button')!.click()
      await page.settle()
    },
    isShown: page => !!page.find('审核中'),
  },
  'a new phone number': {
    route: '/pages/contract/student_list',
    action: 'contract/student_mobile',
    tells: isDone => ({
      'contract/student_list': {
        info: { username: '李丽', mobile: isDone ? '13800138009' : '13800138000' },
        lists: [],
      },
    }),
    async prepare(page) {
      await page.tap('[aria-label^=修改手机号]')
      await type(page, { 'input[type=tel]': '13800138009', 'input[placeholder=请输入验证码]': '123456' })
    },
    tap: submit,
    // The new number on the page isn't enough: the form must also have been emptied, as it is
    // after a success.
    isShown: page =>
      page.text().includes('13800138009') && !(page.find('input[type=tel]') as HTMLInputElement).value,
  },
  'the total of the receipts': {
    route: '/pages/contract/receiptList?id=7',
    action: 'contract/receipt_action',
    tells: isDone => ({
      'contract/receipt': { info: { role_type: 1, tuition: '5800', collect_money: isDone ? '5800' : '' } },
    }),
    prepare: page => page.tap('保存'),
    async tap(page) {
      // `prepare` has already opened the dialog for the first tap. Later taps open it again if it
      // has closed in the meantime.
      if (!page.find('确定')) await page.tap('保存')
      await page.tap('确定')
    },
    isShown: page => !!page.find('开具收据'),
  },
  "a fan's phone number": {
    route: '/pages/lesson_get_3/lesson_get_3',
    action: 'scene/exclusive_mobile',
    tells: isDone => ({
      'scene/exclusive': { lists: [], count: 1, mobile: isDone ? '13800138009' : '' },
    }),
    prepare: page => page.type('input', '13800138009'),
    tap: submit,
    isShown: page => !!page.find('暂无领取课程'),
  },
  "last week's reward": {
    route: '/pages/message_center/rank',
    action: 'message/ranking_action',
    // The status is text here. In JavaScript '0' is truthy, so a page that tested it without
    // converting it would take the reward as collected from the start.
    tells: isDone => ({
      'message/ranking': {
        types: [],
        lists: [],
        details: [{ name: '考友', num: 3, score: 10 }],
        mine: { num: 3, correct_num: 9, score: 10, status: isDone ? '1' : '0' },
      },
    }),
    tap: page => page.tap('收下奖励'),
    // The proof is that the button is gone. The check before the first tap makes sure that it was
    // there at all.
    isShown: page => !page.find('收下奖励'),
  },
  'a wish': {
    route: '/pages/activity/lantern/index',
    action: 'act/year/lantern_wish',
    tells: isDone => ({ 'act/year/lantern': { lists: [], share: { wish_status: isDone ? '1' : '0' } } }),
    tap: page => page.tap('许愿'),
    isShown: page => !!page.find('心愿已点亮'),
  },
  "the exam that a campaign's offers are for": {
    route: '/pages/activity/teacher/index',
    action: 'act/teachers/type_action',
    tells: isDone => ({
      'act/teachers/index': { info: { type: isDone ? '2' : '0' }, types: [{ type: 2, name: '护士资格' }] },
    }),
    tap: page => page.tap('确认'),
    // Vue sets this class on an element while its leave transition runs. So the sheet counts as
    // done as soon as it starts to close.
    isShown: page => !!page.find('.van-popup--bottom.van-popup-slide-bottom-leave-active'),
  },
  'a pinned course': {
    route: '/pages/study/study',
    action: 'study/top_action',
    repeats: 'seen',
    tells: isDone => ({
      'study/studies': {
        lists: [{ id: 5, course_type: 1, course_title: '题库', top_num: isDone ? '1' : '0' }],
      },
    }),
    async tap(page) {
      // The menu may still be open from the attempt before, and is opened only if its entry can't
      // be found.
      if (!page.find('置顶')) await page.tap('[aria-label=更多操作]')
      await page.tap('置顶')
    },
    isShown: page => !!page.find('[aria-label=已置顶]'),
  },
  'a follow': {
    route: '/pages/personal/personal?id=7',
    action: 'center/follow_action',
    repeats: 'seen',
    answer: { status: '1' },
    // This is what the page can look up after a lost answer. If the answer does arrive, its own
    // `status` says the same.
    tells: isDone => ({
      'other/person': { info: { nickname: '小林', follow_status: isDone ? '1' : '0' } },
      'other/comment': { lists: [] },
    }),
    tap: page => page.tap('button[aria-busy]'),
    isShown: page => !!page.find('已关注'),
  },
  'a cancelled order': {
    route: '/pages/order/order_detail?id=7',
    action: 'order/order_cancel',
    tells: isDone => ({
      'order/info': { info: { id: 7, order_no: 'N7', pay_amount: 5, status: isDone ? '4' : '0' } },
      'order/index': { lists: [] },
    }),
    async tap(page) {
      await page.tap('取消订单')
      // The user has to confirm the cancellation. `answer` isn't awaited, so `settle` waits for
      // what follows from it.
      page.dialog()!.answer('ok')
      await page.settle()
    },
    isShown: page => !!page.find('删除订单'),
  },
  'a heart on the score wall': {
    route: '/pages/activity/achievement/index',
    action: 'act/achievement/like_action',
    tells: isDone => ({
      'act/achievement/index': { types: [{ title: '点赞榜', type: 1 }], info: {}, share: {} },
      'act/achievement/rank': {
        lists: [{ ...entry, like_status: isDone ? '1' : '0', like_num: isDone ? 4 : 3 }],
      },
    }),
    tap: page => page.tap('button.like'),
    // The count must be exactly 4. A page that added its own heart to the 4 that the server
    // already reports would show 5.
    isShown: page => isPressed('button.like')(page) && page.find('button.like')!.textContent === '4',
  },
  'a heart that a friend asks for': {
    route: '/pages/activity/achievement/index?sid=3',
    action: 'act/achievement/like_action',
    tells: isDone => ({
      'act/achievement/index': {
        info: {},
        pop: { ...entry, rank_num: 2, like_status: isDone ? 1 : 0 },
        share: {},
      },
      'act/achievement/rank': { lists: [] },
    }),
    tap: page => page.tap('button.heart'),
    isShown: isPressed('button.heart'),
  },
  'a heart that a friend asks for until it is given': {
    route: '/pages/activity/achievement/index?sid=3',
    action: 'act/achievement/like_action',
    // Once the heart is given, the server leaves out `pop`, so the only `like_status` left is the
    // one in the ranking. The page must keep showing the friend's entry and take its state from
    // there.
    tells: isDone => ({
      'act/achievement/index': { info: {}, ...(!isDone && { pop: { ...entry, rank_num: 1 } }), share: {} },
      'act/achievement/rank': { lists: [{ ...entry, like_status: isDone ? 1 : 0 }] },
    }),
    tap: page => page.tap('button.heart'),
    isShown: isPressed('button.heart'),
  },
  'the daily sign-in': {
    route: '/pages/index/signIn',
    action: 'sign/sign_action',
    tells: isDone => ({ 'sign/index': { info: { num: 0, day_num: 1, sign_status: isDone ? 1 : 0 } } }),
    tap: page => page.tap('立即签到'),
    isShown: page => !!page.find('今日已签到 明天继续加油噢!'),
  },
  "a newcomer's gift": {
    route: '/pages/invite/get',
    action: 'gift/fresh_action',
    // The status changes from 1 to 2, both of which are truthy, so the page has to compare the
    // value.
    tells: isDone => ({
      'gift/fresh': { lists: [{ id: 9, title: '题库', object_type: 1, receive_status: isDone ? 2 : 1 }] },
    }),
    tap: page => page.tap('立即领取'),
    isShown: page => !!page.find('已领取'),
  },
  'a new phone number of the account': {
    route: '/pages/bindPhone/changephone',
    action: 'center/mobile',
    tells: isDone => ({ 'home/center': { info: { mobile_full: isDone ? '13800138009' : '13800138000' } } }),
    prepare: page =>
      type(page, { 'input[type=tel]': '13800138009', 'input[autocomplete=one-time-code]': '123456' }),
    tap: page => page.tap('立即更换'),
    // Success is read from the stored user instead of the page's text: the stored number must
    // change along with the account's.
    isShown: page => page.storage.get<{ mobile: string }>('user')!.mobile === '13800138009',
  },
  'a coupon': {
    route: '/pages/integral/detail?id=7',
    action: 'coupon/receive_action',
    tells: isDone => ({
      'integral/info': {
        info: { title: '听诊器', status: 1, score: 300, price: 0 },
        coupons: [{ id: 4, name: '满减券', type: 1, money: 5, got_status: isDone ? '1' : '0' }],
      },
    }),
    // The list of coupons is opened only here. It must therefore stay open after a failed attempt,
    // or the next tap would find no button.
    prepare: page => page.tap('领券'),
    tap: page => page.tap('立即领取'),
    isShown: page => !!page.find('已领取'),
  },
  'a refund': {
    route: '/pages/order/order_refuse?id=7&type=1',
    action: 'order/refund_action',
    // `order/refund` answers the same before and after the action. Only the status in
    // `order/info`, which changes from 1 to 5, shows that the refund was requested.
    tells: isDone => ({
      'order/refund': { info: { order_no: 'N7', status: 1, refund_amount: 5 } },
      'order/info': { info: { id: 7, status: isDone ? 5 : 1, refund_status: 0 } },
    }),
    async prepare(page) {
      await page.tap('请选择')
      await page.tap('确认')
    },
    async tap(page) {
      await page.tap('提交')
      page.dialog()!.answer('ok')
      await page.settle()
    },
    isShown: page => page.text().includes('你的申请已提交'),
  },
  'the waybill of a return': {
    route: '/pages/order/order_refuse_logistics?id=7',
    action: 'order/refund_no',
    tells: isDone => ({
      'order/delivery': { lists: [{ id: 1, name: '顺丰', code: 'SF' }], info: { refund_name: '仓库' } },
      // Before the action, the same parcel number was stored with another carrier. The page must not take that for a
      // success.
      'order/info': {
        info: { id: 7, status: 5 },
        refund: { refund_no: 77301, refund_name: isDone ? '顺丰' : '中通' },
      },
    }),
    async prepare(page) {
      // Typed as text, but `order/info` sends the number back as a number. A strict comparison of
      // the two would miss the success.
      await page.type('input', '77301')
      await page.tap('请选择')
      await page.tap('.van-picker__confirm')
    },
    tap: page => page.tap('提交'),
    isShown: page => page.text().includes('你的申请已提交'),
  },
  'the review of a course': {
    route: '/pages/me/learn_evaluation?id=5',
    action: 'center/evaluation_submit',
    // Two different ids are in play: the list holds the course under 5, the id in the page's
    // address, while the record to be reviewed has the id 77. Looking for 77 in the list would
    // find nothing.
    tells: isDone => ({
      'center/evaluation': { info: { id: 77, course_img: '', course_title: '章节题库' } },
      'study/studies': { lists: [{ id: 5, evaluation_status: isDone ? '1' : '0' }] },
    }),
    prepare: page => page.type('textarea', '好'),
    tap: page => page.tap('提交'),
    isShown: page => !!page.find('评价成功！'),
  },
  'a question to the teacher': {
    route: '/pages/vip-subject/detail?course_id=101&chapter_id=5',
    action: 'doubt/question',
    says: '提交成功',
    // Before the action, `dl` is null, so the page must cope with a missing record. Afterwards it
    // holds the question as it was typed.
    tells: isDone => ({
      'exam/exams': practice,
      'doubt/exam': { dl: isDone ? { question: '为什么？' } : null, info: null },
    }),
    async prepare(page) {
      await page.tap('选项A')
      await page.tap('向老师提问')
      await page.type('textarea[placeholder=请描述你的疑问]', '为什么？')
    },
    tap: page => page.tap('.send'),
    isShown: page => page.text().includes('为什么？'),
  },
  'a set of questions': {
    route: '/pages/answerQuestion/index',
    action: 'doubt/compose_action',
    repeats: 'unseen',
    // The answers don't depend on whether the action was done, which is why it counts as "unseen".
    tells: () => ({
      'doubt/mine': { lists: [] },
      'doubt/compose': { lists: [{ id: 3, name: '易错题', exam_num: 10 }] },
    }),
    async prepare(page) {
      await page.tap('组题')
      await type(page, { '[placeholder=填写组题库名称]': '易错题', '[placeholder=输入数量最大100道]': '10' })
    },
    tap: page => page.tap('确定'),
    // The page has no other sign of success than the emptied field, so it must keep the name as
    // long as the outcome is unknown.
    isShown: page => !(page.find('[placeholder=填写组题库名称]') as HTMLInputElement).value,
  },
  'a deleted address': {
    route: '/pages/setting/address',
    action: 'center/address_del',
    tells: isDone => ({ 'center/address': { lists: isDone ? [] : [{ id: 7, name: '王小明' }] } }),
    async tap(page) {
      await page.tap('删除')
      page.dialog()!.answer('ok')
      await page.settle()
    },
    isShown: page => !!page.find('暂无收货地址'),
  },
  'a new address': {
    route: '/pages/setting/address',
    action: 'center/address_add',
    repeats: 'seen',
    says: '地址添加成功！',
    // The user already has an address with exactly the same content. Only the additional entry
    // with its new id, 7, shows that the action was done, so comparing names or streets isn't
    // enough.
    tells: isDone => {
      const place = { province: '河南省', city: '济源市', district: '', address: '人民路1号' }
      const same = { name: '王小明', mobile: '13800138009', ...place }
      return {
        'center/address': { lists: [{ id: 6, ...same }, ...(isDone ? [{ id: 7, ...same }] : [])] },
        'base/areas': { lists: [{ label: '河南省', children: [{ label: '济源市' }] }] },
      }
    },
    async prepare(page) {
      await page.tap('添加收货地址')
      await type(page, {
        '[name=name]': '王小明',
        '[name=mobile]': '13800138009',
        '[name=address]': '人民路1号',
      })
      // The picker is confirmed without choosing anything. This works because the list holds a
      // single province with a single city.
      await page.tap('.region')
      await page.tap('.van-picker__confirm')
    },
    tap: submit,
    // As in `isThereTwice`, three pieces mean that the region appears twice: in the old address
    // and in the new one.
    isShown: page => page.text().split('河南省 济源市').length === 3,
  },
  'a comment on news': {
    route: '/pages/message_center/hotspot_detail?id=5',
    action: 'talk/information_action',
    repeats: 'seen',
    says: '提交成功',
    tells: isDone => ({
      'message/information_info': news,
      'talk/information': { total_page: 1, lists: twice('写一句', isDone) },
    }),
    async prepare(page) {
      await page.tap('写留言')
      await page.type('textarea[placeholder=输入留言内容]', '写一句')
    },
    tap: page => page.tap('发送'),
    isShown: isThereTwice('写一句'),
  },
  'a reply': {
    route: '/pages/message_center/question_detail?id=5',
    action: 'talk/reply_action',
    repeats: 'seen',
    says: '评论提交成功！',
    answer: { id: 11 },
    // The older reply with the same text hangs on the same comment, so the page has to tell the
    // replies apart by more than their text and their place.
    tells: isDone => ({
      'message/question_info': { info: { content: '怎么背？', comment_num: 1 } },
      'talk/question': { lists: [{ ...me, content: '多看', replies: twice('说得对', isDone) }] },
    }),
    async prepare(page) {
      await page.tap('.van-icon-chat-o')
      await page.type('textarea', '说得对')
    },
    tap: page => page.tap('提交'),
    isShown: isThereTwice('说得对'),
  },
  'a question to everybody': {
    route: '/pages/message_center/question',
    action: 'message/question_action',
    repeats: 'seen',
    says: '提问成功！',
    tells: isDone => ({ 'message/question': { lists: twice('怎么背？', isDone) } }),
    async prepare(page) {
      await page.tap('我要提问')
      await page.type('textarea', '怎么背？')
    },
    tap: page => page.tap('发送'),
    isShown: isThereTwice('怎么背？'),
  },
  'a comment on a video': {
    route: '/pages/short_video/short_video?type=1',
    action: 'vod/comment_action',
    repeats: 'seen',
    says: '评论成功',
    answer: { result: { ...me, id: 11, content: '学习了', create_time: 11 } },
    tells: isDone => ({
      'vod/index_play': { lists: [{ id: 1, description: '', comment_num: 1, topic: [] }] },
      'vod/comment': { lists: twice('学习了', isDone) },
    }),
    async prepare(page) {
      await page.tap('[alt=评论]')
      await page.type('form input', '学习了')
    },
    async tap(page) {
      // The form is submitted by an event instead of a tap, so the step has to wait for the page
      // itself.
      page.root.querySelector('form')!.dispatchEvent(new Event('submit'))
      await page.settle()
    },
    isShown: isThereTwice('学习了'),
  },
  'a collected question': {
    route: '/pages/practice/analysis?id=15',
    action: 'talk/exam_collect',
    repeats: 'seen',
    // `type: 1`: the question is now in the user's collection. A second tap would remove it from there on the real
    // server, but not on the one of this test.
    answer: { type: 1 },
    // The list from `analysis` says `collect_status: 0` even after the action. Only `exam/info`
    // knows the new state, so loading the list again would wrongly suggest that nothing was done.
    tells: isDone => ({
      ...analysis,
      'exam/info': { info: { ...question, collect_status: isDone ? 1 : 0 } },
    }),
    tap: page => page.tap('收藏'),
    isShown: page => !!page.find('.van-icon-star'),
  },
  'an error report': {
    route: '/pages/practice/analysis?id=15',
    action: 'talk/exam_rectify',
    repeats: 'unseen',
    says: '提交成功！',
    // The same report is listed before and after the action. Finding it there proves nothing,
    // since it may stem from an earlier time.
    tells: () => ({
      ...analysis,
      'message/rectify': { lists: [{ id: 1, exam_name: '题干', content: '答案是B' }] },
    }),
    async prepare(page) {
      await page.tap('纠错')
      await page.tap('答案')
      await page.type('textarea[placeholder^=请说明]', '答案是B')
    },
    tap: page => page.tap('提交'),
    isShown: page => !(page.find('textarea[placeholder^=请说明]') as HTMLTextAreaElement).value,
  },
  'pieces in the cart': {
    route: '/pages/integral/detail?id=9',
    action: 'integral/cart_add',
    repeats: 'unseen',
    says: '添加购物车成功！',
    // The cart holds 2 pieces in either case. As the page can't know how many there were before,
    // looking into the cart doesn't tell whether this tap added any.
    tells: () => ({
      'integral/info': {
        info: { id: 9, title: '名牌扣', status: 1, score: 20, price: 0, inventory_num: 70, content: '' },
      },
      'integral/cart': { lists: [{ id: 1, points_id: 9, num: '2', spec_id: 0 }], total_page: 1 },
    }),
    prepare: page => page.tap('加入购物车'),
    tap: page => page.tap('.sheet .van-button'),
    isShown: page => page.toast() === '添加购物车成功！',
  },
  'a withdrawal': {
    route: '/pages/share/withdrawal',
    action: 'commission/cash_action',
    repeats: 'seen',
    isMoney: true,
    says: '申请提现成功,审核中请稍候!',
    // The balance drops by the 20 typed below, from 35.60 to 15.60. This difference is what lets
    // the page recognize a withdrawal whose answer was lost.
    tells: isDone => ({ 'commission/index': { info: { amount: isDone ? '15.60' : '35.60' } } }),
    prepare: page => page.type('#money', '20'),
    tap: submit,
    isShown: page => !(page.find('input#money') as HTMLInputElement).value,
  },
}

/**
 * The answer to an action that is asked for again after it was done. Its text differs from that of
 * `busy`, so a toast reveals which of the two refusals the user was told of.
 */
const refusal = { code: 0, msg: '请勿重复提交' }
const busy = { code: 0, msg: '系统繁忙' }

/**
 * Opens the page and does all steps before the tap that performs the action. The server's answer to that
 * tap will be lost. `reaches`: whether the server gets the request and performs the action all the same.
 */
async function open({ route, action, repeats, answer = {}, tells, prepare, tap }: Once, reaches: boolean) {
  // `isDeaf` cuts off all requests, while `isBusy` refuses only those other than the action.
  // `answers` lets the answer to the action through, and `isTwice` notes that the action was
  // performed again.
  const server = { isDone: false, isDeaf: false, isBusy: false, answers: false, isTwice: false }
  const answers = Object.fromEntries(
    [action, ...Object.keys(tells(false))].map(path => [
      path,
      ({ method }: SentRequest) => {
        // This comes first, so that a deaf server doesn't perform the action either.
        if (server.isDeaf) return 'offline'
        if (path !== action || method !== 'POST')
          return server.isBusy ? busy : (tells(server.isDone)[path] ?? null)
        if (server.isDone && !repeats) return refusal
        // This must run before the next line, as it needs the old value: false when the action is
        // performed for the first time, true when it is repeated.
        server.isTwice = server.isDone
        // An answer that gets through implies that the action was performed, even if `reaches` is
        // false. The third case uses this for its last tap.
        server.isDone = reaches || server.answers
        return server.answers ? answer : 'offline'
      },
    ]),
  )
  const page = await openPage(route, { edition: 'web', answers })
  await prepare?.(page)
  return {
    page,
    server,
    tap: () => tap(page),
    // The texts in the page's input fields, by which the test can tell whether the user's entries
    // survive a failure. Text areas aren't included.
    entries: () => [...page.root.querySelectorAll('input')].map(({ value }) => value),
  }
}

async function closeDialog(page: Page) {
  // Works without an open dialog, too, so the test can call it whether or not one is expected.
  page.dialog()?.answer('ok')
  await page.settle()
}

test.each(Object.entries(onceOnly))('%s is shown as done, though the answer was lost', async (_, once) => {
  // Also true for actions without `repeats`: the page must be able to find out about those as
  // well.
  const isSeen = once.repeats !== 'unseen'
  // First case: the server has performed the action, but its answer is lost. The user taps nothing more.
  const first = await open(once, true)
  // Makes sure that `isShown` can tell the two states apart. If it were true from the start, the
  // later checks would prove nothing.
  expect(once.isShown(first.page)).toBe(false)
  await first.tap()
  expect(!!first.page.dialog(), 'what was done says nothing of the network').toBe(!isSeen)
  await closeDialog(first.page)
  // If the page can find out, it must look as it does after a normal success, including the toast
  // if there is one. If it can't, it must not claim a success.
  expect([once.isShown(first.page), first.page.toast(), first.page.dialog()]).toEqual([
    isSeen,
    isSeen ? once.says : undefined,
    undefined,
  ])

  // Second case: the network stays down for a while. After that, a second tap is refused or performs the action again.
  const second = await open(once, true)
  const { server } = second
  const ask = globalThis.fetch
  // Lets the action itself reach the server, and cuts the connection right after it. The page's
  // attempts to look up the result then fail, too.
  globalThis.fetch = async (...request) => {
    const answer = ask(...request)
    // Waits for the request to end, whether or not it fails. The page still gets the original
    // promise, and with it the failure.
    await answer.catch(() => {})
    // Set before the page gets its answer, so no request that the page sends in response can slip
    // through.
    server.isDeaf ||= server.isDone
    return answer
  }
  await second.tap()
  await closeDialog(second.page)
  globalThis.fetch = ask
  expect([once.isShown(second.page), second.page.dialog()]).toEqual([false, undefined])
  server.isDeaf = false
  server.answers = true
  await second.tap()
  // A toast of the action's own comes first. Without one, the wish shows the server's refusal, for
  // example, while the pinned course shows nothing, because its repetition succeeds. A refusal in
  // a pop-up leaves no toast either.
  expect([once.isShown(second.page), second.page.toast()]).toEqual([
    true,
    once.says ?? (once.tellsRefusal || once.repeats ? undefined : refusal.msg),
  ])
  // The simulated server would perform the withdrawal a second time. The page must prevent this by
  // looking up the balance before it sends the request again.
  expect(server.isTwice).toBe(!!once.repeats && !once.isMoney)

  // Third case: the action never reached the server, which at first also refuses the page's own requests. The user must
  // not be told of those refusals.
  const third = await open(once, false)
  const before = [third.entries(), third.page.stack()]
  // In the first round the page can't look anything up, in the second it reads that nothing has
  // changed. The user must hear of the lost request both times.
  for (const isBusy of [true, false]) {
    third.server.isBusy = isBusy
    await third.tap()
    expect(third.page.dialog(), 'that the page can be read says nothing of what was lost').toBeTruthy()
    await closeDialog(third.page)
  }
  // The user must be able to simply try again: the entries are still there, and no other page has
  // opened.
  expect([third.entries(), third.page.stack()]).toEqual(before)
  // The page's own requests were refused with the text of `busy`. No toast means that this text
  // was kept from the user.
  expect([once.isShown(third.page), third.page.toast()]).toEqual([false, undefined])
  if (!once.repeats) return
  // Now the action gets through and must succeed with what was entered at the beginning. This
  // holds for the withdrawal, too: the round before let the page read the unchanged balance of
  // 35.60.
  third.server.answers = true
  await third.tap()
  expect([third.server.isDone, third.page.toast()]).toEqual([true, once.says])
})
