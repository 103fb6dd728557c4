/*
 * Checks the calculation, rounding and display of amounts. The calls in the first table run while
 * it is built, so its test only compares texts.
 */
import { expect, test } from 'vitest'
import {
  fixed,
  fixedAdd,
  fixedDivide,
  fixedMultiply,
  fixedSubtract,
  fixedWhole,
  isOldPrice,
  yuan,
} from './money'

// 0.05 times 1.5 gives 5 * 150 / 10000 = 0.075, which is stored slightly lower and so ends as
// "0.07". Null and "" count as 0, but undefined becomes NaN.
test.each([
  [fixedAdd(0.1, 0.2), '0.30'],
  [fixedAdd('19.90', 0.1), '20.00'],
  [fixedAdd(0, ''), '0.00'],
  [fixedAdd(0, null), '0.00'],
  [fixedAdd(1, undefined), 'NaN'],
  [fixedSubtract(100, 99.99), '0.01'],
  [fixedSubtract(1.1, 1.11), '-0.01'],
  [fixedMultiply(19.9, 3), '59.70'],
  [fixedMultiply(0.05, 1.5), '0.07'],
  [fixedMultiply(0.01, 1.5), '0.01'],
  [fixedDivide(85, 10, 1), '8.5'],
  [fixedDivide(2, 3), '0.67'],
  [fixed(0.125), '0.13'],
  [fixed(1.005), '1.00'],
  [fixed(-2.5, 0), '-3'],
  [fixed(-0.001), '-0.00'],
  [fixedWhole(59.5), '60'],
  [fixedWhole(12.5), '13'],
])('a calculated amount is %s and should be %s', (result, expected) => {
  expect(result).toBe(expected)
})

test('an old price of 0 counts as missing', () => {
  // Undefined needs its own check in `isOldPrice`, as `Number(undefined)` is NaN, which differs
  // from 0.
  expect(['0.00', 0, '', null, undefined, '9.90'].filter(isOldPrice)).toEqual(['9.90'])
})

test('a price of 0 is shown, a missing price isn’t', () => {
  expect([0, '9.90', '', null].map(amount => yuan(amount))).toEqual(['￥0', '￥9.90', '', ''])
})
