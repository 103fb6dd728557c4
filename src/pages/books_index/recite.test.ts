import { expect, test } from 'vitest'
import { coverWords } from './recite'

test.each([
  ['#f00', '<b style="color:#f00">心率</b>', '<b style="color:#f00;background:#f00 !important">心率</b>'],
  [
    'rgb(0, 128, 0)',
    `<i style='color: rgb(0, 128, 0); margin: 0'>滴</i>`,
    `<i style='color: rgb(0, 128, 0);background:rgb(0, 128, 0) !important; margin: 0'>滴</i>`,
  ],
  ['rgb(0, 128, 0)', '<b style="color:rgb(0, 128, 10)">甲</b>', undefined],
  ['#f00', '<b style="color:#F00">甲</b><b style="color:#f00a2b">乙</b> #f00', undefined],
  ['red', '<p title="red">red cells</p><b style="color:darkred">甲</b>', undefined],
  ['', '<b style="color:#f00">心率</b>', undefined],
])('words in %s are hidden for reciting, and nothing else changes', (color, html, covered = html) => {
  expect(coverWords(html, color)).toBe(covered)
})
