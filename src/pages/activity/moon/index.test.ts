/*
 * Checks the link between three buttons and the memberships they order, with WeChat's payment call
 * replaced by a stub. The stub holds each payment open until the test ends it, so the test can
 * click during a payment and see that nothing more is ordered.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

insideWechat()

test('each button orders the membership drawn behind it, and only once until the payment has ended', async () => {
  const settle: ((outcome: { errMsg: string }) => void)[] = []
  // Keeps each payment's `complete` callback, so `settle[i]` ends the i-th payment at a chosen
  // moment.
  vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) => settle.push(complete))
  const page = await openPage('/pages/activity/moon/index?sce=s', {
    edition: 'web',
    answers: {
      'act/moon/vip': { lists: [{ id: '1' }, { id: '2' }, { id: '3' }] },
      'act/moon/vip_action': { prepay: { package: 'p' } },
    },
  })
  const ordered = () => page.sent('vip_action').map(({ fields }) => fields)
  // The buttons stand in another order than the server's list: button 0 orders id 2, button 1 id 3
  // and button 2 id 1.
  for (const [i, id] of [2, 3, 1].entries()) {
    const button = page.root.querySelectorAll<HTMLElement>('.offers button')[i]!
    for (const _ of [1, 2]) {
      button.click()
      await page.settle()
    }
    // Earlier rounds left i orders, so the slice holds this round's alone: one, despite two
    // clicks.
    expect(ordered().slice(i)).toEqual([{ id, sce: 's' }])
    settle[i]!({ errMsg: `chooseWXPay:${i < 2 ? 'cancel' : 'ok'}` })
    await page.settle()
    // The next round must wait for this, since clicks on buttons in a disabled fieldset do
    // nothing.
    await vi.waitFor(() => expect(page.root.querySelector('fieldset')!.disabled).toBe(false))
  }
})
