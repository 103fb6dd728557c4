import { beforeEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'
import { wholeYuan } from './wholeYuan'

beforeEach(() => {
  vi.useFakeTimers()
})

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
])('"%s" of %s yuan becomes "%s"', (typed, balance, text, notice) => {
  expect(wholeYuan(typed, balance)).toEqual(notice ? { text, notice } : { text })
})

const field = '#money'
const value = (page: { find: (target: string) => HTMLElement | undefined }) =>
  (page.find(`input${field}`) as HTMLInputElement).value

test('one application from the tap to its answer, also by a page opened meanwhile', async () => {
  let amount = '35.60'
  const answers: ((answer: unknown) => void)[] = []
  const page = await openPage('/pages/share/withdrawal', {
    edition: 'web',
    answers: {
      'commission/index': () => ({ info: { amount } }),
      'commission/cash_action': () => new Promise(resolve => answers.push(resolve)),
    },
  })
  await page.tap('button[type=submit]')
  expect(page.toast()).toBe('请输入提现金额！')
  // The same result twice: the field follows all the same.
  await page.type(field, '100')
  await page.type(field, '350')
  expect(value(page)).toBe('35')
  const cashOut = () => page.tap('button[type=submit]')
  await cashOut()
  await cashOut()
  expect(page.loading()).toBeDefined()
  expect(page.root.querySelector('fieldset')?.disabled).toBe(true)
  expect(page.sent('cash_action').map(({ fields }) => fields)).toEqual([{ money: '35' }])

  answers.pop()!({ code: 0, msg: '今日提现次数已满' })
  await page.settle()
  expect(value(page)).toBe('35')
  await cashOut()
  answers.pop()!('offline')
  await page.settle()
  expect(value(page)).toBe('35')

  await cashOut()
  push('/pages/share/withdrawal')
  await page.settle()
  expect([...page.root.querySelectorAll('fieldset')].map(({ disabled }) => disabled)).toEqual([true, true])
  back()
  amount = '0.60'
  answers.pop()!({})
  await page.settle()
  expect(value(page)).toBe('')
  expect(page.text()).toContain('35.60')
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  expect(page.text()).toContain('可提现金额￥0.60')
  expect(page.sent('cash_action')).toHaveLength(3)
})

test('two digits after a typed point are no further yuan, however late they come', async () => {
  const page = await openPage('/pages/share/withdrawal', {
    edition: 'web',
    answers: { 'commission/index': { info: { amount: '200.00' } }, 'commission/cash_action': {} },
  })
  const input = page.find(`input${field}`) as HTMLInputElement
  const enter = (text: string) => {
    input.value += text
    input.dispatchEvent(new Event('input'))
    return input.value
  }
  const press = (keys: string) => [...keys].map(enter).at(-1)
  expect(press('12.50')).toBe('12')
  await page.tap('button[type=submit]')
  expect(press('35.5')).toBe('35')
  await page.tap('全部提现')
  expect(press('0')).toBe('200')

  await page.type(field, '')
  expect(press('0.5')).toBe('')
  expect(press('12.')).toBe('12.')
  await vi.advanceTimersByTimeAsync(60_000)
  expect([press('5'), press('0'), press('0')]).toEqual(['12', '12', '120'])

  await page.type(field, '')
  press('12.')
  await page.tap('button[type=submit]')
  expect(page.sent('cash_action').at(-1)!.fields).toEqual({ money: '12' })

  await page.type(field, '')
  expect(press('1.5')).toBe('1')
  input.dispatchEvent(new Event('blur'))
  expect(press('7')).toBe('17')
  await page.type(field, '')
  // Pasted
  expect(enter('0.5')).toBe('')
  expect(press('30')).toBe('30')
})
