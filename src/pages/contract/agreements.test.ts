/*
 * Tests how an agreement is written by a teacher, signed by a student and shown to both. The tests
 * open real pages against a scripted server and compare what the user sees with what was sent.
 * Many answers are functions that read a local variable or a shared object, so a test can change
 * the server's state between two steps. The main concern is a reply that gets lost: the page must
 * then find out from a fresh load whether its request took effect, and must not send it twice.
 * Held replies keep a request pending while the test taps on.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

beforeEach(() => {
  // Only these three are faked; other timers and animation frames stay real. The date is fixed,
  // and tests that wait for a delayed change of page advance the clock themselves.
  vi.useFakeTimers({ toFake: ['Date', 'setTimeout', 'clearTimeout'], now: new Date(2027, 0, 5, 7) })
  // The fixed picture makes a newly drawn signature easy to tell from the saved `/old.png`.
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,new')
})
afterEach(() => {
  vi.useRealTimers()
})

type Page = Awaited<ReturnType<typeof openPage>>

/**
 * The server's record as a student sees it (`role_type` '2') while it waits for a signature
 * (`status` '1'). Numbers are strings here, while the tests below often override them with real
 * numbers, so the page has to cope with both. The `&` in `contract_file` shows whether the address
 * survives being passed on in a page's query.
 */
const record = {
  id: '5',
  contract_no: 'LC5',
  status: '1',
  role_type: '2',
  edit_status: '1',
  sign_img: '/old.png',
  agree_file: '/plain.png',
  contract_file: '/a.png?x=1&y=2',
  first_name: '岚川医考',
  nickname: '周敏华',
  first_phone: '02583216600',
  username: '林佳怡',
  id_card: '320115',
  mobile: '13900139001',
  tuition: '9800.00',
  money: '500.00',
  subject_name: '护士',
  classes_name: '冲刺班',
  year: '3',
  create_time: '2027-01-04',
  remark: '分两次付',
}

/**
 * `info` replaces single fields of the record, whereas `answers` replaces whole replies, including
 * the one for `contract/info`.
 */
const openAgreement = (info: object, answers = {}) =>
  openPage('/pages/contract/contract_detail?id=5', {
    edition: 'web',
    answers: {
      'contract/info': { info: { ...record, ...info }, lists: [{ title: '初审', remark: '已通过' }] },
      ...answers,
    },
  })

/**
 * Lists the labels in the bottom bar in order and marks disabled buttons, so one comparison covers
 * presence, order and state.
 */
const buttonsOf = ({ root }: Page) =>
  [...root.querySelectorAll<HTMLButtonElement>('footer.bar button')].map(
    ({ textContent, disabled }) => textContent!.trim() + (disabled ? ' (inert)' : ''),
  )

// A teacher's "修改" depends on `edit_status`: 0 disables it, while '1' and '2' leave it enabled. A
// student can sign only in status 1. In statuses 4 and 6 "签字" stays enabled, but the button beside
// it only names the state.
test.each([
  ['teacher', { role_type: 1, status: 0 }, ['确定', '修改']],
  ['teacher', { role_type: 1, status: 3, edit_status: 0 }, ['确定', '修改 (inert)']],
  ['teacher', { role_type: 1, status: 6, edit_status: '2' }, ['确定', '修改']],
  ['student', { status: 0 }, []],
  ['student', { status: 1 }, ['签字', '确定签署']],
  ['student', { status: 2 }, ['查看', '审核中 (inert)']],
  ['student', { status: 3 }, ['查看', '下载']],
  ['student', { status: 4 }, ['签字', '已失效 (inert)']],
  ['student', { status: 5 }, []],
  ['student', { status: 6 }, ['签字', '已终止 (inert)']],
])('a %s with the agreement %o sees the buttons %j', async (_, info, buttons) => {
  const page = await openAgreement(info)
  expect(buttonsOf(page)).toEqual(buttons)
  // The comparison is strict, which works because each row gives `status` as a number. Receipts
  // can be opened only in status 3, for both roles.
  expect(page.find('收款收据')!.closest('button')!.disabled).toBe(info.status !== 3)
})

