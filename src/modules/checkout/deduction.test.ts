/*
 * Puts `useDeduction` through series of typed amounts and switches, and checks the price left to
 * pay, the amount sent as `coin_num` and the message shown. Points and the balance lower the same
 * price, so the order of the steps matters: an amount that was fine can be refused once points are
 * on. With fake timers, the tests can look at a refused amount before and after it is cleared.
 */
import { expect, test, vi } from 'vitest'
import { shownToast } from '@/runtime/feedback'
import { useDeduction } from './deduction'

const tooMuch = '抵扣金额不能大于可用余额'
const overPrice = '抵扣金额必须大于等于1并且不能大于商品金额'
const order = { price: '100.00', points: '5.00', balance: 200, saved: '10.00' }

/**
 * A text is typed into the amount field; a pair switches points or the balance on or off.
 */
type Step = string | ['points' | 'balance', boolean]
/**
 * `toast` is compared in each case, so leaving it out means that no message may appear. `on` and
 * `saved` are compared only if given.
 */
type Outcome = { toPay: string; coin_num: number | ''; toast?: string; on?: string; saved?: string }

// Points of 5 and 20 from the balance leave 100 - 5 - 20 = 75 to pay and raise `saved` from 10 to
// 35. If 10 of a price of 30 are reserved, the balance may pay 20 at most, although it holds 200.
// Points worth 5 save just 4 on a price of 4, so `saved` becomes 14. As a number, 400 nines are
// Infinity.
test.each<[string, Partial<typeof order> & { reserved?: number }, Step[], Outcome]>([
  ['points alone', {}, [['points', true]], { toPay: '95.00', coin_num: '', saved: '15.00' }],
  [
    'points and balance together',
    { balance: 30 },
    [['points', true], '20'],
    { toPay: '75.00', coin_num: 20, saved: '35.00' },
  ],
  [
    'more than the balance is refused',
    { balance: 30 },
    ['999'],
    { toPay: '100.00', coin_num: '', toast: tooMuch },
  ],
  [
    'more than what is left to pay is refused',
    {},
    [['points', true], '96'],
    { toPay: '95.00', coin_num: '', toast: overPrice },
  ],
  ['the balance may pay everything', {}, ['100'], { toPay: '0.00', coin_num: 100 }],
  ['only the digits of a pasted text count', {}, ['1a2 元'], { toPay: '88.00', coin_num: 12 }],
  ['zeros count as no amount', {}, ['000'], { toPay: '100.00', coin_num: '' }],
  ['a huge number is refused', {}, ['9'.repeat(400)], { toPay: '100.00', coin_num: '', toast: tooMuch }],
  ['an emptied field counts as no amount', {}, [['points', true], '7', ''], { toPay: '95.00', coin_num: '' }],
  ['the balance is switched off again', {}, ['7', ['balance', false]], { toPay: '100.00', coin_num: '' }],
  [
    'an amount is refused once points leave less to pay',
    {},
    ['97', ['points', true]],
    { toPay: '95.00', coin_num: '', toast: overPrice },
  ],
  [
    'points are switched off again',
    {},
    [['points', true], '20', ['points', false]],
    { toPay: '80.00', coin_num: 20 },
  ],
  [
    'a price with cents',
    { price: '19.90', points: '0.30' },
    [['points', true], '19'],
    { toPay: '0.60', coin_num: 19 },
  ],
  [
    'the balance pays all but the freight',
    { price: '30.00', reserved: 10 },
    ['20'],
    { toPay: '10.00', coin_num: 20 },
  ],
  [
    'the balance can’t pay the freight',
    { price: '30.00', reserved: 10 },
    ['21'],
    { toPay: '30.00', coin_num: '', toast: overPrice },
  ],
  [
    'points go off if the balance pays everything',
    {},
    ['100', ['points', true]],
    { toPay: '0.00', coin_num: 100, toast: '已使用余额抵扣全部金额', on: 'balance' },
  ],
  [
    'the balance goes off if points pay everything',
    { price: '4.00' },
    ['3', ['points', true], ['balance', true]],
    { toPay: '0.00', coin_num: 0, toast: '已使用积分抵扣全部金额', on: 'points', saved: '14.00' },
  ],
])(
  'points and balance lower a price correctly: %s',
  (_, preview, steps, { toPay, coin_num, toast, on, saved }) => {
    vi.useFakeTimers()
    const deduction = useDeduction()
    deduction.load({ ...order, ...preview })
    // The balance is on from the start, so a case can begin by typing an amount.
    deduction.switchBalance(true)
    for (const step of steps) {
      if (typeof step === 'string') deduction.enterAmount(step)
      else if (step[0] === 'points') deduction.switchPoints(step[1])
      else deduction.switchBalance(step[1])
    }
    const { pointsOn, balanceOn } = deduction
    expect({ toPay: deduction.toPay.value, coin_num: deduction.fields().coin_num }).toEqual({
      toPay,
      coin_num,
    })
    expect(shownToast.value?.text).toBe(toast)
    if (saved) expect(deduction.saved.value).toBe(saved)
    if (on) expect([pointsOn.value, balanceOn.value]).toEqual([on === 'points', on === 'balance'])
    // The timers that are still waiting, such as the one that clears a refused amount, must not
    // change the price.
    vi.runAllTimers()
    expect(deduction.toPay.value).toBe(toPay)
  },
)

test('a refused amount is cleared from the field a moment later, but an amount typed meanwhile stays', () => {
  vi.useFakeTimers()
  const deduction = useDeduction()
  deduction.load(order)
  deduction.enterAmount('101')
  expect(deduction.typedAmount.value).toBe('101')
  vi.advanceTimersByTime(100)
  // The first 101 is due to be cleared within 200 ms of being typed. The 10 comes before that, and
  // the next wait runs past it, so the field would be empty if the clearing ignored the newer
  // amount.
  deduction.enterAmount('10')
  vi.advanceTimersByTime(200)
  expect(deduction.typedAmount.value).toBe(10)
  deduction.enterAmount('101')
  vi.advanceTimersByTime(200)
  expect(deduction.typedAmount.value).toBe('')
})
