/*
 * Checks in one nested record how `withoutGaps` fills gaps by field name and restores lists.
 */
import { expect, test } from 'vitest'
import { withoutGaps } from './shapes'

test('null becomes undefined, "" or [], depending on the field; lists sent as records become lists again', () => {
  const sent = {
    lists: null,
    info: { nickname: null, status: null, tags: ['a', { price: null }] },
    types: '',
    items: { 0: { option: { 1: 'B', 3: 'D' }, answer: null }, 2: { label: { 1: '题库' } } },
    goods: { id: 7 },
  }
  // `toStrictEqual` also tells a field holding undefined from a missing one. Row 2 of `items`
  // moves to index 1, as the missing row leaves no hole.
  expect(withoutGaps(sent)).toStrictEqual({
    lists: [],
    info: { nickname: '', status: undefined, tags: ['a', { price: undefined }] },
    types: [],
    items: [{ option: ['B', 'D'], answer: '' }, { label: ['题库'] }],
    goods: { id: 7 },
  })
})
