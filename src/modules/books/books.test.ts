/*
 * Feeds single chapter entries, shaped as the server might send them, through `bookIn` and then
 * `access`, first for a user without the book and then for a buyer.
 */
import { expect, test } from 'vitest'
import { access, bookIn } from './books'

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
])('a book chapter with %s (%j) is %s', (_, entry, outcome) => {
  // `access` sees a lock only in a number, so the rows with text pass only if `bookIn` has turned
  // "0" into 0 before.
  const data = { info: {}, lists: [entry] } as never
  const [read] = bookIn({ code: 1, msg: '', data })!.lists
  expect(access(read!, false)).toBe(outcome)
  expect(access(read!, true)).toBe('open')
})
