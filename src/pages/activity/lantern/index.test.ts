/*
 * Tests the wish card of the lantern page in three cases: the wish succeeds, its answer gets lost,
 * or the server refuses it. The outcome decides whether red packets rain and whether the card
 * turns to the QR code. The first test uses fake timers to stop at the steps of the animation;
 * `afterEach` brings the real ones back for the others.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../../tests/openPage'

afterEach(() => {
  vi.useRealTimers()
})

const open = (wish_status: string, wish: unknown) =>
  openPage('/pages/activity/lantern/index', {
    edition: 'web',
    answers: {
      'act/year/lantern': { share: { er_code: '/qr', wish_status } },
      'act/year/lantern_wish': wish,
    },
  })

test('two taps send one wish; the card turns to the QR code; on return, red packets rain again', async () => {
  vi.useFakeTimers()
  const page = await open('0', {})
  const card = () => page.find('.face[aria-hidden=false]')!.textContent
  expect(card()).toContain('许个心愿')
  // Not awaited, so that the next tap comes before the server has answered this one.
  page.tap('许愿')
  await page.tap('许愿')
  expect(page.sent('lantern_wish')).toHaveLength(1)
  expect(card()).toContain('正在升空')
  const packets = () => [...page.root.querySelectorAll('.packet')]
  expect(packets()).toHaveLength(100)
  expect(page.find('[src="/qr"]')).toBeFalsy()
  // The QR code isn't on the page until the lantern has risen. After 4000 ms its side of the card
  // faces the user, and 800 ms later the side with the wish is gone.
  await vi.advanceTimersByTimeAsync(4000)
  expect(page.find('.face[aria-hidden=false] [src="/qr"]')).toBeTruthy()
  await vi.advanceTimersByTimeAsync(800)
  expect(page.text()).not.toContain('许个心愿')
  expect(page.find('[src="/qr"]')).toBeTruthy()

  const [first] = packets()
  push('/pages/activity/seckill/index')
  await page.settle()
  back()
  await page.settle()
  expect(packets()).toHaveLength(100)
  // The number alone would also be right if the old packets had stayed. New elements prove that
  // the rain starts afresh.
  expect(packets()[0]).not.toBe(first)
})

test('if a wish has reached the server, red packets rain even if the server’s answer was lost', async () => {
  let wish_status = '0'
  const page = await openPage('/pages/activity/lantern/index', {
    edition: 'web',
    answers: {
      'act/year/lantern': () => ({ share: { wish_status } }),
      'act/year/lantern_wish': () => {
        // The server keeps the wish although its answer never arrives. So the page can learn of it
        // only by asking for `wish_status` again.
        wish_status = '1'
        return 'offline'
      },
    },
  })
  await page.tap('许愿')
  expect([!!page.find('心愿已点亮'), !!page.find('.packet')]).toEqual([true, true])
})

test('after a refused wish, no red packets rain, no QR code shows, and the user can try again', async () => {
  const page = await open('0', { code: 0, msg: '活动已结束' })
  await page.tap('许愿')
  expect(page.find('.packet')).toBeFalsy()
  expect(page.find('[src="/qr"]')).toBeFalsy()
  await page.tap('许愿')
  // A second request shows that the refusal didn't leave the button locked.
  expect(page.sent('lantern_wish')).toHaveLength(2)
})
