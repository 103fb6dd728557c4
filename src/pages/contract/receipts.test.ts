/*
 * Follows receipts through their detail page, the payment list of an agreement and the form that
 * issues or edits them. Most answers are built by spreading `receipt` or `payment` and overriding
 * a few fields, while queues of replies let successive attempts be refused, fail and succeed. Much
 * of this guards against duplicates: a double tap or a lost answer must not store something twice.
 * The clock is fake, so delays pass only when a test advances it.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { back } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

// Months count from 0, so this is 5 January 2027, 7:00 local time. In a zone such as UTC+8 it is
// still 4 January in UTC, so a form that took its default date from UTC would fail there.
beforeEach(() => {
  vi.useFakeTimers({ now: new Date(2027, 0, 5, 7) })
})
afterEach(() => {
  vi.useRealTimers()
})

const refused = { code: 0, msg: '金额不正确' }

/**
 * Lists the foot buttons in order and marks disabled ones, for example "审核中 (inert)", so one
 * comparison covers names, order and state.
 */
const buttonsOf = (page: Awaited<ReturnType<typeof openPage>>) =>
  [...page.root.querySelectorAll<HTMLButtonElement>('footer button')].map(
    ({ textContent, disabled }) => textContent!.trim() + (disabled ? ' (inert)' : ''),
  )

/**
 * Gives the source of the enlarged picture, or undefined while none is open. It searches the whole
 * document, not just the page's root.
 */
const picture = () => document.querySelector('.van-image-preview img')?.getAttribute('src')

const receipt = {
  id: '7',
  num: '2',
  receipt_no: 'SJ7',
  money: '100',
  coupon_money: '0.00',
  receipt_time: '2026-12-01',
  remark: '首付',
  contract_id: '5',
  sign_img: '/old.png',
  sample_img: '/sample.png',
  receipt_file: '/issued.png',
}
/**
 * Here `id` is the receipt and `contract_id` its agreement; in the address below, `id` is the
 * agreement.
 */
const edit = '/pages/contract/issue?id=7&type=1&contract_id=5'
const all = '/pages/contract/receiptList?id=5'

// The last column is what the last button that can be tapped leads to. For students with a receipt
// under review that is 确定, since the button after it only tells the state.
test.each([
  [1, 0, '待审核', ['确定', '修改'], edit],
  [1, 1, '已拒绝', ['确定', '修改'], edit],
  [1, 2, '已开具', ['确定', '查看'], '/issued.png'],
  [2, 0, '待审核', ['确定', '审核中 (inert)'], all],
  [2, 1, '已拒绝', ['确定', '审核中 (inert)'], all],
  [2, 2, '已开具', ['确定', '下载'], '/issued.png'],
])('role %i, state %i: the receipt says "%s" and offers %j', async (role, status, name, buttons, opened) => {
  const page = await openPage('/pages/contract/receipt_detail?id=7', {
    edition: 'web',
    answers: {
      'contract/receipt_info': {
        info: { ...receipt, status: String(status), role_type: String(role) },
        lists: [{ title: '初审', remark: '已通过' }],
      },
    },
  })
  expect(page.sent('receipt_info')[0]!.fields).toEqual({ id: '7' })
  expect(page.text()).toMatch(
    new RegExp(`SJ7开具金额：￥100开具日期：2026-12-01状态：${name}.*：￥0.00.*首付.*初审:已通过`),
  )
  expect(buttonsOf(page)).toEqual(buttons)
  await page.tap(buttons.filter(name => !name.includes('inert')).at(-1)!)
  // An issued receipt opens as a picture over the page, while the other cases open another page.
  // `picture()` is undefined in those, so the stack decides.
  expect(picture() ?? page.opened()).toBe(opened)
  // If another page has opened, the sample's button is out of reach.
  if (!picture()) return
  await page.tap('.card p button')
  expect(picture()).toBe('/sample.png')
})

/**
 * The open sum is the tuition less what was paid: 3980 - 180 = 3800. The coupons of 12.00 aren't
 * part of that sum. Type and reason are empty and the total is zero, as before the teacher's first
 * save.
 */
