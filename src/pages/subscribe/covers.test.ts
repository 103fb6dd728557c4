/*
 * Checks the two cover pages of an exam, `toexam` for a group and `toexam2` for a teacher. A cover
 * loads the exam paper and the user's registration; a tap on 进入考试 then leads to a message, the
 * registration form or the next page, depending on both. `open` supplies a paper that can be
 * started and a complete registration, so a test names only what differs. Where timing matters,
 * `held` keeps answers back until the test releases them with `next`.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage, type PageOptions } from '../../../tests/openPage'

const pages = {
  ...emptyPages,
  './pages/subscribe/toexam.vue': () => import('./toexam.vue'),
  './pages/subscribe/toexam2.vue': () => import('./toexam2.vue'),
}
const group = '/pages/subscribe/toexam?id=7&gid=3'
const teacher = '/pages/subscribe/toexam2?id=7&tid=5'

/**
 * With an empty `exam_id` the tests go for 进入考试; with one such as 31 they use 查看考试结果.
 */
const paper = { id: 7, chapter_id: 9, title: '第一场', status: 1, exam_id: '', bu_num: '0' }
const lists = [{ id: 1, name: '第一部分', alias_name: '单选题', exam_num: 5 }]
const registered = { username: '林一', mobile: '13712345678', number: 'MK-1' }

/**
 * `info` is merged into the paper field by field, while an entry in `answers` replaces the whole
 * answer. Both covers get the same data, so one helper serves group and teacher.
 */
const open = (url: string, { info = {}, answers = {}, ...options }: PageOptions & { info?: object } = {}) => {
  const cover = { info: { ...paper, ...info }, lists }
  return openPage(url, {
    edition: 'web',
    pages,
    answers: {
      'examination/exam': cover,
      'examination/middle_exam': cover,
      'simulation/personal': { info: registered },
      ...answers,
    },
    ...options,
  })
}

/**
 * `id` and `chapter_id` come from `paper`. The tests append the group or teacher id, which is
 * expected last.
 */
const login = '/pages/examination_mock/second?id=7&chapter_id=9&type=1'
const trial = '/pages/subscribe/artificial_exam?chapter_id=9&type=1&id=7'
const form = '报考信息'

// The status is checked before the registration: an exam with status 0, as number or text, is
// refused even without one. A registration without a mobile number, an empty array, null and a
// refusal all lead to the form. For a teacher, `login` needs both exam=1 or 2 in the link and a
// teacher id from the server, where '0' counts as none; otherwise `trial` opens with the link's
// tid. The server's id 6 wins over the 5 in the link.
test.each<[url: string, info: object, registration: unknown, leads: string]>([
  [group, {}, { info: registered }, `${login}&gid=3`],
  [group, { status: '0' }, { info: registered }, '考试未开始'],
  [group, { status: 0 }, { info: null }, '考试未开始'],
  [group, {}, { info: { ...registered, mobile: '' } }, form],
  [group, {}, { info: [] }, form],
  [group, {}, null, form],
  [group, {}, { code: 0, msg: '您还没有报考信息', data: [] }, form],
  [`${teacher}&exam=1`, { tid: '5' }, { info: registered }, `${login}&tid=5`],
  [`${teacher}&exam=2`, { tid: 6 }, { info: registered }, `${login}&tid=6`],
  [`${teacher}&exam=1`, {}, { info: registered }, `${trial}&tid=5`],
  [`${teacher}&exam=1`, { tid: '0' }, { info: registered }, `${trial}&tid=5`],
  [`${teacher}&exam=0`, { tid: 5 }, { info: registered }, `${trial}&tid=5`],
  [teacher, { tid: 5 }, { info: registered }, `${trial}&tid=5`],
])(
  '"进入考试" on %s with %j and the registration %j opens or says %s',
  async (url, info, registration, leads) => {
    const page = await open(url, { info, answers: { 'simulation/personal': registration } })
    await page.tap('进入考试')
    // An opened page counts first, then the form, and the toast last.
    const outcome = page.stack().length > 1 ? page.stack().at(-1) : page.find(form) ? form : page.toast()
    expect(outcome).toBe(leads)
  },
)

test('if the server names no teacher, requests still send the one it named before; a score of 0 is shown', async () => {
  let info: object = { ...paper, tid: 6, exam_id: '31', score: '0', bu_num: '2' }
  const page = await open(`${teacher}&exam=1`, {
    answers: { 'examination/middle_exam': () => ({ info, lists }) },
  })
  // The score arrives as the text '0' and must not be taken for a missing one.
  expect(page.text()).toContain('0分')
  expect(page.text()).toContain('剩余补考次数:2次')
  info = { ...paper, exam_id: 31, score: 80 }
  // One return would not be enough. The second request sends 6 from the first answer, and its own
  // answer names no teacher; only the third request shows that the 6 survives that.
  for (let i = 0; i < 2; i++) {
    push(login)
    await page.settle()
    back()
    await page.settle()
  }
  expect(page.text()).toContain('80分')
  expect(page.sent('middle_exam').map(({ fields }) => fields.tid)).toEqual(['5', '6', '6'])
  await page.tap('查看考试结果')
  expect(page.stack().at(-1)).toBe('/pages/subscribe/exam_result2?exam_id=31&tid=6')
})

