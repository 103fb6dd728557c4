/*
 * Opens the lottery page with canned server answers inside a simulated WeChat. The first test
 * plays the user's part in WeChat's share menu through `wechat.offered`, then reads both the
 * requests sent and the text shown. The second swaps in fake time, because the outcome of a draw
 * is checked only after the wheel has had time to turn.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

test('a share adds draws to those left, and its link has the user’s id; a cancelled share adds none', async () => {
  const page = await openPage('/pages/activity/lottery', {
    edition: 'web',
    user: { id: 15 },
    answers: {
      'lottery/index': { num: '2', log: [{ nickname: '阿美', remark: '抽中水杯' }] },
      'lottery/lucky': {
        lists: [{ nickname: '小周', create_time: '昨天', lottery_name: '书包' }],
        total_page: 1,
      },
      'lottery/share_action': { num: '1' },
      'base/customer': { info: { customer_phone: '4001', customer_wx: '/wx' } },
    },
  })
  expect(decodeURIComponent(wechat.offered.link)).toContain('#/pages/activity/lottery?pid=15&')
  wechat.offered.cancel()
  await page.settle()
  expect(page.sent('share_action')).toHaveLength(0)
  // The server's numbers arrive as strings and must be added as numbers: '2' draws plus '1' for
  // the share gives the 3次 expected below, not 21.
  wechat.offered.success()
  await page.settle()
  expect(page.text()).toMatch(/恭喜阿美 抽中水杯.*当前抽奖次数：3次.*小周昨天书包/)
  await page.tap('增加次数')
  expect(page.text()).toContain('点击右上角')
  wechat.offered.success()
  await page.settle()
  expect(page.find('点击右上角'), 'shared').toBeUndefined()
  // Two successful shares make two requests; the cancelled one before them left no trace.
  expect(page.sent('share_action').map(({ fields }) => fields)).toEqual([{ type: 1 }, { type: 1 }])
  await page.tap('[aria-label=联系老师]')
  expect(page.find('img[src="/wx"]')!.closest('.van-popup')!.textContent).toContain('4001')
})

test.each([
  ['a prize', 7, '恭喜你获得: 水杯,请尽快领取。'],
  ['no prize', 3, undefined],
])('%s: only a win shows a message; the draws left are updated', async (_, id, words) => {
  vi.useFakeTimers()
  // Both answers share this variable, as on a real server: a draw takes it from 5 to 4, and any
  // later `lottery/index` answer agrees.
  let num = 5
  const page = await openPage('/pages/activity/lottery', {
    edition: 'web',
    answers: {
      'lottery/index': () => ({
        num,
        awards: [
          { id: 3, name: '谢谢惠顾' },
          { id: 7, name: '水杯' },
        ],
      }),
      'lottery/award_action': () => {
        num--
        return { id }
      },
    },
  })
  await page.tap('抽奖')
  await vi.advanceTimersByTimeAsync(4100)
  await page.settle()
  expect(page.text()).toContain('当前抽奖次数：4次')
  expect(page.sent('award_action').map(({ fields }) => fields)).toEqual([{ type: 1 }])
  expect(page.toast()).toBe(words)
})