const payment = {
  username: '林佳怡',
  collect_type: '',
  collect_reason: '',
  collect_money: '0.00',
  coupon_money: '12.00',
  money: '180.00',
  not_money: '3800.00',
  tuition: '3980.00',
  types: ['现金', '刷卡'],
  reasons: ['培训费'],
}
/**
 * The answer holds the `lists` array itself, so a test can push a receipt into it later and see it
 * after a reload.
 */
const openPayments = (info: object, answers = {}, lists: object[] = []) =>
  openPage('/pages/contract/receiptList?id=5', {
    edition: 'web',
    answers: { 'contract/receipt': { info: { ...payment, ...info }, lists }, ...answers },
  })
const total = '.van-field__control[inputmode=decimal]'

test('students see their receipts, but can’t change anything', async () => {
  const page = await openPayments({ role_type: '2', collect_type: '刷卡' }, {}, [
    { ...receipt, status: '2' },
    { ...receipt, id: 9, money: '80', coupon_money: '2.00' },
  ])
  expect(buttonsOf(page)).toEqual([])
  expect(page.root.querySelectorAll('[role=button], input:not([readonly])')).toHaveLength(0)
  const sums = [...page.root.querySelectorAll('input')].map(({ value }) => value)
  // Students see the stored total of 0.00; the tuition is proposed to teachers only.
  expect(sums).toEqual(['0.00', '12.00', '180.00', '3800.00'])
  expect(page.text()).toMatch(/交款单位：林佳怡收款方式：刷卡.*收据2.*SJ7.*￥100.*2026-12-01.*已开具/)
  const rows = [...page.root.querySelectorAll('.receipt')]
  // The mark for a coupon depends on the amount: "0.00" is a non-empty string but must count as
  // none.
  expect(rows.map(row => row.textContent!.includes('惠'))).toEqual([false, true])
  await page.tap('￥80')
  expect(page.opened()).toBe('/pages/contract/receipt_detail?id=9')
})

test('the total starts as the tuition; if the teacher empties the field, it stays empty', async () => {
  const page = await openPayments({ role_type: '1' }, { 'contract/receipt_action': refused })
  expect(page.root.querySelector<HTMLInputElement>(total)!.value).toBe('3980.00')
  vi.advanceTimersByTime(1)
  await page.type(total, '')
  // The save is refused, so the form stays editable. Neither the emptying nor the refusal may
  // bring the proposed 3980.00 back.
  await page.tap('保存')
  await page.tap('.prompt .van-button--primary')
  expect(page.root.querySelector<HTMLInputElement>(total)!.value).toBe('')
})

test('a teacher can save the payment method, reason and total only once', async () => {
  // Used up in order: a refusal, a network failure, then a success. After the first two, the
  // teacher must be able to save again.
  const replies: unknown[] = [refused, 'offline', {}]
  const receipts: object[] = []
  const answers = { 'contract/receipt_action': () => replies.shift() }
  const page = await openPayments({ role_type: '1' }, answers, receipts)
  // Vue ignores an event if its listener was added in the same millisecond. So the fake clock has to move on.
  vi.advanceTimersByTime(1)
  await page.tap('请选择收款方式')
  await page.tap('刷卡')
  expect(page.find('现金')).toBeUndefined()
  await page.tap('请选择收款事由')
  await page.tap('培训费')
  await page.type(total, '3000')
  // `times` is also the number of requests allowed so far: cancelling sends none, and the two taps
  // on the confirmation send one together.
  for (const times of [1, 2, 3]) {
    expect(buttonsOf(page)).toEqual(['保存'])
    await page.tap('保存')
    await page.tap('取消')
    await page.tap('保存')
    // Clicks without waiting, so the second tap arrives before the first request is settled.
    page.find('.prompt .van-button--primary')!.click()
    await page.tap('.prompt .van-button--primary')
    expect(page.sent('receipt_action')).toHaveLength(times)
    // Checked in each round, because a failed save must not lose the choices or the total.
    expect(page.sent('receipt_action').at(-1)).toMatchObject({
      method: 'POST',
      fields: { id: '5', collect_type: '刷卡', collect_reason: '培训费', collect_money: '3000' },
    })
  }
  expect(buttonsOf(page)).toEqual(['确定', '开具收据'])
  const loads = page.sent('contract/receipt').length
  await vi.advanceTimersByTimeAsync(700)
  expect(page.sent('contract/receipt').length, 'the sums are reckoned anew').toBeGreaterThan(loads)
  await vi.waitFor(() => expect(page.find('取消')).toBeUndefined())
  // Once saved, the method and the reason can't be opened for choosing any more.
  expect(page.root.querySelectorAll('[aria-expanded]')).toHaveLength(0)
  await page.tap('开具收据')
  expect(page.opened()).toBe('/pages/contract/issue?id=5')
  // Changes the next answer of the server; coming back to the list has to fetch it.
  receipts.push(receipt)
  back()
  await page.settle()
  expect(page.find('￥100'), 'the new receipt').toBeDefined()
  await page.tap('#app footer button')
  expect(page.opened()).toBe('/pages/contract/contract_detail?id=5')
})

