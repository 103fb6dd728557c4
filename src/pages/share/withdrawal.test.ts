/*
 * Tests withdrawals, from the correction of a typed amount by `wholeYuan` to the form that sends
 * it. The page tests share one pattern: the balance in `commission/index` and the answer to
 * `commission/cash_action` are changed between steps, and the tests check the field, the messages
 * and the number of requests. An accepted withdrawal empties the field at once, while the new
 * balance is shown only after a delay, which the tests skip by moving fake timers.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'
import { wholeYuan } from './wholeYuan'

beforeEach(() => {
  vi.useFakeTimers()
})

// In the row with -5 and a balance of 0.50, the amount is below 1, so `wholeYuan` calls itself
// with 1. That is above the balance, whose whole part is 0, so the text becomes empty and the
// notice about the maximum replaces the one about the minimum.
test.each<[typed: string, balance: string, text: string, notice?: string]>([
  ['', '35.60', ''],
  ['20', '35.60', '20'],
  ['100', '35.60', '35', '最高提现金额为35元'],
  ['100', '20.50', '20', '最高提现金额为20元'],
  ['9', '20.50', '9'],
  ['35.6', '35.60', '35'],
  ['12.5', '35.60', '12'],
  ['12.99', '35.60', '12'],
  ['12.999', '35.60', '13'],
  ['007', '35.60', '7'],
  ['0', '35.60', ''],
  ['0.4', '35.60', ''],
  ['-5', '35.60', '1', '最低提现金额为1元'],
  ['-5', '0.50', '', '最高提现金额为0元'],
  ['1', '0.50', '', '最高提现金额为0元'],
  ['1e999', '102400.50', '102400', '最高提现金额为102400元'],
  ['1,000', '102400.50', ''],
  ['十元', '35.60', ''],
])('with "%s" typed and a balance of %s yuan, the amount becomes "%s"', (typed, balance, text, notice) => {
  expect(wholeYuan(typed, balance)).toEqual(notice ? { text, notice } : { text })
})

const field = '#money'
const value = (page: { find: (target: string) => HTMLElement | undefined }) =>
  (page.find(`input${field}`) as HTMLInputElement).value

test('only one withdrawal can be under way, even if the page is opened a second time', async () => {
  // The answer below reads this at each request, so a new value shows up only when the page loads
  // the balance again.
  let amount = '35.60'
  const application = held()
  const page = await openPage('/pages/share/withdrawal', {
    edition: 'web',
    answers: {
      'commission/index': () => ({ info: { amount } }),
      'commission/cash_action': application.answer,
    },
  })
  await page.tap('button[type=submit]')
  expect(page.toast()).toBe('请输入提现金额！')
  expect(page.root.querySelector('fieldset')?.disabled).toBe(false)
  await page.tap('全部提现')
  expect(value(page)).toBe('35')
  const cashOut = () => page.tap('button[type=submit]')
  await cashOut()
  // This tap comes while the first request is still waiting for its answer. It must not send a
  // second one.
  await cashOut()
  expect(page.loading()).toBeDefined()
  expect(page.root.querySelector('fieldset')?.disabled).toBe(true)
  expect(page.sent('cash_action').map(({ fields }) => fields)).toEqual([{ money: '35' }])

  // Neither a refusal nor a lost connection with an unchanged balance may empty the field, so that
  // the user can send the same amount again.
  application.next({ code: 0, msg: '今日提现次数已满' })
  await page.settle()
  expect(value(page)).toBe('35')
  await cashOut()
  application.next('offline')
  await page.settle()
  expect(value(page)).toBe('35')

  await cashOut()
  // Opens the same page on top while the third request waits. Both forms must be disabled, so the
  // lock can't belong to a single opened page.
  push('/pages/share/withdrawal')
  await page.settle()
  expect([...page.root.querySelectorAll('fieldset')].map(({ disabled }) => disabled)).toEqual([true, true])
  back()
  // The balance changes before the request is answered, yet the page shows 35.60 until the two
  // seconds have passed.
  amount = '0.60'
  application.next({})
  await page.settle()
  expect([value(page), page.toast()]).toEqual(['', '申请提现成功,审核中请稍候!'])
  expect(page.text()).toContain('35.60')
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  expect(page.text()).toContain('可提现金额￥0.60')
  // The three requests are the refused one, the one that failed and the accepted one.
  expect(page.sent('cash_action')).toHaveLength(3)
})

test('if the answer to a withdrawal is lost, the next balance shows that it was accepted', async () => {
  let amount = '120.50'
  let isSilent = false
  const page = await openPage('/pages/share/withdrawal', {
    edition: 'web',
    answers: {
      'commission/index': () => (isSilent ? 'offline' : { info: { amount } }),
      'commission/cash_action': () => 'offline',
    },
  })
  await page.type(field, '20')
  // From here the balance can't be loaded either, so the page can't tell yet whether the
  // withdrawal went through. It keeps the amount and shows no message.
  isSilent = true
  await page.tap('button[type=submit]')
  expect([value(page), page.toast()]).toEqual(['20', undefined])
  isSilent = false
  // The balance has dropped by exactly the 20 yuan requested, from 120.50 to 100.50, and the page
  // takes this as success.
  amount = '100.50'
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  expect([value(page), page.toast(), page.dialog()]).toEqual(['', '申请提现成功,审核中请稍候!', undefined])
  expect(page.text()).toContain('可提现金额￥100.50')
})

test('whole amounts are corrected while typing, decimals when the field is left or the form is sent', async () => {
  const page = await openPage('/pages/share/withdrawal', {
    edition: 'web',
    answers: { 'commission/index': { info: { amount: '200.00' } }, 'commission/cash_action': {} },
  })
  async function press(keys: string) {
    // Adds each key to the field's current value, so a correction after one key is the starting
    // point for the next.
    for (const key of keys) await page.type(field, value(page) + key)
    return value(page)
  }
  const sent = () => page.sent('cash_action').map(({ fields }) => fields.money)

  expect(await press('12.999')).toBe('12.999')
  page.find(`input${field}`)!.dispatchEvent(new Event('blur'))
  await page.settle()
  expect(value(page)).toBe('13')

  await page.type(field, '')
  expect(await press('12.00')).toBe('12.00')
  // 12.00 is already a whole amount. Its correction to 12 changes only the notation, so one tap is
  // enough to send it.
  await page.tap('button[type=submit]')
  expect(sent()).toEqual(['12'])

  // If the typed amount is corrected only by the tap, the user has to tap again to send it.
  await press('12.5')
  await page.tap('button[type=submit]')
  expect([value(page), page.toast(), sent()]).toEqual(['12', '提现金额已改为12元，请确认后再提现', ['12']])
  await page.type(field, '0.4')
  await page.tap('button[type=submit]')
  expect([value(page), page.toast(), sent()]).toEqual(['', '请输入提现金额！', ['12']])
  // 5 and 50 are within the balance of 200. Only the last key makes 500, which is cut to 200 at
  // once.
  expect([await press('500'), page.toast()]).toEqual(['200', '最高提现金额为200元'])
  await page.tap('button[type=submit]')
  expect(sent()).toEqual(['12', '200'])
})
