/*
 * Buys a course through a sale page of the sample server, then tries to buy it again under each id
 * by which it is sold. Each new try must end with the message that the payment is still being
 * confirmed, and must send no further order.
 */
import { expect, test, vi } from 'vitest'
import { relaunch } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage } from '../../../tests/openPage'

// The first id also opens the course's page after the purchase, so it has to come first: 105
// before 1052.
test.each([
  ['a flash sale', 'activity/seckill/get', ['button.open'], [420]],
  ['a discount', 'activity/double11/index', ['.materials .grid button'], [311]],
  ['a coupon', 'activity/woman/index', ['立即领劵购买', '立即刷题'], [105, 1052]],
  ['another course’s sale', 'course_purchase/course?id=104', ['立即抢', '立即付款'], [202]],
])('a course bought through %s isn’t sold again under another id', async (_, route, taps, ids) => {
  const server = await createSampleServer()
  const page = await openPage(`/pages/${route}`, { edition: 'web', server: server.fetch })
  const settle = async () => {
    await vi.dynamicImportSettled()
    for (let i = 0; i < 5; i++) {
      await new Promise(resolve => setTimeout(resolve))
      await page.settle()
    }
  }
  await settle()
  // The last tap picks a payment that succeeds but reaches the server only 30 seconds later.
  for (const target of [...taps, '支付成功，服务器30秒后得知']) {
    await page.tap(target)
    await settle()
  }
  expect(page.toast()).toMatch(/^支付成功！?$/)

  const orders = () => page.requests.filter(({ method, path }) => method === 'POST' && /act|pay/.test(path))
  // The first purchase counts here too, so the later tries must leave this number unchanged.
  const before = orders().length
  await new Promise(resolve => setTimeout(resolve, 2100))
  // On the course's page, the app learns the ids of the course's specs. The course is also sold by these ids.
  relaunch(`/pages/course_purchase/course?id=${ids[0]}`)
  await settle()
  for (const id of ids) {
    relaunch(`/pages/course_purchase/purchase?id=${id}`)
    await settle()
    await page.tap('立即付款')
    await settle()
    expect(page.toast()).toBe('已支付，正在确认，请稍候')
  }
  expect(orders()).toHaveLength(before)
})
