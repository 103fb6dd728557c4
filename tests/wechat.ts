import { afterEach, beforeEach } from 'vitest'

/** Puts each test of a file into WeChat's browser. */
export function insideWechat() {
  const outside = window.wx
  const wechat = {
    /** How the next payments end: "ok", "cancel", "fail". */
    payments: [] as string[],
    /** What the browser's menu sends now. */
    offered: {} as { link: string; success(): void; cancel(): void },
  }
  beforeEach(() => {
    wechat.payments = []
    window.wx = {
      ready: fn => fn(),
      updateAppMessageShareData: shared => {
        wechat.offered = shared
      },
      updateTimelineShareData() {},
      chooseWXPay: ({ complete }) => complete({ errMsg: `chooseWXPay:${wechat.payments.shift()}` }),
    }
  })
  afterEach(() => {
    window.wx = outside
  })
  return wechat
}
