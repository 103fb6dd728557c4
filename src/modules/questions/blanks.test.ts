/*
 * Checks which spaces `withBlanks` turns into non-breaking ones, written here as "·" so that the
 * expected texts show them apart from ordinary spaces.
 */
import { expect, test } from 'vitest'
import { withBlanks } from './blanks'

test.each([
  ['银花  连翘(    )', '银花· 连翘(····)'],
  ['  题干  \n    A  黄芪 \r\n  ', '  题干  \n    A· 黄芪 \r\n  '],
  ['<p  class="a">甲  乙</p>  <p>PaO2<PaCO2  时</p>', '<p  class="a">甲· 乙</p>  <p>PaO2<PaCO2· 时</p>'],
  ['The  patient  （  ）.', 'The· patient· （··）.'],
  [undefined, ''],
])('runs of spaces stay visible between words, and only there: %j', (text, shown) => {
  expect(withBlanks(text).replaceAll('\u00a0', '·')).toBe(shown)
})
