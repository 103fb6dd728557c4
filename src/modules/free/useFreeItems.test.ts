/*
 * Feeds `useFreeItems` one answer after another and checks which subject and items it settles on.
 */
import { expect, test } from 'vitest'
import { nextTick, ref } from 'vue'
import { type FreeAnswer, type FreeItem, useFreeItems } from './useFreeItems'

test('guests see the items for the first exam; a chosen exam stays until the user’s own exam changes', async () => {
  const answer = ref<FreeAnswer>()
  const { subject, items } = useFreeItems(answer)
  const types = [11, 12, 13].map(type => ({ type, title: `科目${type}` }))
  const lists = [0, 11, 12].map(basic_type => ({ id: basic_type, basic_type }) as FreeItem)
  async function renew(basic_type?: number) {
    // The types are copied, so each answer brings new objects with the same numbers. A chosen
    // subject must survive that: the watcher compares only `type`.
    answer.value = { info: { basic_type: basic_type! }, types: types.map(type => ({ ...type })), lists }
    await nextTick()
    return subject.value.type
  }
  expect(await renew()).toBe(11)
  expect(items.value.map(({ id }) => id)).toEqual([0, 11])
  expect(await renew(12)).toBe(12)
  subject.value = types[0]!
  expect(await renew(12)).toBe(11)
  expect(await renew(13)).toBe(13)
})
