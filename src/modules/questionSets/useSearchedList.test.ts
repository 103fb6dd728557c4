/*
 * Records the page and keyword of each request that `useSearchedList` makes, to show which actions
 * load the list and with which keyword.
 */
import { expect, test } from 'vitest'
import { nextTick } from 'vue'
import { useSearchedList } from './useSearchedList'

test('all pages match the last search, not the text typed since, and emptying the field ends the search', async () => {
  const asked: string[] = []
  const { list, search, restart } = useSearchedList<string>(async ({ page, keyword }) => {
    asked.push(`${page} ${keyword}`)
    return { items: [`${keyword}${page}`], last: false }
  })
  // The watcher on the keyword runs before `nextTick` resolves, so a load that it starts is
  // recorded by then.
  const type = (text: string) => {
    search.keyword = text
    return nextTick()
  }
  await list.next()
  await type('心')
  // Nothing was searched yet, so emptying the field requests nothing.
  await type('')
  await type('心')
  await list.next()
  await search.find()
  await type('心肌')
  await list.next()
  await type('')
  expect(asked).toEqual(['1 ', '2 ', '1 心', '2 心', '1 '])
  await type('肺')
  await search.find()
  await restart()
  expect([asked.at(-1), search.keyword, list.items.value]).toEqual(['1 ', '', ['1']])
})
