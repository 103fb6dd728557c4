/*
 * Checks, on one page for each hint component, that closing the hint stands in for a share report
 * when WeChat gives none. The page opens first, then a bridge that stays silent about shares is
 * installed and `joinWechat` runs against it.
 */
import { expect, test, vi } from 'vitest'
import { joinWechat } from '@/platform/wechat'
import { openPage } from '../../../tests/openPage'
import { createBridge, runScript, signAddress } from '../../../tests/wechat'

const share = { title: '一起领', mid: 7 }

// Two components tell the user to share with the browser's menu: `ShareNote` and `ShareHint`. Here is a page with each.
test.each([
  ['activity/summer/group?id=5&type=2', '分享免费领', '点击右上角分享到朋友圈', 'summer/free_action'],
  ['activity/lottery', '增加次数', '点击右上角', 'lottery/share_action'],
])(
  'if WeChat does not report shares, closing the hint about sharing counts as a share on %s',
  async (url, control, words, action) => {
    vi.useFakeTimers()
    const page = await openPage(`/pages/${url}`, {
      edition: 'web',
      answers: { 'act/summer/info': { product: { id: 6, name: '商品' }, info: { type: 2 }, share } },
    })
    // The global, the user agent, the mocked script and the bridge must all be in place before
    // `joinWechat` runs, since it is called only once here.
    window.wx = undefined
    vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('MicroMessenger/9.0')
    vi.doMock('weixin-js-sdk', runScript)
    Object.assign(window, { WeixinJSBridge: createBridge({ tellsShares: false }) })
    await joinWechat(signAddress)

    await page.tap(control)
    await vi.advanceTimersByTimeAsync(5000)
    expect(page.sent(action)).toHaveLength(0)
    await page.tap(words)
    expect(page.sent(action)).toHaveLength(1)
  },
)
