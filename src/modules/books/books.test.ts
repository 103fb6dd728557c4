import { expect, test } from 'vitest'
import { access, bookIn } from './books'
import { coverWords } from './recite'

const locked = { lock_status: 0, share_status: 0, try_num: 0 }

test.each<[string, object, string]>([
  ['a lock', locked, 'locked'],
  ['a lock that sharing opens', { ...locked, share_status: 1 }, 'shareable'],
  ['a lock sent as text', { lock_status: '0', share_status: '1', try_num: '0' }, 'shareable'],
  ['a trial', { ...locked, try_num: 2 }, 'open'],
  ['a lock that was opened', { ...locked, lock_status: '1' }, 'open'],
  ['no lock', { share_status: 1, try_num: 0 }, 'open'],
  ['null for a lock', { lock_status: null, share_status: 1 }, 'open'],
  ['an empty text for a lock', { lock_status: '', share_status: '1' }, 'open'],
  ['no lock, but not to be shared', { share_status: 0 }, 'locked'],
])('%s', (_, entry, outcome) => {
  const data = { info: {}, lists: [entry] } as never
  const [read] = bookIn({ code: 1, msg: '', data })!.lists
  expect(access(read!, false)).toBe(outcome)
  expect(access(read!, true)).toBe('open')
})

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
])('words in %s are covered, and nothing else changes', (color, html, covered = html) => {
  expect(coverWords(html, color)).toBe(covered)
})
