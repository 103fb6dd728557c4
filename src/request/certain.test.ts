import { expect, test } from 'vitest'
import { openPage, type SentRequest } from '../../tests/openPage'

type Page = Awaited<ReturnType<typeof openPage>>

interface Once {
  route: string
  /** What can be done there once. */
  action: string
  /** By a pop-up, which goes with the page. */
  tellsRefusal?: boolean
  /** What the server tells before and after. */
  tells: (isDone: boolean) => Record<string, unknown>
  /** Up to the tap that does it, and that tap. */
  prepare?: (page: Page) => Promise<unknown>
  tap: (page: Page) => Promise<unknown>
  /** Whether the page shows it as done. */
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
const isPressed = (selector: string) => (page: Page) =>
  page.find(selector)?.getAttribute('aria-pressed') === 'true'
const entry = { id: 5, nickname: '小林', basic_name: '护师', score_json: [], like_num: 3, total_score: 300 }

const onceOnly: Record<string, Once> = {
  "a student's certification": {
    route: '/pages/contract/student',
    action: 'contract/student',
    tellsRefusal: true,
    tells: isDone => ({ 'contract/student': isDone ? { info: { status: '2' } } : {} }),
    prepare: page => type(page, identity),
    tap: submit,
    isShown: page => page.stack().at(-1) === '/pages/contract/student_list',
  },
  "a rejected teacher's new application": {
    route: '/pages/contract/staff',
    action: 'contract/staff',
    tells: isDone => ({
      'contract/staff': { info: { status: isDone ? 0 : 1, username: '李丽', id_card: '32', mobile: '' } },
      'contract/password': { info: { name: '乙公司', number_code: '320500' } },
    }),
    async prepare(page) {
      await page.tap('重新申请')
      await page.type('input', 'LC2027')
      await submit(page)
      await type(page, identity)
    },
    async tap(page) {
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
    isShown: page =>
      page.text().includes('13800138009') && !(page.find('input[type=tel]') as HTMLInputElement).value,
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
    tells: isDone => ({
      'gift/fresh': { lists: [{ id: 9, title: '题库', object_type: 1, receive_status: isDone ? 2 : 1 }] },
    }),
    tap: page => page.tap('立即领取'),
    isShown: page => !!page.find('已领取'),
  },
  'a new phone number of the account': {
    route: '/pages/bindPhone/changephone',
    action: 'center/mobile',
    tells: isDone => ({ 'center/main': { info: { mobile: isDone ? '13800138009' : '13800138000' } } }),
    prepare: page =>
      type(page, { 'input[type=tel]': '13800138009', 'input[autocomplete=one-time-code]': '123456' }),
    tap: page => page.tap('立即更换'),
    isShown: page => page.storage.get<{ mobile: string }>('user')!.mobile === '13800138009',
  },
  'a coupon': {
    route: '/pages/integral/detail?id=7',
    action: 'coupon/receive_action',
    tells: isDone => ({
      'integral/info': {
        info: { title: '听诊器', status: 1 },
        coupons: [{ id: 4, name: '满减券', type: 1, money: 5, got_status: isDone ? '1' : '0' }],
      },
    }),
    prepare: page => page.tap('领券'),
    tap: page => page.tap('立即领取'),
    isShown: page => !!page.find('已领取'),
  },
  'a refund': {
    route: '/pages/order/order_refuse?id=7&type=1',
    action: 'order/refund_action',
    tells: isDone => ({
      'order/refund': { info: { order_no: 'N7', status: 1 } },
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
}

const refusal = { code: 0, msg: '请勿重复提交' }

/** Opens the page up to its first tap, whose answer is lost. `reaches`: the server does it all the same. */
async function open({ route, action, tells, prepare, tap }: Once, reaches: boolean) {
  const server = { isDone: false, isDeaf: false }
  const answers = Object.fromEntries(
    [action, ...Object.keys(tells(false))].map(path => [
      path,
      ({ method }: SentRequest) => {
        if (server.isDeaf) return 'offline'
        if (path !== action || method !== 'POST') return tells(server.isDone)[path] ?? null
        if (server.isDone) return refusal
        server.isDone = reaches
        return 'offline'
      },
    ]),
  )
  const page = await openPage(route, { edition: 'web', answers })
  await prepare?.(page)
  return {
    page,
    server,
    tap: () => tap(page),
    entries: () => [...page.root.querySelectorAll('input')].map(({ value }) => value),
  }
}

async function closeDialog(page: Page) {
  page.dialog()?.answer('ok')
  await page.settle()
}

test.each(Object.entries(onceOnly))('%s counts, though its answer was lost', async (_, once) => {
  // Nothing is tapped afterwards.
  const first = await open(once, true)
  expect(once.isShown(first.page)).toBe(false)
  await first.tap()
  await closeDialog(first.page)
  expect([once.isShown(first.page), first.page.toast(), first.page.dialog()]).toEqual([
    true,
    undefined,
    undefined,
  ])

  // The network is gone for a while, and the second tap is refused.
  const second = await open(once, true)
  const { server } = second
  const ask = globalThis.fetch
  globalThis.fetch = async (...request) => {
    const answer = ask(...request)
    await answer.catch(() => {})
    server.isDeaf ||= server.isDone
    return answer
  }
  await second.tap()
  await closeDialog(second.page)
  globalThis.fetch = ask
  expect([once.isShown(second.page), second.page.dialog()]).toEqual([false, undefined])
  server.isDeaf = false
  await second.tap()
  expect([once.isShown(second.page), second.page.toast()]).toEqual([
    true,
    once.tellsRefusal ? undefined : refusal.msg,
  ])

  // The server has never heard of it.
  const third = await open(once, false)
  const before = [third.entries(), third.page.stack()]
  await third.tap()
  await closeDialog(third.page)
  expect([third.entries(), third.page.stack()]).toEqual(before)
  expect([once.isShown(third.page), third.page.toast()]).toEqual([false, undefined])
})
