/*
 * Checks how counts are shortened and which texts in a record become numbers.
 */
import { expect, test } from 'vitest'
import { shortCount, withNumbers } from './numbers'

// The unit is chosen before rounding: 9999 is below 10,000, so its 99.99 tenths of a thousand
// round to 100 and give "10.0k", not "1.0w".
test.each([
  [999, '999'],
  [1000, '1.0k'],
  [1250, '1.3k'],
  [9999, '10.0k'],
  [10_000, '1.0w'],
  ['12345', '1.2w'],
  [9_999_999, '1000.0w'],
  [10_000_000, '1.0kw'],
])('the number %s is shortened to %s', (count, text) => {
  expect(shortCount(count)).toBe(text)
})

test('a text like "7" becomes a number, also inside lists, but "9.90", "007" and nicknames stay texts', () => {
  const sent = {
    id: '7',
    status: '0',
    rate: '-1.5',
    price: '9.90',
    number: '007',
    cover: '',
    nickname: '666',
    room: '12',
    children: [{ type: '2', parent: null }],
  }
  expect(withNumbers(sent, ['room'])).toEqual({
    ...sent,
    id: 7,
    status: 0,
    rate: -1.5,
    children: [{ type: 2, parent: null }],
  })
})