// For "查看" a student gets `contract_file` and a teacher gets `agree_file`. If the teacher's file
// is null, nothing opens and the detail page stays on top.
test.each([
  ['查看', { status: 2 }, '/pages/showimg/showimg?imgs=["/a.png?x=1&y=2"]&current=0'],
  ['查看', { role_type: 1, status: 2 }, '/pages/showimg/showimg?imgs=["/plain.png"]&current=0'],
  ['查看', { role_type: 1, status: 2, agree_file: null }, '/pages/contract/contract_detail?id=5'],
  ['下载', { status: 3 }, '/a.png?x=1&y=2'],
  ['收款收据', { status: 3 }, '/pages/contract/receiptList?id=5'],
  ['修改', { role_type: 1, status: 0 }, '/pages/contract/staff_contract?id=5'],
])('"%s" opens the page or picture of this agreement', async (button, info, opened) => {
  const page = await openAgreement(info)
  expect(page.sent('contract/info')[0]!.fields).toEqual({ id: '5' })
  expect(page.text()).toMatch(/编号：LC5.*甲方：岚川医考经办人：周敏华电话：02583216600/)
  expect(page.text()).toContain('乙方：林佳怡身份证号：320115电话：13900139001')
  expect(page.text()).toContain('初审:已通过')
  expect(page.text()).toContain('学费：9800.00元首笔款：500.00元')
  expect(page.text()).toMatch(
    /学科：护士报考班次：冲刺班协议期限：3学年协议状态：\S{3}发起日期：2027-01-04协议备注：分两次付/,
  )
  await page.tap(button)
  // A picture may appear in an overlay instead of on a page of its own. The overlay counts first;
  // without one, the opened address is decoded so that the JSON list in `imgs` can be compared as
  // plain text.
  const picture = document.querySelector('.van-image-preview img')?.getAttribute('src')
  expect(picture ?? decodeURIComponent(page.opened()!)).toBe(opened)
})

test.each([
  ['the server has confirmed the signature', null, '合同签署成功！'],
  ['the answer to the signature was lost', 'offline', undefined],
])('an agreement can’t be signed again while its new state loads: %s', async (_, answer, toast) => {
  let info: unknown = { info: record }
  const page = await openAgreement(
    {},
    {
      'contract/info': () => info,
      'contract/sign_action'() {
        // The reload after signing fails, so the page knows that it has sent a signature but not
        // what state the agreement is in now.
        info = 'offline'
        return answer
      },
    },
  )
  await page.tap('确定签署')
  await page.tap('取消')
  expect(page.sent('contract/sign_action')).toHaveLength(0)
  await page.tap('确定签署')
  await page.tap('确定')
  page.dialog()?.answer('ok')
  expect(page.toast()).toBe(toast)
  // This second attempt must not send anything. The page first needs the new state, and that load
  // still fails.
  await page.tap('确定签署')
  await page.tap('确定')
  expect(buttonsOf(page)).toEqual(['签字 (inert)', '确定签署'])
  // Once the load succeeds, the tap brings up status 2 instead of another signature.
  info = { info: { ...record, status: 2 } }
  await page.tap('确定签署')
  expect(buttonsOf(page)).toEqual(['查看', '审核中 (inert)'])
  // `toMatchObject` also compares the length of an array, so this proves that a single signature
  // was sent in the whole test.
  expect(page.sent('contract/sign_action')).toMatchObject([{ method: 'POST', fields: { id: '5' } }])
})

// The status that a fresh load returns decides the outcome. With 2 or 3 the signature has
// evidently arrived, so no error shows. With 0 or 6 its fate stays unknown, and the user is told.
test.each([
  ['signed', 2, false],
  ['signed and in force', 3, false],
  ['back in review, as its teacher has edited it', 0, true],
  ['terminated', 6, true],
])('signing got no answer, the agreement is %s (%i): an error shows: %j', async (_, status, isUnknown) => {
  const info = { ...record }
  const page = await openAgreement(
    {},
    {
      'contract/info': () => ({ info }),
      'contract/sign_action'() {
        // Changes the object that `contract/info` returns, so the next load sees the new status
        // although this reply is lost.
        info.status = String(status)
        return 'offline'
      },
    },
  )
  await page.tap('确定签署')
  await page.tap('确定')
  expect(!!page.dialog()).toBe(isUnknown)
})

