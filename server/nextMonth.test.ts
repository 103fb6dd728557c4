/*
 * Checks that the sample server works out deadlines, locks and countdowns from the time of each
 * request, yet keeps the dates of what has already happened. Before each test, the clock is set to
 * `start` and a server is created at that moment. A test then moves the clock with `at`, and
 * compares what `ask` and `get` return before and after. Several tests look at the last second
 * before a limit and at the limit itself.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { womenCoupon } from './data/coupons'
import { createSampleServer } from './sampleServer'

// These tests turn the clock ahead while the server runs: past midnight, the end of a month or the day of an exam.

const start = '2027-03-20T20:00:00+08:00'
/**
 * 35 days after `start`: beyond a 30-day membership and the national exam, but within the same
 * year.
 */
const fiveWeeksLater = '2027-04-24T20:00:00+08:00'

let server: Awaited<ReturnType<typeof createSampleServer>>
const at = (time: string) => vi.setSystemTime(new Date(time))

/**
 * Sends a POST if there are fields, even an empty object, and a GET otherwise. Returns the whole
 * answer, so that tests can check the `code` of a refusal; `get` returns only its `data`. Paths
 * under `act/` stand outside `/mobile`.
 */
async function ask(path: string, fields?: object, token = 'sample-user') {
  const response = await server.request(path.startsWith('act/') ? `/${path}` : `/mobile/${path}`, {
    method: fields ? 'POST' : 'GET',
    headers: { authorization: token, 'content-type': 'application/json' },
    body: fields && JSON.stringify(fields),
  })
  return response.json()
}
const get = async (path: string) => (await ask(path)).data

beforeEach(async () => {
  // Only `Date` is replaced. Timers keep running, so a request that waits for one still finishes.
  // The clock must be set before the server is created, because its sample data is dated from that
  // moment.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date(start) })
  server = await createSampleServer()
})

test.each([
  [
    'simulation/exam_action',
    { id: 9602, exams: [], exam_time: 9 },
    'sample-user',
    '2027-04-16T00:00:00+08:00',
  ],
  ['message/ranking_action', {}, 'sample-user', '2027-03-22T00:00:00+08:00'],
  ['lottery/award_action', { type: 1 }, 'sample-user', '2027-03-21T00:00:00+08:00'],
  ['group/remind', {}, 'second-user', '2027-03-21T00:00:00+08:00'],
])('%s is refused once used up, until the next day, week or month', async (path, fields, token, again) => {
  // Counts how often the action succeeds before it is refused. The limit of 5 ends the loop if a
  // refusal never comes, and the check for 1 or 2 then fails.
  const useUp = async () => {
    let times = 0
    while (times < 5 && (await ask(path, fields, token)).code === 1) times++
    return times
  }
  const times = await useUp()
  expect([1, 2]).toContain(times)
  // One second before `again`, nothing may succeed. At `again`, the full number must be back,
  // which also shows that the refused attempts haven't used up any of it.
  vi.setSystemTime(Date.parse(again) - 1000)
  expect(await useUp()).toBe(0)
  at(again)
  expect(await useUp()).toBe(times)
})

test('a national exam opens on its day, and shows its answer key afterwards', async () => {
  // The exam's status in the list goes from 1 through 2 to 3, while the status on its own page, a
  // string, only changes from '0' to '1'. The last value is the `code` for the answer key, which
  // stays 0 even while the exam is open.
  const seen = async () => {
    const { lists } = await get('examination/index')
    const { info } = await get('examination/middle_exam?id=702&tid=31')
    const { code } = await ask('examination/parse?id=9702')
    const exam = lists.find(({ id }: { id: number }) => id === 702)
    return [exam.exam_time, exam.status, info.status, code]
  }
  const time = '4月16日 09:00'
  expect(await seen()).toEqual([time, 1, '0', 0])
  at('2027-04-16T08:59:59+08:00')
  expect(await seen()).toEqual([time, 1, '0', 0])
  at('2027-04-16T09:00:00+08:00')
  expect(await seen()).toEqual([time, 2, '1', 0])
  at(fiveWeeksLater)
  expect(await seen()).toEqual([time, 3, '1', 1])
})

