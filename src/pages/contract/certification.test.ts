/*
 * Tests how students and teachers prove who they are before they may see their agreements: the
 * entry page, both application forms and the page for a company code. Which page or step appears
 * depends on the `type` and `status` that the server sends, as numbers or strings. The tests hold
 * back replies to check double taps, users who leave early and answers that arrive in either
 * order. The stack of open pages is the usual proof, since an accepted user must land on the list
 * exactly once.
 */
import { expect, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

/**
 * The four real pages come after the spread, so they win over entries of `emptyPages` with the
 * same path.
 */
const pages = {
  ...emptyPages,
  './pages/contract/login.vue': () => import('./login.vue'),
  './pages/contract/staff.vue': () => import('./staff.vue'),
  './pages/contract/student.vue': () => import('./student.vue'),
  './pages/contract/emitCompany.vue': () => import('./emitCompany.vue'),
}

const open = (route: string, answers: Record<string, unknown>, options = {}) =>
  openPage(`/pages/contract/${route}`, { edition: 'web', pages, answers, ...options })

type Page = Awaited<ReturnType<typeof open>>

/** Answers requests to one path: GET loads the user's application (`load`), POST sends a new one (`take`). */
const both = (load: () => unknown, take: () => unknown) => (request: { method: string }) =>
  request.method === 'POST' ? take() : load()

const field = (label: string) => `input[placeholder="请输入${label}"]`

/** Taps a form's button as often as `taps` says, without a pause. */
async function submit(page: Page, name: string, taps = 1) {
  // The button is looked up once and all clicks run before Vue can render again. A second tap
  // therefore reaches it even if the first one is about to disable it, so the page's own guard is
  // tested.
  const button = page.find(name)!.closest('button')!
  for (let i = 0; i < taps; i++) button.click()
  await page.settle()
}

/**
 * The spaces and the hyphen are deliberate: the form has to strip them, so that what is sent
 * equals `entries`.
 */
async function fill(page: Page, name = '姓名') {
  await page.type(field(name), ' 李丽 ')
  await page.type(field('身份证号码'), '320102 19900101 002X')
  await page.type(field('手机号码'), '138-0013 8009')
  await page.type(field('验证码'), '123456')
}

const entries = { username: '李丽', id_card: '32010219900101002X', mobile: '13800138009', code: '123456' }

const list = '/pages/contract/staff_list'
const staff = '/pages/contract/staff'

const wechat = insideWechat()

// Without a record both roles are offered; otherwise `type` 2 leaves only the student and 1 only
// the teacher. Status 2 leads straight to the list. With status -1 a student gets the form again,
// but a teacher stays on the entry page.
test.each([
  [{}, ['学员', '老师'], '老师', staff],
  [{ info: { type: '2', status: '2' } }, ['学员'], '学员', '/pages/contract/student_list'],
  [{ info: { type: 2, status: -1 } }, ['学员'], '学员', '/pages/contract/student'],
  [{ info: { type: 1, status: 0 } }, ['老师'], '老师', staff],
  [{ info: { type: '1', status: '2' } }, ['老师'], '老师', list],
  [{ info: { type: 1, status: '-1' } }, ['老师'], '老师', '/pages/contract/login'],
])('if the server sends %j, users can enter as %j; "%s" opens %s', async (answer, roles, role, route) => {
  const page = await open('login', { 'contract/index': answer, 'contract/staff': {}, 'contract/student': {} })
  expect(['学员', '老师'].filter(name => page.find(name))).toEqual(roles)
  await page.tap(role)
  expect(page.stack().at(-1)).toBe(route)
})

test('"立即拨打" calls the school', async () => {
  const call = vi.spyOn(location, 'href', 'set').mockImplementation(() => {})
  const { agreementPhone } = settings
  settings.agreementPhone = '02588'
  const page = await open('login', { 'contract/index': {} })
  // Restored before the first check, so that a failed expectation can't leave the changed number
  // behind for other tests.
  settings.agreementPhone = agreementPhone
  expect(page.find('02588')).toBeDefined()
  await page.tap('立即拨打')
  expect(call.mock.calls).toEqual([['tel:02588']])
})

test('the link shared from the entry page contains the user’s id as soon as it is known', async () => {
  const centre = held()
  const { settle } = await open(
    'login',
    { 'contract/index': {}, 'center/main': centre.answer },
    { user: { token: 'sample-user' } },
  )
  const shared = () => decodeURIComponent(wechat.offered.link).split('#/')[1]
  // The link must already work while the user's data is loading, just without `pid`.
  expect(shared()).toBe('pages/contract/login')
  centre.next({ info: { id: 7, nickname: '小林' } })
  await settle()
  expect(shared()).toBe('pages/contract/login?pid=7')
})

/**
 * Has no `status`, because each test adds the one it needs.
 */
const record = { company_name: '甲公司', username: '李丽', id_card: entries.id_card, mobile: entries.mobile }

test.each([
  ['an empty answer', null, '确定'],
  ['no record', { info: [] }, '确定'],
  ['a new one', { info: { ...record, status: '0' } }, '审核中'],
  ['a rejected one', { info: { ...record, status: '1', verify_reason: '照片不清' } }, '提示：照片不清'],
  ['a cancelled one', { info: { ...record, status: -1 } }, '甲公司'],
])('the form opens at the step that fits the record: %s', async (_, answer, shown) => {
  const page = await open('staff', { 'contract/staff': answer })
  expect(page.find(shown)).toBeTruthy()
  // None of these records is approved, so the form must not move on to the list.
  expect(page.stack()).toEqual([staff])
})

test('a teacher whose application was approved is led to the agreements, unless they have left the page', async () => {
  const answers = held()
  const page = await open('login', { 'contract/index': {}, 'contract/staff': answers.answer })
  const certified = { info: { ...record, status: '2' } }
  await page.tap('老师')
  // Leaves while the first load is still pending and opens the form anew, so two loads are
  // waiting. The first answer belongs to the closed page and must not move the user; the second
  // one replaces the open form with the list.
  back()
  push(staff)
  await page.settle()
  answers.next(certified)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/contract/login', staff])
  answers.next(certified)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/contract/login', list])
})

test('a rejected teacher can apply again for another company, and keeps what they had typed', async () => {
  const application = held()
  let loaded: unknown = { info: { ...record, status: 1 } }
  const page = await open('staff', {
    'contract/staff': both(() => loaded, application.answer),
    'contract/password': { info: { name: '乙公司', number_code: '320500' } },
  })
  expect(page.text()).toContain(`姓名：李丽身份证号：${entries.id_card}电话：${entries.mobile}`)
  await page.tap('重新申请')
  await page.type('input', 'LC2027')
  await submit(page, '确定')
  expect(page.sent('contract/password')).toMatchObject([{ method: 'POST', fields: { password: 'LC2027' } }])
  expect(page.text()).toContain('乙公司')
  // Only the SMS code is typed. Name, identity number and phone number come from the rejected
  // application, and `number_code` from the company just found.
  await page.type(field('验证码'), '123456')

  const posts = () => page.sent('contract/staff').filter(({ method }) => method === 'POST')
  await submit(page, '提交审核', 2)
  application.next({ code: 0, msg: '验证码错误' })
  await page.settle()
  await submit(page, '提交审核', 2)
  expect(posts().map(({ fields }) => fields)).toEqual(Array(2).fill({ ...entries, number_code: '320500' }))

  // Set before the reply is released, so that a load after the success fails. The form must still
  // show 乙公司 as under review, which it can know only from its own submission.
  loaded = 'offline'
  application.next(null)
  await page.settle()
  expect(page.toast()).toBe('申请成功,等待审核')
  expect(page.find('乙公司')).toBeDefined()
  expect(page.find('审核中')).toBeTruthy()
  expect(page.find('提交审核')).toBeUndefined()
})

test('a company code is sent once; when it is accepted, its page closes, unless the user has closed it', async () => {
  const codes = held()
  const page = await open('login', { 'contract/index': {}, 'contract/staff_company': codes.answer })
  push(list)
  push('/pages/contract/emitCompany')
  await page.settle()
  await submit(page, '确定')
  expect(page.toast()).toBe('请输入公司代码！')
  await page.type('input', 'LC2027')
  await submit(page, '确定', 2)
  expect(page.sent('staff_company')).toHaveLength(1)
  codes.next({ code: 0, msg: '公司代码错误' })
  await page.settle()
  expect(page.stack().at(-1)).toBe('/pages/contract/emitCompany')
  await submit(page, '确定')
  codes.next(null)
  await page.settle()
  expect(page.stack().at(-1)).toBe(list)

  push('/pages/contract/emitCompany')
  await page.settle()
  // Cancelling must discard the typed code: the count stays at 2, one refused and one accepted
  // request.
  await page.type('input', 'LC2027')
  await page.tap('取消')
  expect([page.stack().at(-1), page.sent('staff_company').length]).toEqual([list, 2])

  push('/pages/contract/emitCompany')
  await page.settle()
  await page.type('input', 'LC2027')
  await submit(page, '确定')
  // The user leaves before the code is accepted. If the late reply closed a page regardless, it
  // would remove the list and uncover the entry page.
  back()
  await page.settle()
  codes.next(null)
  await page.settle()
  expect(page.stack().at(-1)).toBe(list)
})

test('the form tells which field is missing or wrong, one at a time', async () => {
  const page = await open('student', { 'contract/student': null })
  const told: unknown[] = []
  // The rows build on each other, since typed text stays in the form. Each row fixes at most one
  // field, and the message moves on to the next. A name of blanks counts as missing, and
  // 12800138000 is rejected although it has eleven digits.
  for (const [label, text] of [
    ['真实姓名', ' '],
    ['真实姓名', '李丽'],
    ['身份证号码', entries.id_card],
    ['手机号码', '12800138000'],
    ['手机号码', '13800138000'],
  ] as const) {
    await page.type(field(label), text)
    await submit(page, '提交审核')
    told.push(page.toast())
  }
  expect(told).toEqual([
    '请填写姓名！',
    '请填写身份证！',
    '请填写正确的手机号',
    '请填写正确的手机号',
    '请填写验证码！',
  ])
  // The one request is the load when the form opened; no failed check sent anything.
  expect(page.sent('contract/student')).toHaveLength(1)
})

test('an SMS code is only sent to a valid number, and the next one only after two minutes', async () => {
  const page = await open('student', { 'contract/student': null })
  await page.tap('发送验证码')
  expect(page.toast()).toBe('请填写正确的手机号')
  await page.type(field('手机号码'), ' 138 0013 8009')
  // Clicks without waiting, so the next tap comes while the first request is under way. The later
  // tap on the countdown must not send anything either.
  page.find('发送验证码')!.click()
  await page.tap('发送验证码')
  expect(page.toast()).toBe('验证码已发送！')
  await page.tap('120s')
  expect(page.sent('sms_action')).toMatchObject([{ method: 'POST', fields: { mobile: '13800138009' } }])
})

test('once a student has chosen "更新绑定", every further try replaces their binding to another account', async () => {
  const bound = { code: 1, msg: '已被绑定', data: { status: '0' } }
  // Each submission uses up one reply, in this order. The first two report an existing binding;
  // the rest answer the attempts made after "更新绑定".
  const replies: unknown[] = [bound, bound, { code: 0, msg: '验证码错误' }, 'offline', { status: '2' }]
  const page = await open('student', {
    'contract/student': both(
      () => null,
      () => replies.shift(),
    ),
  })
  await fill(page, '真实姓名')
  await submit(page, '提交审核')
  expect(page.find('已被绑定')).toBeTruthy()
  await page.tap('确定')
  await submit(page, '提交审核')
  // Sends the application again by itself, now with `type` 1, so no extra tap on "提交审核" is needed.
  await page.tap('更新绑定')
  await vi.waitFor(() => expect(page.find('更新绑定')).toBeUndefined())
  expect(page.find('验证码错误')).toBeTruthy()
  expect(page.toast(), 'told once').toBeUndefined()
  await page.tap('确定')
  await vi.waitFor(() => expect(page.find('验证码错误')).toBeUndefined())
  await submit(page, '提交审核')
  page.dialog()!.answer('ok')
  await submit(page, '提交审核')
  const posts = page.sent('contract/student').filter(({ method }) => method === 'POST')
  // The choice outlasts both a refusal and a lost reply: the tries go out with `type` 0, 0, 1, 1,
  // 1.
  expect(posts.map(({ fields }) => fields)).toEqual([0, 0, 1, 1, 1].map(type => ({ ...entries, type })))
  expect(page.find('接收成功')).toBeTruthy()
  await page.tap('确定')
  await vi.waitFor(() => expect(page.stack()).toEqual(['/pages/contract/student_list']))
})

// Two events can open the list: the tap on "确定" in the success message, and the reloaded record
// with status 2. Whichever comes second must not open it again.
test.each(['the tap', 'the record'])(
  'the list opens once for an accepted student, even if %s comes first',
  async first => {
    const loads = held()
    const page = await open('login', {
      'contract/index': {},
      'contract/student': both(loads.answer, () => ({ status: 2 })),
    })
    await page.tap('学员')
    loads.next({ info: { ...entries, status: 0 } })
    await page.settle()
    await page.type(field('验证码'), entries.code)
    await submit(page, '提交审核')
    // If the record comes first, the message may be gone already, and then there is nothing to
    // tap.
    const steps = [() => page.find('接收成功') && page.tap('确定'), () => loads.next({ info: { status: 2 } })]
    for (const step of first === 'the tap' ? steps : steps.reverse()) {
      await step()
      await page.settle()
    }
    expect(page.stack()).toEqual(['/pages/contract/login', '/pages/contract/student_list'])
  },
)
