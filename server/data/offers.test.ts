/*
 * Checks rules that span several features, such as prices, coupons and campaign tasks, by sending
 * requests as the sample user. Each test calls `begin` first and then awaits its steps one by one,
 * because later answers depend on what earlier requests changed. Prices arrive as text, so they
 * are compared as strings or converted before calculating.
 */
import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../sampleServer'
import { sampleUser } from '../users'
import { practiceFigures } from './doneQuestions'

/** Starts a new server, and returns a function that sends requests to it as the signed-in sample user. */
async function begin() {
  const server = await createSampleServer()
  // Passing `fields` makes the request a POST, even if the object is empty. Only `data` comes
  // back, so tests judge a step by what later requests show.
  return async (path: string, fields?: object) => {
    const response = await server.request(`/mobile/${path}`, {
      method: fields ? 'POST' : 'GET',
      headers: { authorization: sampleUser.token, 'content-type': 'application/json' },
      body: fields && JSON.stringify(fields),
    })
    return (await response.json()).data
  }
}

test('buying anything from the double-eleven page unlocks its one-yuan courses', async () => {
  const ask = await begin()
  const isUnlocked = async () => (await ask('act/eleven/index')).info.ones_status
  const buy = async (id: number) => {
    const { order_id } = await ask('product/payment_action', { id, address_id: 1 })
    await ask('product/order_pay', { order_id, pay_type: 2 })
  }
  // The product outside the campaign has to be bought first: once 511 has unlocked the courses,
  // this check could no longer tell the two apart.
  await buy(512)
  expect(await isUnlocked(), 'is no offer of the page').toBe('0')
  await buy(511)
  expect(await isUnlocked()).toBe('1')
})

test('a course costs less as a whole than lesson by lesson', async () => {
  const ask = await begin()
  const chapters = await ask('course/chapter_video?id=202')
  const { single } = await ask('course/chapter_video_child?course_id=202&chapter_id=20210')
  const price = Number((await ask('course/info?id=202')).info.price)
  const lesson = Number(chapters.info.single_price)
  // The course has four lessons to buy. The sample user owns one of them, so three are left.
  expect(Number(single.remaining_price)).toBeCloseTo(3 * lesson)
  // The whole course has to cost more than the three lessons left but less than all four. At 10
  // per lesson, that means between 30 and 40.
  expect(3 * lesson).toBeLessThan(price)
  expect(4 * lesson).toBeGreaterThan(price)
})

test('in the autumn campaign, seven days of study and the first five tasks earn enough for all gifts', async () => {
  const { info, gifts, everyday, tasks } = await (await begin())('act/fall/index')
  const sum = (items: { num: number }[]) => items.reduce((sum, { num }) => sum + num, 0)
  // The first five tasks are taken before the finished ones are dropped, so a finished task isn't
  // replaced by the sixth.
  const open = [...everyday, ...tasks.slice(0, 5)].filter(({ status }) => !status)
  expect(info.persimmon_num + sum(open)).toBeGreaterThanOrEqual(sum(gifts))
})

test('a mock exam counts as practice; it and the materials page complete tasks of the autumn campaign', async () => {
  const ask = await begin()
  const tasks = async () =>
    (await ask('act/fall/index')).tasks.map(({ status }: { status: number }) => status)
  // Comparing with two entries also fixes the number of tasks at six: the last two are the ones
  // completed below.
  expect((await tasks()).slice(4)).toEqual([0, 0])
  await ask('home/more')
  const { lists } = await ask('simulation/exams?id=9601')
  // A section of the paper holds its questions either in nested `lists` or directly in `exams`;
  // both end up in one flat array.
  const questions = lists.flatMap(({ lists, exams }: any) => lists ?? exams)
  const exams = questions.map(({ id, answer }: any) => ({ id, answer }))
  // The number has to be read before the exam is handed in, as it is the base for the comparison
  // afterwards.
  const { done_num } = practiceFigures(sampleUser)
  await ask('simulation/exam_action', { id: 9601, exams, exam_time: 20 })
  expect(practiceFigures(sampleUser).done_num).toBe(done_num + exams.length)
  expect((await tasks()).slice(4)).toEqual([1, 1])
})

test('the list of prizes that a user has won in the lottery leaves out draws without a prize', async () => {
  const ask = await begin()
  for (let i = 0; i < 3; i++) await ask('act/summer/lottery_action', {})
  const { lists } = await ask('act/summer/lottery_log?type=1&page=1')
  expect(lists.map(({ lottery_name }: { lottery_name: string }) => lottery_name)).not.toContain('谢谢参与')
})

test('a coupon lowers the price as its campaign says, works once, and comes back with a refund', async () => {
  const ask = await begin()
  // Only `setTimeout` is faked, so dates stay real. This must precede the refund, whose delayed
  // part then runs when the test advances the clock instead of after a real wait.
  vi.useFakeTimers({ toFake: ['setTimeout'] })
  /** The two prices that the app shows for a book: on the campaign's page and at the checkout. */
  async function prices() {
    const { lists } = await ask('act/qxi/index')
    const { info } = await ask('product/payment?id=512')
    return [lists.find(({ id }: { id: number }) => id === 512).price, info.final_price]
  }
  await ask('act/qxi/coupon_action', {})
  expect(await prices()).toEqual(['22.00', '22.00'])
  const { order_id } = await ask('product/payment_action', { id: 512, address_id: 1 })
  await ask('product/order_pay', { order_id, pay_type: 2 })
  // Paying has used up the coupon, so its discount of 10.00 is gone from both prices.
  expect(await prices()).toEqual(['32.00', '32.00'])
  await ask('order/refund_action', { id: order_id, reason: '不想要了' })
  vi.advanceTimersByTime(4000)
  expect(await prices()).toEqual(['22.00', '22.00'])
})

test('users who already own the add-on of a product variant can order the add-ons of the product itself', async () => {
  const ask = await begin()
  await ask('course/payment_action', { id: 302, pay_type: 2 })
  // The variant has no add-on left to offer once course 302 is owned, and the answer is then null,
  // not an empty list.
  expect((await ask('product/binding?id=501&spec_id=5012')).lists).toBeNull()
  const ids = (await ask('product/binding?id=501')).lists.map(({ id }: { id: number }) => id)
  // The array of ids turns into comma-separated text here. The checkout lists the product itself
  // as well, hence one more entry than there are ids.
  const { lists } = await ask(`product/payment?id=501&spec_id=5012&purchase_ids=${ids}`)
  expect(lists).toHaveLength(1 + ids.length)
})