const amount = '.van-field__control[placeholder=请填写收款金额]'

/**
 * Expects a form that is ready to be confirmed, with a signature present. Both clicks happen
 * before anything is awaited, so the page can't redraw between them and has to block the second
 * one itself. The last prompt is taken because an earlier one may still be in the document.
 */
async function confirmIssue(page: Awaited<ReturnType<typeof openPage>>) {
  await page.tap('确定签署')
  const button = [...page.root.querySelectorAll<HTMLElement>('.prompt .van-button--primary')].at(-1)!
  button.click()
  button.click()
  await page.settle()
}

test('a double tap on the confirmation makes one receipt, and its page opens', async () => {
  // The form loads from the same path, so only POST requests use up these replies. Loads keep
  // answering with number 3, which tells the page after the lost answer that no receipt was made
  // and that it may send again.
  const replies: unknown[] = [refused, 'offline', { id: 8 }]
  const page = await openPage('/pages/contract/issue?id=5', {
    edition: 'web',
    answers: {
      'contract/receipt_add': ({ method }: { method: string }) =>
        method === 'POST' ? replies.shift() : { info: { id: 5, num: 3, sign_img: '/old.png' } },
    },
  })
  const posts = () => page.sent('receipt_add').filter(({ method }) => method === 'POST')
  expect(page.sent('receipt_add')[0]!.fields).toMatchObject({ contract_id: '5' })
  expect(page.text()).toContain('第 3 次')
  await page.tap('查看')
  expect(picture()).toBe('/static/contract/receipt.png')
  await page.type(amount, '12.5')
  await page.type('[placeholder=请填写优惠金额]', '2')
  for (const times of [1, 2, 3]) {
    await confirmIssue(page)
    expect(posts()).toHaveLength(times)
  }
  // An exact comparison: the agreement's id is the number from the loaded form, not the text from
  // the address, and the date comes from the fake clock.
  expect(posts()[2]!.fields).toEqual({
    contract_id: 5,
    money: '12.5',
    receipt_time: '2027-01-05',
    coupon_money: '2',
    remark: '',
  })
  // The form stays disabled until the receipt's page is open.
  vi.advanceTimersByTime(600)
  expect(page.root.querySelector('fieldset')!.disabled).toBe(true)
  vi.advanceTimersByTime(100)
  await page.settle()
  expect(page.opened()).toBe('/pages/contract/receipt_detail?id=8')
})

// `next` is the receipt number that the form gets when it asks again after the lost answer. It
// began at 3, so 4 means that the receipt was stored and a second confirmation must send nothing.
// With 3, or with no answer, the second confirmation sends again, which makes two tries.
test.each([
  ['it exists', 4, 1, '开具成功，等待审核'],
  ['it doesn’t exist', 3, 2, undefined],
  ['the server can’t tell', 'offline', 2, undefined],
])('after a lost answer, a receipt is issued again unless it exists: %s', async (_, next, tries, told) => {
  let isSent = false
  const page = await openPage('/pages/contract/issue?id=5', {
    edition: 'web',
    answers: {
      'contract/receipt_add': ({ method }: { method: string }) => {
        // Separates the loads: those before the first POST get number 3, later ones get `next`.
        if (method === 'POST') isSent = true
        else if (!isSent) return { info: { id: 5, num: '3', sign_img: '/old.png' } }
        return method === 'POST' || next === 'offline' ? 'offline' : { info: { id: 5, num: String(next) } }
      },
    },
  })
  await confirmIssue(page)
  expect(shownToast.value?.text).toBe(told)
  await confirmIssue(page)
  expect(page.sent('receipt_add').filter(({ method }) => method === 'POST')).toHaveLength(tries)
})