test('an expired course or membership is locked until it is renewed', async () => {
  // Reads the same facts from two places: `buy_status` in the user's list of courses must agree
  // with the one on each course's sales page. The high limit is there to get both courses on one
  // page.
  const seen = async () => {
    const { lists } = await get('study/studies?type=1&limit=99')
    const { vip_level, vip_status } = (await get('card/index')).info
    const courses = [102, 203].map(id => {
      const { buy_status, effective_day } = lists.find((item: any) => item.course_id === id)
      return [buy_status, effective_day]
    })
    const sales = await Promise.all([102, 203].map(async id => (await get(`course/info?id=${id}`)).info))
    expect(sales.map(({ buy_status }) => buy_status)).toEqual(courses.map(([buy_status]) => buy_status))
    return { member: [vip_level, vip_status], courses }
  }
  const buyMonth = () => ask('card/card_action', { id: 3, pay_type: 2 })

  await buyMonth()
  // Course 102 has a term of its own, until 9 April. Course 203 is open through the membership: 30
  // days from 20 March end on 19 April. The last day counts in full, so nothing has changed at
  // 23:59:59 on 9 April.
  const open = {
    member: [1, 1],
    courses: [
      [1, '2027-04-09'],
      [1, '2027-04-19'],
    ],
  }
  expect(await seen()).toEqual(open)
  at('2027-04-09T23:59:59+08:00')
  expect(await seen()).toEqual(open)
  at(fiveWeeksLater)
  // Course 102 now shows 19 April too: its own term ended earlier, and the membership was the last
  // thing that covered it.
  expect(await seen()).toEqual({
    member: [0, 0],
    courses: [
      [0, '2027-04-19'],
      [0, '2027-04-19'],
    ],
  })

  // Only course 102 is bought again, for 365 days: from 24 April 2027 to 23 April 2028, as 2028 is
  // a leap year. Course 203 reopens with the membership alone, 30 days until 24 May.
  await ask('course/payment_action', { id: 102, pay_type: 2 })
  await buyMonth()
  expect(await seen()).toEqual({
    member: [1, 1],
    courses: [
      [1, '2028-04-23'],
      [1, '2027-05-24'],
    ],
  })
})

test('the home tab tells the next date of the exam, and on the last evening the countdown says 1 day', async () => {
  const told = async () => [
    (await get('index/index')).info.msg.replace('2027年护士资格考试', ''),
    (await get('every/plan')).info.exam_text.includes('还有<b>1</b>天'),
  ]
  // The times lie on the edges of the periods: the last second before the sign-up opens, the last
  // second of its final day, and the first second of the exam. The first two are earlier than
  // `start`, so the clock goes back here as well. One second before 17 April, the countdown must
  // still say 1 day, not 0.
  for (const [time, msg, isCounted] of [
    ['2027-01-05T23:59:59+08:00', '1月6日起网上报名，请提前准备证件照', false],
    ['2027-01-18T23:59:59+08:00', '正在网上报名，1月18日截止', false],
    ['2027-04-16T23:59:59+08:00', '4月17日开考，准考证4月上旬起打印', true],
    ['2027-04-17T00:00:00+08:00', '正在进行，祝大家一次通过', false],
    ['2028-01-01T00:00:00+08:00', '已结束，下次报名另行通知', false],
  ] as const) {
    at(time)
    expect(await told()).toEqual([msg, isCounted])
  }
})