// The user must sign the terms that were on screen when they tapped "确定签署". The page therefore
// compares these with the server's current terms after the confirmation and signs only if both
// agree.
test('if the terms have changed, the new ones are shown instead of signed; the next try signs them', async () => {
  const info = { ...record, tuition: '9800.00' }
  let isLost = false
  const page = await openAgreement({}, { 'contract/info': () => (isLost ? 'offline' : { info }) })
  const signed = () => page.sent('contract/sign_action').length
  isLost = true
  await page.tap('确定签署')
  await page.tap('确定')
  // Without a fresh copy of the terms there is nothing to compare with, so the page reports an
  // error and sends no signature.
  expect([signed(), !!page.dialog()], 'nobody knows the terms').toEqual([0, true])
  page.dialog()!.answer('ok')
  isLost = false
  // Both rounds must end unsigned. In the second one the page already holds 12900.00 when the user
  // confirms, so comparing only the latest two loads would miss that the user had agreed to
  // 12800.00.
  for (const tuition of ['12800.00', '12900.00']) {
    await page.tap('确定签署')
    info.tuition = tuition
    // The page learns of the first new price only when the user confirms. It learns of the second one earlier, while
    // the dialog that asks for confirmation is open.
    if (tuition === '12900.00') dispatchEvent(new Event('online'))
    await page.settle()
    await page.tap('确定')
    expect([signed(), page.toast()]).toEqual([0, '协议内容已更新，请确认后再签署'])
    expect(page.text()).toContain(`${tuition}元`)
  }
  await page.tap('确定签署')
  await page.tap('确定')
  expect([signed(), page.toast(), page.loading()]).toEqual([1, '合同签署成功！', undefined])
})

test('a refused signature disappears again; while one is being saved, the agreement can’t be signed', async () => {
  const upload = held()
  const info = { ...record }
  const page = await openAgreement({}, { 'contract/sign': upload.answer, 'contract/info': () => ({ info }) })
  const preview = () => page.root.querySelector('figure img')?.getAttribute('src')
  await page.tap('签字')
  expect(preview()).toBe('/old.png')
  await page.tap('保存')
  expect(page.dialog()?.text).toBe('请先进行签名！')
  page.dialog()?.answer('ok')

  const canvas = page.root.querySelector('canvas')!
  // The events below are made by script and belong to no active pointer, for which the browser's
  // own `setPointerCapture` would throw.
  canvas.setPointerCapture = () => {}
  const draw = () => {
    for (const type of ['pointerdown', 'pointerup'])
      canvas.dispatchEvent(new PointerEvent(type, { button: 0 }))
  }
  // Pressing and releasing without moving already counts as a signature. "清除" has to undo that, so
  // that saving is refused again.
  draw()
  await page.tap('清除')
  await page.tap('保存')
  expect(page.dialog()?.text).toBe('请先进行签名！')
  page.dialog()?.answer('ok')

  draw()
  // Each row pairs the server's reply with the picture shown afterwards. One drawing serves all
  // three rounds, so it has to survive a failed save. After a success the page keeps showing the
  // drawn picture rather than the returned `/new.png`.
  for (const [answer, shown] of [
    [{ code: 0, msg: '签名无法识别' }, '/old.png'],
    ['offline', '/kept.png'],
    [{ url: '/new.png' }, 'data:image/png;base64,new'],
  ] as const) {
    await page.tap('保存')
    expect(preview()).toBe('data:image/png;base64,new')
    expect(buttonsOf(page)).toEqual(['签字', '确定签署 (inert)'])
    // In the case "offline", the server saves the new signature, but its answer is lost. The page must then load
    // and show the saved signature.
    info.sign_img = '/kept.png'
    upload.next(answer)
    await page.settle()
    expect(preview()).toBe(shown)
    expect(buttonsOf(page)).toEqual(['签字', '确定签署'])
  }
  const sent = { method: 'POST', fields: { base64: 'data:image/png;base64,new' } }
  expect(page.sent('contract/sign')).toMatchObject([sent, sent, sent])
  await page.tap('[aria-label=关闭]')
  // The sheet needs time to close. With fake timers, `vi.waitFor` also advances the clock between
  // its attempts.
  await vi.waitFor(() => expect(page.find('清除')).toBeUndefined())
})