test('the question whether to leave without saving the signature closes once the signature is saved', async () => {
  // Fixes the exported image, so the test doesn't depend on real drawing.
  vi.spyOn(HTMLCanvasElement.prototype, 'toDataURL').mockReturnValue('data:image/png;base64,new')
  // Keeps the upload waiting until `next` is called, which leaves time to close the pad in
  // between.
  const upload = held()
  const page = await openPage('/pages/contract/issue?id=5', {
    edition: 'web',
    answers: { 'contract/receipt_add': { info: { id: 5, num: 3 } }, 'contract/sign': upload.answer },
  })
  // The loaded form has no signature, so a message must appear in place of the confirmation.
  await page.tap('确定签署')
  expect([page.toast(), page.find('.prompt')]).toEqual(['请先进行签字！', undefined])
  await page.tap('签字')
  await page.tap('[aria-label=关闭]')
  await page.tap('确定退出')
  await vi.waitFor(() => expect(page.find('保存')).toBeUndefined())
  await page.tap('签字')
  const canvas = page.root.querySelector('canvas')!
  // The event below is made by hand and has no active pointer, for which the real method would
  // throw.
  canvas.setPointerCapture = () => {}
  canvas.dispatchEvent(new PointerEvent('pointerdown', { button: 0 }))
  await page.tap('保存')
  // The upload is still under way, so the signature counts as unsaved and the question appears.
  await page.tap('[aria-label=关闭]')
  const question = () => !!page.find('你还未保存，是否确定退出')
  expect(question()).toBe(true)
  // The question must now go away without a tap, since its warning no longer holds.
  upload.next({ url: '/new.png' })
  await page.settle()
  // Waits until the dialog with the question has faded out.
  await vi.advanceTimersByTimeAsync(500)
  expect(question()).toBe(false)
})

test('a receipt that loads late fills only the fields that the teacher hasn’t edited', async () => {
  const second = held()
  // The first load answers at once; the second is held back until the teacher has typed.
  const loads = [() => ({ info: receipt }), second.answer]
  const page = await openPage('/pages/contract/issue?id=7&type=1&contract_id=5', {
    edition: 'web',
    answers: {
      'contract/receipt_edit': ({ method }: { method: string }) =>
        method === 'POST' ? refused : loads.shift()!(),
    },
  })
  // Showing the page again starts the second load.
  page.top().run('show')
  await page.type(amount, '80')
  // Brings a new amount and a new remark. The amount was edited, so 80 stays; the remark was not,
  // so it becomes 尾款.
  second.next({ info: { ...receipt, money: '90', remark: '尾款' } })
  await page.settle()
  // Vue ignores an event if its listener was added in the same millisecond. So the fake clock has to move on.
  vi.advanceTimersByTime(1)
  await page.tap('2026-12-01')
  vi.advanceTimersByTime(1)
  await page.tap('.van-picker__cancel')
  await page.tap('2026-12-01')
  // Only the day is picked, yet the result is 2027-01-09: the picker starts in the month of the
  // fake clock, not in that of the loaded receipt.
  await page.tap('09')
  await page.tap('.van-picker__confirm')
  await vi.waitFor(() => expect(page.find('开具时间')).toBeUndefined())
  // The date picker opens at the day picked last.
  await page.tap('2027-01-09')
  // Confirming without a new choice must keep the date.
  await page.tap('.van-picker__confirm')
  await confirmIssue(page)
  expect(page.sent('receipt_edit').at(-1)!.fields).toEqual({
    id: '7',
    money: '80',
    receipt_time: '2027-01-09',
    coupon_money: '0.00',
    remark: '尾款',
  })
})
