/*
 * Checks that the browser's history keeps up with the pages and sheets that are open. The tests
 * start from the index page, change the stack, and compare it with the address or with the number
 * of entries written. `sync` runs a tick after a change, so they wait before they look, and
 * changes without a wait in between count as one.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../tests/openPage'
import { back, push, relaunch, topPage } from './stack'

beforeEach(() => {
  vi.useFakeTimers()
})

const a = '/pages/setting/setting'
const b = '/pages/setting/about_us'

async function open() {
  const { settle, stack } = await openPage('/pages/index/index', { pages: emptyPages })
  const writes = [vi.spyOn(history, 'pushState'), vi.spyOn(history, 'replaceState')]
  return {
    settle,
    stack,
    // Counts the calls of `pushState` and `replaceState` since the last look, in this order.
    // `splice` empties both lists, so [1, 0] means one entry added and none rewritten.
    writes: () => writes.map(({ mock }) => mock.calls.splice(0).length),
    /** Presses the back key and waits until the app has reacted. */
    async press() {
      history.back()
      await vi.advanceTimersByTimeAsync(50)
      await settle()
    },
  }
}

function openSheet() {
  const close = topPage()!.openLayer(() => close())
  return close
}

test('the browser’s history is written only when something new has opened', async () => {
  const { settle, stack, writes, press } = await open()
  push(a)
  await settle()
  await press()
  expect(writes(), 'a page that back closes').toEqual([1, 0])
  push(a)
  await settle()
  openSheet()
  await settle()
  await press()
  expect(stack()).toHaveLength(2)
  expect(writes(), 'a page with a sheet').toEqual([2, 0])
  const close = openSheet()
  await settle()
  // The sheet closes and the page opens before `sync` runs. Two presses were needed and two still
  // are, so the entry at place 2 is only rewritten.
  close()
  push(b)
  await settle()
  expect(writes(), 'a page in the place of the sheet that led there').toEqual([1, 1])
  await press()
  await press()
  expect(stack()).toEqual(['/pages/index/index'])
  expect(writes()).toEqual([0, 0])
})

test.each([
  [
    'by an error',
    () => {
      throw new DOMException('too often', 'SecurityError')
    },
  ],
  ['in silence', () => {}],
])('history entries that the browser refuses %s are written later', async (_, refuse) => {
  const { settle, stack, press } = await open()
  const refusals = (['pushState', 'replaceState'] as const).map(name =>
    vi.spyOn(history, name).mockImplementation(refuse),
  )
  push(a)
  push(b)
  await settle()
  expect(location.hash).toBe('#/pages/index/index')
  for (const refusal of refusals) refusal.mockRestore()
  await vi.advanceTimersByTimeAsync(1000)
  expect(location.hash).toBe(`#${b}`)
  // Both entries were written in one go while `b` was on top, so the lower one names `b` too. The
  // press must still lead to `a`.
  await press()
  expect(stack().at(-1)).toBe(a)
  await press()
  expect(stack()).toEqual(['/pages/index/index'])
})

test('the history works again after a step back that the browser has ignored', async () => {
  const { settle, stack, press } = await open()
  push(a)
  push(b)
  await settle()
  vi.spyOn(history, 'go').mockImplementationOnce(() => {})
  relaunch('/pages/index/index')
  // No popstate comes, so `arrive` stays set and `sync` does nothing until `goBack` gives up after
  // 3000 ms.
  await vi.advanceTimersByTimeAsync(3000)
  push(a)
  await settle()
  expect(location.hash).toBe(`#${a}`)
  await press()
  expect(stack()).toEqual(['/pages/index/index'])
})

test('the back key leads through all open pages, even if the browser keeps fewer history entries', async () => {
  const { settle, stack, press } = await open()
  const length = history.length
  for (let i = 1; i <= 60; i++) {
    push(`${a}?${i}=`)
    await settle()
  }
  expect(history.length - length).toBeLessThan(50)
  for (let i = 1; i <= 10; i++) back()
  await settle()
  // The first 40 presses use up the entries while ten pages are still open. From then on, `sync`
  // adds one entry after each press until those pages are closed.
  for (let left = 50; left > 0; left--) {
    expect(location.hash).toBe(`#${a}?${left}=`)
    await press()
  }
  expect(stack()).toEqual(['/pages/index/index'])
})
