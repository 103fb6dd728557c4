/*
 * Opens the coupon page with four coupons spread over two server pages, and checks their labels,
 * their targets and the requests of both tabs. The scripted answer ignores the requested type, so
 * what differs between the tabs comes from the page itself.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

/**
 * `rest` comes last, so each coupon overrides only the fields that matter to it.
 */
const coupon = (id: number, rest: object) => ({
  id,
  name: `券${id}`,
  type: 1,
  money: '10.00',
  overlying_status: 0,
  object_id: 0,
  main_type: 1,
  start_time: '2026-06-01',
  finish_time: '2027-12-31',
  ...rest,
})

test('a coupon opens the product or page that it is for, even if it was used', async () => {
  // Ids and states come both as numbers and as text. Coupon 4 has the object "0", which means no
  // particular product, and its 85 is shown as 8.5折.
  const lists = [
    coupon(1, { object_id: '105', object_type: '1', overlying_status: 1 }),
    coupon(2, { object_id: 501, object_type: 2, status: '1' }),
    coupon(3, { object_id: 801, object_type: 3, status: -1 }),
    coupon(4, { object_id: '0', status: 0, type: 3, discount_num: 85 }),
  ]
  const page = await openPage('/pages/coupon/coupon', {
    answers: {
      'coupon/index': ({ fields }: SentRequest) =>
        fields.page === '1' ? { lists: lists.slice(0, 2), more: '1' } : { lists: lists.slice(2), more: '0' },
    },
    pages: { ...emptyPages, './pages/coupon/coupon.vue': () => import('./coupon.vue') },
  })
  const buttons = () => [...page.root.querySelectorAll<HTMLElement>('.coupon button')]
  // Goes back after each tap, so that the next button is tapped on the coupon page again.
  const targets = async () => {
    const opened = []
    for (const button of buttons()) {
      button.click()
      opened.push(page.stack().at(-1))
      back()
      await page.settle()
    }
    return opened
  }
  expect(buttons().map(button => button.textContent?.trim())).toEqual(Array(4).fill('立即使用'))
  expect(page.text()).toMatch(/限指定商品券32026-06-01—2027-12-31.*全品类商品券4.*8\.5折/)
  // Only coupon 1 can be combined with others, hence one match.
  expect(page.text().match(/可叠加￥10无门槛/g)).toHaveLength(1)
  expect(await targets()).toEqual([
    '/pages/course_purchase/course?id=105',
    '/pages/goods/detail?id=501',
    '/pages/integral/detail?id=801',
    '/pages/integral/index',
  ])

  await page.tap('失效优惠券')
  expect(page.sent('coupon/index').map(({ fields }) => [fields.page, fields.type])).toEqual([
    ['1', '1'],
    ['2', '1'],
    ['1', '2'],
    ['2', '2'],
  ])
  expect(buttons().map(button => button.textContent?.trim())).toEqual(['已使用', '已过期'])
  expect(await targets()).toEqual(['/pages/goods/detail?id=501', '/pages/integral/detail?id=801'])
})