/**
 * The classes 1班 to 4班 have the values 11 to 14. Four are needed to go beyond the limit of three.
 */
const subjects = [
  { label: '护士', value: 1, children: [1, 2, 3, 4].map(n => ({ label: `${n}班`, value: 10 + n })) },
  { label: '药师', value: 2, children: [] },
]
/**
 * A saved agreement whose tuition isn't among the offered `tuitions` and whose classes aren't in
 * ascending order, so any unwanted change to fields the user didn't edit shows up.
 */
const form = {
  contract_no: 'LC7',
  years: ['1', '3'],
  tuitions: ['980', '5980'],
  username: '林佳怡',
  id_card: '32011519990307851X',
  mobile: '13900139001',
  subject_id: '1',
  subject_name: '护士',
  classes_id: ['13', '11'],
  year: '3',
  tuition: '4321.00',
  money: '0.00',
  end_time: '2030-01-05',
  remark: '',
  agree_file: '/terms.png',
}

/**
 * With an empty `query` the form starts a new agreement, LC8; with an id it loads the saved LC7.
 * Loading is answered at once, while a POST waits until the test calls `submission.next`.
 */
async function openForm(query: string, more = {}) {
  const answers = {
    info: query ? form : { contract_no: 'LC8', years: [2, 3], tuitions: [980, 5980] },
    classes: subjects,
  }
  const submission = held()
  const answer = ({ method }: { method: string }) => (method === 'GET' ? answers : submission.answer())
  const page = await openPage(`/pages/contract/staff_contract${query}`, {
    edition: 'web',
    answers: { 'contract/launch': answer, 'contract/launch_edit': answer, ...more },
  })
  // Vue ignores an event if its listener was added in the same millisecond. So the fake clock has to move on.
  vi.advanceTimersByTime(1)
  const posts = () => page.requests.filter(({ method }) => method === 'POST').map(({ fields }) => fields)
  return { page, submission, posts }
}

test('an edited agreement is sent once, including the fields that weren’t edited', async () => {
  const { page, submission, posts } = await openForm('?id=5')
  expect(page.find('协议编号：LC7')).toBeDefined()
  expect([...page.root.querySelectorAll('fieldset li')].map(row => row.textContent)).toEqual(['3班', '1班'])
  // Opening the list of tuitions and cancelling must leave 4321.00 alone, even though the list
  // doesn't offer that amount.
  page.root.querySelector<HTMLElement>('[aria-label=选择学费]')!.click()
  await page.settle()
  await page.tap('取消')
  await page.tap('学年：')
  await page.tap('.van-picker__confirm')
  await page.tap('查看')
  expect(page.opened()).toContain('terms.png')
  back()
  await page.settle()

  await page.tap('提交')
  submission.next({ code: 0, msg: '学费不正确' })
  await page.settle()
  await page.tap('提交')
  submission.next(null)
  await page.settle()
  expect(page.toast()).toBe('提交成功！')
  // The agreement is saved by now, so this tap in the time before the page changes must not send a
  // third request.
  await page.tap('提交')
  const { years, tuitions, subject_name, agree_file, ...sent } = form
  // The ids and the year are sent as numbers where the form converts them, as with `subject_id` 1
  // and `year` 3. The untouched classes go back exactly as they were loaded.
  expect(posts()).toEqual([1, 2].map(() => ({ ...sent, id: '5', subject_id: 1, year: 3 })))
  vi.advanceTimersByTime(1000)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/contract/staff_list'])
})