test('a group exam and its result are asked for with the id of the group', async () => {
  const page = await open(group, { info: { exam_id: 31 } })
  // Both ids are taken from the link and sent as text.
  expect(page.sent('examination/exam')[0]!.fields).toEqual({ id: '7', gid: '3' })
  await page.tap('查看考试结果')
  expect(page.stack().at(-1)).toBe('/pages/subscribe/exam_result?exam_id=31&gid=3')
})

test('an exam paper without parts cannot be opened, and closing the message about it leaves the page', async () => {
  const page = await open(group, { answers: { 'examination/exam': { info: paper, lists: [] } } })
  expect(page.text()).not.toContain('进入考试')
  await page.tap('好的')
  // The cover was opened directly and has no page below it, so leaving it ends on the index page.
  expect(page.stack()).toEqual(['/pages/index/index'])
})

test('a tap on "进入考试" waits until the registration is loaded, also if the first request for it failed', async () => {
  const registration = held()
  const page = await open(group, { answers: { 'simulation/personal': registration.answer } })
  await page.tap('进入考试')
  expect(page.find(form)).toBeUndefined()
  registration.next('offline')
  await page.settle()
  // A failed request doesn't count as a missing registration, so the form stays closed while the
  // second request is under way.
  expect(page.find(form)).toBeUndefined()
  expect(page.sent('simulation/personal')).toHaveLength(2)

  await page.tap('进入考试')
  registration.next({ info: registered })
  await page.settle()
  // The second tap joins the request that is already running. Both taps together open the exam
  // once, as the stack shows.
  expect(page.sent('simulation/personal')).toHaveLength(2)
  expect(page.stack()).toEqual([group, `${login}&gid=3`])
})

const field = (name: string) => `input[placeholder=请输入${name}]`

// A number in the registration wins over the bound one, even if it arrives as a number and not as
// text. A masked number is not filled in, since its asterisks could never pass the format check.
test.each([
  [null, '13800138000', '13800138000'],
  [{ username: '林一', mobile: null }, '13800138000', '13800138000'],
  [{ mobile: 13712345678 }, '13800138000', '13712345678'],
  [null, '138****8000', ''],
])('with the registration %j and the bound number %s, the form holds "%s"', async (info, mobile, shown) => {
  const page = await open(group, {
    user: { token: 'sample-user', mobile },
    answers: { 'simulation/personal': { info } },
  })
  await page.tap('进入考试')
  expect((page.find(field('手机号')) as HTMLInputElement).value).toBe(shown)
})

test('the exam opens only after the server has accepted the registration; a refused form keeps its texts', async () => {
  const saving = held()
  // Has neither name nor mobile number, so the form opens, but holds values that must survive
  // saving.
  const known = { number: 'MK-1', area: null, wx: 'lin' }
  const page = await open(group, {
    user: { token: 'sample-user' },
    answers: { 'simulation/personal': { info: known }, 'simulation/personal_action': saving.answer },
  })
  const isOpen = () => !!page.find(form)
  // Polls, because the form may take a moment to disappear after it is closed.
  const closed = () => vi.waitFor(() => expect(isOpen()).toBe(false))
  await page.tap('进入考试')

  await page.tap('保存')
  // The checks run in a fixed order and report one problem at a time: consent, name, then mobile
  // number.
  expect(page.toast()).toBe('请阅读并同意信息声明')
  const tick = () => page.find('.agree img')!.getAttribute('src')
  const unticked = tick()
  await page.tap('.agree')
  expect(tick()).not.toBe(unticked)
  await page.tap('保存')
  expect(page.toast()).toBe('请输入姓名')
  await page.type(field('姓名'), '林一')
  await page.tap('保存')
  expect(page.toast()).toBe('请输入手机号')
  // In turn: a prefix that isn't accepted, ten digits, a wrong first digit, and a letter in the
  // last place.
  for (const wrong of ['16612345678', '1371234567', '23712345678', '1371234567a']) {
    await page.type(field('手机号'), wrong)
    await page.tap('保存')
    expect(page.toast(), wrong).toBe('请确认手机号格式')
  }
  expect(page.sent('personal_action')).toHaveLength(0)
  // The space and the hyphen are removed before the check; 13712345678 is sent.
  await page.type(field('手机号'), '137 1234-5678')
  await page.type(field('微信号'), 'lin-1')
  await page.type(field('工作单位'), '三院')

  for (const [refusal, count] of [
    [{ code: 0, msg: '报名已截止' }, 1],
    ['offline', 2],
  ] as const) {
    // Two taps before the answer send one request. The totals 1 and 2 also show that a refusal or
    // a lost connection allows another attempt.
    await page.tap('保存')
    await page.tap('保存')
    expect(page.sent('personal_action')).toHaveLength(count)
    saving.next(refusal)
    await page.settle()
    expect(isOpen()).toBe(true)
    expect(page.root.querySelector<HTMLInputElement>(field('姓名'))!.value).toBe('林一')
  }

  // The user closes the form without saving it, so "进入考试" opens the form again and not the exam.
  await page.tap('[aria-label=关闭]')
  await closed()
  await page.tap('进入考试')
  expect(isOpen()).toBe(true)

  await page.tap('保存')
  saving.next({})
  await page.settle()
  // `number` and the null `area` are sent back unchanged although the user never typed them, while
  // the newly typed `wx` replaces the known one.
  expect(page.sent('personal_action').at(-1)!.fields).toEqual({
    ...known,
    username: '林一',
    mobile: '13712345678',
    wx: 'lin-1',
    unit: '三院',
  })
  await closed()
  await page.tap('进入考试')
  expect(page.stack().at(-1)).toBe(`${login}&gid=3`)
})
