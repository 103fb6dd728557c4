/*
 * Drives pop-ups through `pressBack` and checks whether a press is used up by the pop-up or goes
 * on to the page stack. `open` puts the samples above another page, so a press that leaves the
 * page shows as a stack of 1 instead of 2. The later tests open a single page and read what
 * `pressBack` returns: true if something handled the press, false if nothing was left to close.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { push } from '@/runtime/stack'
import { openPage } from '../../tests/openPage'

async function open() {
  await import('@/pages/test/samples/Popups.vue')
  const page = await openPage('/pages/test/test')
  push('/pages/test/test?part=Popups')
  await page.settle()
  const boxes = () => [...page.root.querySelectorAll('[role=dialog]')]
  return {
    ...page,
    // A closed pop-up can stay in the document, hidden by a style on itself or on an element
    // around it, so those are left out of the count. Polling gives closing transitions time to
    // end.
    shows: (n: number) =>
      vi.waitFor(() =>
        expect(boxes().filter(box => !box.closest('[style*="display: none"]')).length).toBe(n),
      ),
    /** Presses the back key and returns how many pages are still open. */
    async goBack() {
      pressBack()
      await page.settle()
      return page.stack().length
    },
  }
}

test('the back key closes the topmost pop-up, and leaves the page when none is open', async () => {
  const { tap, shows, goBack } = await open()
  await tap('bottom')
  await tap('再开一层')
  await shows(2)
  expect(await goBack()).toBe(2)
  await shows(1)
  expect(await goBack()).toBe(2)
  await shows(0)
  // The first press closes the hint and keeps both pages; the second finds nothing open and takes
  // the stack from 2 to 1.
  await tap('ShareHint')
  expect(await goBack()).toBe(2)
  expect(await goBack()).toBe(1)
})

test('the back key leaves the page if its pop-up can’t be closed, like a picture in its first five seconds', async () => {
  vi.useFakeTimers()
  const early = await open()
  await early.tap('PicturePopup（5秒后可以关闭）')
  // A tap beside the picture must not close it this early either, so one box is still there after
  // the first second.
  await early.tap('.van-overlay')
  vi.advanceTimersByTime(1000)
  await early.shows(1)
  expect(await early.goBack()).toBe(1)

  // Needs a fresh page, because the press above has left the first one.
  const late = await open()
  await late.tap('PicturePopup（5秒后可以关闭）')
  vi.advanceTimersByTime(5000)
  await late.settle()
  expect(await late.goBack()).toBe(2)
  await late.shows(0)

  await late.tap('AddTeacherPopup 正式开考（只能离开页面）')
  expect(await late.goBack()).toBe(1)
})

test.each([
  [
    'activity/qixi/index',
    'act/qxi/index',
    { info: { type: 0 }, types: [{ type: 1, name: '护士' }], share: {} },
  ],
  ['spread/spread', 'activity/code', { info: { er_code: '/code.png' } }],
])(
  'the back key closes the pop-up that opens by itself on %s, just like its own button does',
  async (route, path, answer) => {
    const page = await openPage(`/pages/${route}`, { edition: 'web', answers: { [path]: answer } })
    const sheet = () => page.root.querySelector('[role=dialog]:not([style*="display: none"])')
    await vi.waitFor(() => expect(sheet()).not.toBeNull())
    expect(pressBack()).toBe(true)
    await vi.waitFor(() => expect(sheet()).toBeNull())
    expect(pressBack()).toBe(false)
  },
)

test('if the new phone number is already in use, the back key empties its field, like the button "重新输入"', async () => {
  const page = await openPage('/pages/bindPhone/changephone', { answers: { 'center/mobile': { code: 2 } } })
  await page.type('[type=tel]', '13900139000')
  await page.type('[autocomplete=one-time-code]', '123456')
  await page.tap('.submit')
  expect(page.find('重新输入')).toBeDefined()
  expect(pressBack()).toBe(true)
  await page.settle()
  expect((page.find('[type=tel]') as HTMLInputElement).value).toBe('')
  expect(pressBack()).toBe(false)
})