test('if no answer came for a new agreement, it is sent again only if it isn’t in the teacher’s list', async () => {
  let lists: unknown = 'offline'
  const { page, submission, posts } = await openForm('', { 'contract/staff_list': () => lists })
  await page.type('[placeholder=请输入乙方真实姓名]', '林佳怡')
  await page.type('[placeholder=请输入乙方电话号码]', '13900139001')
  await page.type('[placeholder=请输入首笔款金额]', '0')
  for (const name of ['报考学科：', '学年：', '[aria-label=选择学费]']) {
    await page.tap(name)
    await page.tap('.van-picker__confirm')
  }
  await page.tap('报考班次：')
  await page.tap('4班')
  // A closing sheet stays in the document for a while, and a tap by name could still hit its
  // buttons.
  const closed = () => vi.waitFor(() => expect(page.find('取消'), 'all sheets are closed').toBeUndefined())
  // Cancelling keeps the mark on 4班 for the next opening. That is why confirming 2班 later yields
  // both classes.
  await page.tap('取消')
  await closed()
  await page.tap('报考班次：')
  await page.tap('2班')
  await page.tap('.confirm')
  await closed()
  for (const chosen of ['护士', '2班', '4班', '2']) expect(page.find(chosen), chosen).toBeDefined()

  // The number is the count of submissions right after the tap. LC80 merely begins with LC8, so it
  // must not pass for the agreement just sent, and a third submission follows. In the last round
  // the list does contain LC8, so the lost reply counts as a success and the form closes.
  for (const [found, sent] of [
    ['offline', 1],
    [{ lists: [{ contract_no: 'LC80' }] }, 2],
    [{ lists: [{ contract_no: 'LC8' }] }, 3],
  ] as const) {
    lists = found
    await page.tap('提交')
    expect(posts()).toHaveLength(sent)
    if (page.loading()) submission.next('offline')
    await page.settle()
    page.dialog()?.answer('ok')
  }
  // The classes are sent in the order of the subject's list, 12 before 14, although 4班 was marked
  // first.
  expect(posts()[0]).toEqual({
    username: '林佳怡',
    id_card: '',
    mobile: '13900139001',
    contract_no: 'LC8',
    subject_id: 1,
    classes_id: '12,14',
    year: 2,
    tuition: '980',
    money: '0',
    remark: '',
  })
  vi.advanceTimersByTime(1000)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/contract/staff_list'])
})

test('marked classes count only after "确定"; choosing a subject clears them', async () => {
  const { page, submission, posts } = await openForm('?id=5')
  const shown = () => page.root.querySelector('fieldset ul')?.textContent ?? ''
  const marked = () =>
    [...page.root.querySelectorAll('li [aria-pressed=true]')].map(row => row.textContent).join('')
  const openClasses = () => page.tap('报考班次：')
  await openClasses()
  await page.tap('2班')
  await page.tap('4班')
  expect(page.toast()).toBe('最多可选择3个班次')
  await page.tap('取消')
  expect(shown()).toBe('3班1班')
  await openClasses()
  // The fourth class was turned down, while 2班 stayed marked after "取消". Marks and the form's
  // choice are thus separate until "确定".
  expect(marked()).toBe('1班2班3班')
  await page.tap('3班')
  await page.tap('确定')
  expect(shown()).toBe('1班2班')
  await page.tap('提交')
  expect(posts()[0]!.classes_id).toBe('11,12')
  submission.next({ code: 0 })
  await page.settle()

  await page.tap('报考学科：')
  // The picker is confirmed without being moved, so the subject is still 护士. Even so the classes
  // are cleared, and the form can't be sent without a new choice.
  await page.tap('.van-picker__confirm')
  expect(shown()).toBe('')
  await page.tap('提交')
  expect(page.toast()).toBe('请选择报考班次！')
  expect(posts()).toHaveLength(1)
})

test('after an agreement was signed, the student’s list shows its new state', async () => {
  // The list and the detail page get the same object, so the status set by signing reaches the
  // list as soon as it loads again.
  const info = { ...record, username: '小周' }
  const page = await openPage('/pages/contract/student_list', {
    edition: 'web',
    answers: {
      'contract/student_list': () => ({ lists: [info], more: 0 }),
      'contract/info': () => ({ info, lists: [] }),
      'contract/sign_action'() {
        info.status = '2'
        return null
      },
    },
  })
  expect(page.text()).toContain('待签署')
  await page.tap('.agreement')
  await page.tap('确定签署')
  await page.tap('确定')
  expect(buttonsOf(page)).toEqual(['查看', '审核中 (inert)'])
  back()
  await page.settle()
  expect(page.root.querySelector('article, .agreement')?.textContent).toContain('审核中')
})
