/*
 * For each page that offers coupons, this test opens the coupon list and taps all its cards in
 * several rounds, then compares the button labels and the claims sent.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

test.each([
  ['goods/detail', 'product/info'],
  ['integral/detail', 'integral/info'],
  ['course_purchase/course', 'course/info'],
])('%s: the tapped coupon is claimed, once; a refused one can be tried again', async (route, path) => {
  const coupon = { type: 1, money: '5.00' }
  // The claims use up these answers in order: the first is a refusal, the second lets the claim
  // succeed.
  const answers: unknown[] = [{ code: 0, msg: '已领完' }, null]
  const { root, tap, settle, sent, find } = await openPage(`/pages/${route}?id=1`, {
    answers: {
      [path]: {
        info: { title: '掌中宝', score: 0, price: '30.00' },
        coupons: [
          { ...coupon, id: 5, name: '甲', got_status: 1 },
          { ...coupon, id: 6, name: '乙', got_status: 0 },
        ],
      },
      'coupon/receive_action': () => answers.shift(),
    },
  })
  await tap('.claim')
  const buttons = () => [...root.querySelectorAll<HTMLElement>('.coupon button')]
  const state = async () => {
    for (const card of root.querySelectorAll<HTMLElement>('.coupon')) card.click()
    await settle()
    return buttons().map(({ textContent }) => textContent)
  }
  expect(await state()).toEqual(['已领取', '立即领取'])
  expect(await state()).toEqual(['已领取', '已领取'])
  await state()
  // Three rounds tap both cards, six taps in all, yet only two claims go out: the refused one and
  // its repeat. Coupon 5 was already claimed and sends none.
  expect(sent('receive_action').map(({ fields }) => fields)).toEqual([{ id: 6 }, { id: 6 }])
  await tap('[aria-label=关闭]')
  await vi.waitFor(() => expect(find('优惠券')).toBeUndefined())
})
