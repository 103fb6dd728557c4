/*
 * Mounts the agreement lists and their search pages through `openPage` against a scripted server,
 * then checks the text shown, the requests sent and the page on top of the stack. `answerList`
 * builds its rows from the page number of each request, so the agreement numbers on screen reveal
 * which pages were loaded and in what order. Tests that need a failure, a delay or a change of
 * data pass a function as the answer, which reads a variable or holds the request back.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

/**
 * These entries follow the spread, so they win over entries of the same path in `emptyPages`.
 */
const pages = {
  ...emptyPages,
  './pages/contract/staff_list.vue': () => import('./staff_list.vue'),
  './pages/contract/student_list.vue': () => import('./student_list.vue'),
  './pages/contract/contract_serch_staff.vue': () => import('./contract_serch_staff.vue'),
  './pages/contract/contract_serch.vue': () => import('./contract_serch.vue'),
}

const info = { username: '周敏华', mobile: '13900139000', company_name: '岚川', avatar: '/zhou.png' }

/**
 * The tag and the bracket in the class name are bait for the search test: both must be treated as
 * plain text. The class name also differs by id, so "(1" occurs in one row only.
 */
const rowOf = (id: number) => ({
  id,
  classes_name: `<i>临床</i>(${id})班`,
  contract_no: `LC${id}`,
  username: '林佳怡',
  mobile: '13900139001',
  status: 1,
})

/** The server's answer: one of the three pages of a list, with two agreements on each page. */
const answerList = ({ fields }: SentRequest) => ({
  info,
  lists: [rowOf(2 * fields.page - 1), rowOf(2 * fields.page)],
  more: 3 - fields.page,
  total_page: 3,
})

/**
 * Both list endpoints get the same answer, so a test must check the path of the requests to know
 * which one a page uses. `more` is spread last and can add or replace answers.
 */
const open = (route: string, answer: unknown = answerList, more = {}) =>
  openPage(`/pages/contract/${route}`, {
    edition: 'web',
    pages,
    answers: { 'contract/staff_list': answer, 'contract/student_list': answer, ...more },
  })

/**
 * Keeps the order on screen and any duplicates, so a page loaded twice would show up as repeated
 * ids.
 */
const numbers = (text: string) => [...text.matchAll(/NO：LC(\d+)/g)].map(([, id]) => Number(id))

/**
 * Maps the name of each tab to the `type` that its requests carry. The order counts, because the
 * test compares the keys with the tabs from left to right.
 */
const teachers = { 全部: '-1', 初审中: '0', 待签署: '1', 审核中: '2', 已生效: '3', 已失效: '4' }
/**
 * Students have no tab for the first state, so positions and types drift apart: 待签署 is their
 * second tab but still sends "1".
 */
const { 初审中: _, ...students } = teachers

// The last column is the keyword before anything is typed: the plain lists send none, the search
// pages send an empty one.
test.each([
  ['staff_list', 'staff_list', teachers, undefined],
  ['student_list', 'student_list', students, undefined],
  ['contract_serch_staff', 'staff_list', teachers, ''],
  ['contract_serch', 'student_list', students, ''],
])('%s: each tab loads all agreements in its state, page by page', async (route, path, tabs, keyword) => {
  const page = await open(route)
  expect([...page.root.querySelectorAll('.names button')].map(tab => tab.textContent)).toEqual(
    Object.keys(tabs),
  )
  for (const [i, [name, type]] of Object.entries(tabs).entries()) {
    await page.tap(`.names button:nth-child(${i + 1})`)
    // Exactly six ids means that the rows of the previous tab were replaced, not added to.
    await vi.waitFor(() => expect(numbers(page.text()), name).toEqual([1, 2, 3, 4, 5, 6]))
    // Each tab accounts for three requests, so those of the third tab (i = 2) start at index 6.
    // The lengths must match as well: tapping the first tab, which is already open, must not load
    // its pages again.
    expect(page.sent(`contract/${path}`).slice(3 * i)).toMatchObject(
      ['1', '2', '3'].map(number => ({ fields: { type, page: number, limit: '10' } })),
    )
  }
  expect(page.requests.at(-1)!.fields.keyword).toBe(keyword)
})

