import { expect, test } from 'vitest'
import { withoutNull } from './shapes'

test('null reads like what is missing, and in place of lists like none', () => {
  const { lists, info } = withoutNull({ lists: null, info: { name: null, tags: ['a', { title: null }] } })
  expect([lists, info]).toStrictEqual([[], { name: undefined, tags: ['a', { title: undefined }] }])
})
