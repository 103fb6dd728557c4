/*
 * Samples the visible entry of the ticker at five moments under fake timers.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../tests/openPage'

test('the ticker shows one purchase after another, and each only once', async () => {
  await import('@/pages/test/samples/Widgets.vue')
  vi.useFakeTimers()
  const { root, settle } = await openPage('/pages/test/test?part=Widgets')
  const seen: (string | undefined)[] = []
  // The samples fall at 1.9, 2.1, 5.1, 8.1 and 11.1 seconds. After the third purchase the ticker
  // stays empty instead of starting over.
  for (const seconds of [1.9, 0.2, 3, 3, 3]) {
    vi.advanceTimersByTime(seconds * 1000)
    await settle()
    seen.push(root.querySelector('.ticker p:not(.up-leave-active)')?.textContent?.slice(0, 4))
  }
  expect(seen).toEqual([undefined, '小林同学', '138*', '名字特别', undefined])
})