test.each([
  ['staff_list', 'contract_serch_staff'],
  ['student_list', 'contract_serch'],
])('%s leads to each agreement and to its own search', async (route, search) => {
  const page = await open(route)
  await vi.waitFor(() => expect(numbers(page.text())).toHaveLength(6))
  for (const told of [info.username, info.mobile, '[src="/zhou.png"]'])
    expect(page.find(told), told).toBeDefined()
  expect(page.sent('live_schedule')[0]!.fields.type).toBe('12')
  await page.tap('[role=group] .agreement:nth-of-type(2)')
  expect(page.opened()).toBe('/pages/contract/contract_detail?id=2')
  // The search button belongs to the list, so the detail page has to be closed first.
  back()
  await page.settle()
  await page.tap('[aria-label=搜索协议]')
  expect(page.opened()).toBe(`/pages/contract/${search}`)
})

test('an agreement without a number shows no empty "NO："; its date is the one that fits its state', async () => {
  // The row carries two dates; in state 1 the first-review date has to be the one shown.
  const row = { ...rowOf(1), contract_no: null, create_time: '2027-01-01', first_time: '2027-01-05' }
  const page = await open('staff_list', { info, lists: [row] })
  expect(page.text()).toContain('乙方：林佳怡')
  expect(page.text()).toContain('初审日期：2027-01-05')
  expect(page.text()).not.toMatch('NO：')
})

// The second column joins the marks of both rows. "139" occurs twice in 13900139001, which makes
// four marks. "." marks nothing because the keyword isn't a pattern, and "c" marks nothing because
// case counts: the numbers contain "LC".
test.each([
  ['', ''],
  ['NO', 'NO NO'],
  ['乙方：林', '乙方：林 乙方：林'],
  ['139', '139 139 139 139'],
  ['<i>', '<i> <i>'],
  ['(1', '(1'],
  ['.', ''],
  ['c', ''],
])('a search for "%s" highlights "%s" in the results and changes no text', async (keyword, marked) => {
  const page = await open('contract_serch_staff', { lists: [rowOf(1), rowOf(2)], total_page: 1 })
  const before = page.text()
  await page.type('input', keyword)
  await page.tap('搜索')
  const marks = [...page.root.querySelectorAll('mark')].map(mark => mark.textContent)
  expect([marks.join(' '), page.text()]).toEqual([marked, before])
})

test('until the user searches again, typing changes neither the marked words nor the pages loaded next', async () => {
  // Each request waits here until the test releases it, oldest first.
  const held: (() => void)[] = []
  const page = await open(
    'contract_serch',
    (request: SentRequest) => new Promise(resolve => held.push(() => resolve(answerList(request)))),
  )
  const answer = async () => {
    held.shift()!()
    await page.settle()
  }
  // Releases page 1 of the unfiltered list, which makes the page ask for page 2. That request is
  // still waiting when the search starts.
  await answer()
  await page.type('input', '林')
  await page.tap('搜索')
  await page.type('input', '临床')
  // Releases the outdated page 2, not the search result. Its rows must not be marked with a word
  // they weren't searched for.
  await answer()
  expect(page.root.querySelectorAll('mark'), 'the rows of before').toHaveLength(0)
  await answer()
  await answer()
  // Skips the two unfiltered requests. Exactly three may follow, so the outdated answer must not
  // lead to a request for its page 3, and "临床" must not reach the server.
  expect(page.sent('student_list').slice(2)).toMatchObject(
    ['1', '2', '3'].map(number => ({ fields: { page: number, keyword: '林' } })),
  )
  // Two pages of two rows have been answered, with one "林" in each row; page 3 is still waiting.
  expect([...page.root.querySelectorAll('mark')].map(mark => mark.textContent)).toEqual(Array(4).fill('林'))
})

test('if a new search fails, the results of the last one disappear', async () => {
  let answer: unknown = answerList
  // Looks the answer up at each request, so that the test can switch it after the page has opened.
  const page = await open('contract_serch', (request: SentRequest) =>
    typeof answer === 'function' ? answer(request) : answer,
  )
  answer = 'offline'
  await page.type('input', '临床')
  await page.tap('搜索')
  expect([numbers(page.text()), page.text().includes('加载失败')]).toEqual([[], true])
  answer = answerList
  await page.tap('加载失败，点击重试')
  expect(page.sent('student_list').at(-1)).toMatchObject({ fields: { keyword: '临床' } })
  // Clearing the field searches at once, without a tap on the search button.
  await page.tap('[aria-label=清空]')
  expect(page.sent('student_list').at(-1)).toMatchObject({ fields: { keyword: '' } })
})

