/*
 * Checks how `pointsPrice` writes points, money or both, and that a negative price without points
 * gives an empty text.
 */
import { expect, test } from 'vitest'
import { pointsPrice } from './price'

test.each([
  [300, '5.00', '300积分+5.00元'],
  ['300', '0.00', '300积分'],
  [200, 0, '200积分'],
  [0, '19.90', '19.90元'],
  ['0', '0.00', '0.00元'],
  ['300.00', '36.00', '300.00积分+36.00元'],
  [0, -1, ''],
])('a price of %s points and %s yuan reads "%s"', (score, price, text) => {
  expect(pointsPrice(score, price)).toBe(text)
})
