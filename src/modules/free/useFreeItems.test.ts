import { expect, test } from 'vitest'
import { nextTick, ref } from 'vue'
import { type FreeAnswer, useFreeItems } from './useFreeItems'

test('the exam that was chosen stays while the page renews itself, and a new one of the user’s own is followed', async () => {
  const types = [11, 12, 13].map(type => ({ type, title: `科目${type}` }))
  const answer = ref<FreeAnswer>()
  const { subject } = useFreeItems(answer)
  async function renew(basic_type: number) {
    answer.value = { info: { basic_type }, types, lists: [] }
    await nextTick()
    return subject.value.type
  }
  expect(await renew(11)).toBe(11)
  subject.value = types[1]!
  expect(await renew(11)).toBe(12)
  expect(await renew(13)).toBe(13)
})