test('if the server refuses a teacher’s list, the entry page opens; if the network fails, the list stays', async () => {
  vi.useFakeTimers()
  let answer: unknown = 'offline'
  const page = await open('staff_list', () => answer)
  // Gives a delayed redirect ample time to happen; after a mere network failure there must be
  // none.
  await vi.advanceTimersByTimeAsync(3000)
  expect(page.stack()).toEqual(['/pages/contract/staff_list'])
  answer = { code: 0, msg: '请先完成老师认证' }
  await page.tap('加载失败，点击重试')
  expect(page.toast()).toBe('请先完成老师认证')
  await vi.advanceTimersByTimeAsync(1500)
  // The entry page is the only one left on the stack, so going back can't return to the refused
  // list.
  expect(page.stack()).toEqual(['/pages/contract/login'])
})

test('only teachers with a company can launch an agreement; a company certified just now counts, too', async () => {
  vi.useFakeTimers()
  let company_name = ''
  const page = await open('staff_list', async () => {
    // The delay creates a moment in which the page doesn't know yet whether there is a company. A
    // tap in that moment must not claim that it is missing.
    await new Promise(resolve => setTimeout(resolve, 100))
    return { info: { ...info, company_name }, lists: [], more: 0 }
  })
  await page.tap('发起合同')
  expect([page.toast(), page.text()]).toEqual([undefined, expect.not.stringContaining('请先认证公司代码')])
  await vi.advanceTimersByTimeAsync(100)
  await page.tap('发起合同')
  expect(page.toast()).toBe('请先认证公司代码')
  await vi.advanceTimersByTimeAsync(2000)
  expect(page.top().route).toBe('pages/contract/emitCompany')

  company_name = '岚川'
  back()
  await page.settle()
  // Tapped while the reload is under way, when the page may still hold the old, empty company
  // name. It must not send the teacher to certify again, even after the 2.5 seconds below.
  await page.tap('发起合同')
  await vi.advanceTimersByTimeAsync(2500)
  expect(page.top().route).toBe('pages/contract/staff_list')
  await page.tap('岚川')
  expect(page.top().route, 'it can be changed').toBe('pages/contract/emitCompany')
  back()
  await vi.advanceTimersByTimeAsync(100)
  await page.tap('发起合同')
  expect(page.top().route).toBe('pages/contract/staff_contract')
})

test('a new phone number is sent once; after a refusal, the typed text is still there', async () => {
  vi.useFakeTimers()
  let answer: unknown = { code: 0, msg: '验证码错误' }
  const page = await open('student_list', answerList, {
    'contract/sms_action': null,
    'contract/student_mobile': () => answer,
  })
  const submit = () => page.tap('button[type=submit]')
  await page.tap('[aria-label^=修改手机号]')
  const said = []
  // Without a number, the two buttons give different messages, so both are recorded in order.
  for (const act of [() => page.tap('获取验证码'), submit]) {
    await act()
    said.push(page.toast())
  }
  // The space and the hyphen must be gone from the number that is sent.
  await page.type('input[type=tel]', '138 0013-8009')
  await submit()
  said.push(page.toast())
  await page.tap('获取验证码')
  said.push(page.toast())
  expect(said).toEqual(['请输入手机号', '请先输入手机号', '请填写验证码', '验证码已发送'])
  expect(page.sent('sms_action')[0]).toMatchObject({ method: 'POST', fields: { mobile: '13800138009' } })
  expect(page.find('60s')).toBeDefined()

  await page.type('input[placeholder=请输入验证码]', '123456')
  await submit()
  // Counted before the change succeeds, so that the reload of the list afterwards can be told
  // apart.
  const loads = page.sent('student_list').length
  answer = { code: 1, msg: '修改成功' }
  await submit()
  expect(page.toast()).toBe('修改成功')
  await vi.advanceTimersByTimeAsync(1400)
  // Falls between the success and the closing of the form 1500 ms later. It must send nothing: the
  // requests stay at two, the refused one and the accepted one.
  await submit()
  const change = { method: 'POST', fields: { mobile: '13800138009', sms_code: '123456' } }
  expect(page.sent('student_mobile')).toMatchObject([change, change])
  await vi.advanceTimersByTimeAsync(100)
  expect(page.root.querySelector<HTMLInputElement>('input[type=tel]')!.value).toBe('')
  expect(page.sent('student_list').length).toBeGreaterThan(loads)
  await vi.waitFor(() => expect(page.find('确定修改')).toBeUndefined())
})