test('an expired coupon is offered nowhere, and an order that still names it is refused', async () => {
  // `map(get)` works because `get` takes only a path. `ask` would take the index that `map` also
  // passes as its fields. The `?.` is needed because the lists are missing once the coupon has
  // expired.
  const offered = async () => {
    const [sale, festival, women] = await Promise.all(
      ['course/info?id=103', 'act/qxi/index', 'act/women/index'].map(get),
    )
    const { price, origin_price } = festival.lists[3]
    return [sale.coupons?.length, Number(origin_price) - Number(price), women.lists?.length]
  }
  const lastMinute = `${womenCoupon.finish_time}T23:59:00+08:00`
  at(lastMinute)
  await ask('coupon/receive_action', { id: 1 })
  const { mc_ids } = (await get('course/payment?id=103')).info
  expect([mc_ids, await offered()]).toEqual(['1', [2, 10, 3]])

  // One minute after 23:59 is midnight, the first moment after the coupon's last day.
  vi.setSystemTime(Date.parse(lastMinute) + 60_000)
  // Still names the coupon, like a payment page that was opened before midnight. The server must
  // refuse it, but accept the same order with the `mc_ids` from a newly loaded page.
  const order = { id: 103, pay_type: 2, mc_ids }
  expect(await ask('course/payment_action', order)).toMatchObject({ code: 0 })
  expect(await offered()).toEqual([undefined, 0, undefined])
  expect(await ask('act/women/coupon', {})).toMatchObject({ code: 0 })
  const { info, coupons } = await get('course/payment?id=103')
  expect([info.final_price, coupons]).toEqual(['68.00', null])
  expect(await ask('course/payment_action', { ...order, mc_ids: info.mc_ids })).toMatchObject({ code: 1 })
})

test("a newcomer's gifts can be claimed for twelve hours after the sign-up", async () => {
  // The sign-up comes weeks after the server's start, so the twelve hours must be counted from the
  // sign-up. They run from 20:00 to 08:00, which leaves one hour at 07:00.
  at(fiveWeeksLater)
  const { lid } = (await ask('authorize/wechat', { code: 'newcomer' }, '')).data.info
  const fields = { lid, mobile: '13700000001', code: '123456', basic_type: 11 }
  const { token } = (await ask('authorize/wechat_mobile', fields, '')).data.info
  const info = async (path: string) => (await ask(path, undefined, token)).data.info
  const seen = async () => [
    (await info('gift/index')).gift_status,
    (await info('gift/gifts')).millisecond / 3_600_000,
  ]
  at('2027-04-25T07:00:00+08:00')
  expect(await seen()).toEqual([2, 1])
  at('2027-04-25T08:00:00+08:00')
  expect(await seen(), 'nobody is offered what is over').toEqual([0, 0])
})

test('the lessons of a campaign keep their dates while the server runs', async () => {
  const days = async () =>
    (await get('act/dragon/index')).lists.map(({ children: [lesson] }: any) => [
      lesson.section_name,
      lesson.can_status,
    ])
  // Kept for comparison. If the dates were worked out from the current day, the fourth lesson
  // would move on with the clock and never open.
  const first = await days()
  expect(first.map(([, isOpen]: [string, number]) => isOpen)).toEqual([1, 1, 1, 0, 0])
  at('2027-03-21T00:00:00+08:00')
  expect((await days())[3]).toEqual(['2027-03-21', 1])
  at(fiveWeeksLater)
  expect(await days()).toEqual(first.map(([day]: [string]) => [day, 1]))
})

test('after months, a user still finds old likes and wrong answers, but the likes no longer count as new', async () => {
  const seen = async () => ({
    liked: (await get('message/exam_report?type=1')).info.like_num,
    latestLike: (await get('center/like?page=1')).lists[0].create_time,
    isRewardTaken: (await get('message/ranking?type=1')).mine.status,
    coursesWithWrongQuestions: (await get('record/index?year=')).lists.length,
  })
  const first = { liked: 6, latestLike: '1天前', isRewardTaken: 0, coursesWithWrongQuestions: 1 }
  expect(await seen()).toEqual(first)
  // The latest like dates from 19 March 2027, which is 288 days before 1 January 2028. It keeps
  // its place in the list but is no longer counted in `like_num`.
  at('2028-01-01T20:00:00+08:00')
  expect(await seen()).toEqual({ ...first, liked: 0, latestLike: '288天前', isRewardTaken: 1 })
  // In the new year, the user stars a question, but answers none wrongly. So the page of starred questions opens with
  // the new year, and the page of wrong questions still with the old one.
  await ask('talk/exam_collect', { exam_id: 2 })
  expect((await get('record/collect?year=')).years).toEqual([2028, 2027, 2026])
  expect(await get('record/index?year=')).toMatchObject({ years: [2027, 2026, 2028], lists: [{ id: 101 }] })
})

