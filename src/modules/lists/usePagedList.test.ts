import { expect, test } from 'vitest'
import { type PageOfList, usePagedList } from './usePagedList'

test('a reset drops what was asked before, and a failed one is made up for by the next try', async () => {
  const answers: ((page: PageOfList<string>) => void)[] = []
  const asked: number[] = []
  const list = usePagedList<string>(page => {
    asked.push(page)
    return new Promise(answer => answers.push(answer))
  })
  const answer = async (place: number, page: PageOfList<string>) => {
    answers[place]!(page)
    await Promise.resolve()
  }

  list.next()
  list.next()
  expect(asked, 'one request at a time').toEqual([1])
  list.reset()
  await answer(1, { items: ['new'], last: false })
  await answer(0, { items: ['late'], last: true })
  expect([list.items.value, list.state.value]).toEqual([['new'], 'idle'])

  list.reset({ keep: true })
  await answer(2, undefined)
  expect([list.items.value, list.state.value]).toEqual([['new'], 'failed'])
  list.next()
  await answer(3, { items: ['newer'], last: true })
  expect([list.items.value, list.state.value]).toEqual([['newer'], 'end'])
  list.next()
  expect(asked).toEqual([1, 1, 1, 1])

  list.lookFurther()
  await answer(4, undefined)
  expect([asked.at(-1), list.state.value], 'nothing more known than before').toEqual([2, 'end'])
})