test('what users did before the server started keeps its dates, even if first requested weeks later', async () => {
  // No request has been made yet. Data that is only created when first asked for must still be
  // dated from the server's start, not from this day.
  at(fiveWeeksLater)
  const { lists: points } = await get('sign/details?type=1')
  expect(points[0].create_time).toMatch(/^2027-03-19/)
  expect((await get('every/calendar?year=2027&month=4')).lists).toBeNull()
  const { lists: earned } = await get('home/amounts?type=1')
  const joined = earned.filter(({ remark }: any) => remark === '邀请好友注册')
  const { lists: friends } = await get('invite/invite?type=0')
  expect(friends.map(({ day }: any) => day)).toEqual(['2027-03-19', '2027-03-18'])
  expect(joined.map(({ create_time }: any) => create_time.slice(0, 10))).toEqual(['2027-03-19', '2027-03-18'])
  // The term of course 102 ended on 9 April, even though nobody had asked for it before.
  expect((await get('course/info?id=102')).info.buy_status).toBe(0)
  const prizes = (await get('lottery/lucky?type=2')).lists
  expect(prizes.map(({ status }: any) => status)).toEqual([-1, 1, -1])
  at('2028-01-05T20:00:00+08:00')
  // 2028 is absent because the user has done nothing in that year.
  expect((await get('record/index?year=')).years).toEqual([2027, 2026])
})

test('what users do weeks after the start of the sample server gets the date of that day', async () => {
  at(fiveWeeksLater)
  const { data } = await ask('authorize/wechat', { code: 'newcomer' }, '')
  // `invite_id` names the user whose list of friends is read below, so the newcomer must appear
  // there first.
  const friend = { lid: data.info.lid, mobile: '13700000001', code: '123456', invite_id: 10001 }
  await ask('authorize/wechat_mobile', friend, '')
  await ask('talk/exam_rectify', { exam_id: 1, label: '错别字', content: '少了一个字' })
  await ask('doubt/question', { exam_id: 1, question: '为什么？' })
  const days = [
    (await get('invite/invite?type=0')).lists[0].day,
    (await get('message/rectify')).lists[0].create_time,
    (await get('doubt/exam_person?exam_id=1')).lists[0].create_time,
  ]
  expect(days.map(day => day.slice(0, 10))).toEqual(Array(3).fill('2027-04-24'))
})

test("Monday's reward is for the ranking of Sunday night", async () => {
  at('2027-03-28T23:59:00+08:00')
  // Read before the clock moves on, one for each type of ranking. On Monday, `details` must list
  // the same places in the same order.
  const places = []
  for (const type of [1, 2, 3]) places.push((await get(`message/ranking?type=${type}`)).mine.num)
  at('2027-03-29T00:00:00+08:00')
  const { details } = await get('message/ranking?type=1')
  expect(details.map(({ num }: any) => num)).toEqual(places)
})

test("at midnight, tomorrow's lessons become today's and keep their reminder", async () => {
  const day = async (place: number) => (await get('other/schedule')).lists[place]
  // Place 1 is tomorrow, 21 March. After midnight, the same `id` must stand at place 0 with the
  // reminder set the evening before.
  const { id, items } = await day(1)
  await ask('other/schedule_action', { id })
  const states = []
  for (const time of ['00:00', '10:00', '23:59']) {
    at(`2027-03-21T${time}:00+08:00`)
    const today = await day(0)
    expect(today).toMatchObject({ id, title: '今天', subscribe_status: 1 })
    // Finds the lesson by its id. Its status goes from 0 through 1 to 2 as the day passes its
    // beginning and its end.
    states.push(today.items.find((lesson: any) => lesson.id === items[0].id).status)
  }
  expect(states).toEqual([0, 1, 2])
})

test('a new nickname is under review for a while', async () => {
  const isReviewed = async () => (await get('home/center')).info.verify_status
  await ask('center/edit', { nickname: '小林' })
  expect(await isReviewed()).toBe(0)
  at('2027-03-20T20:01:00+08:00')
  expect(await isReviewed()).toBe(1)
})
