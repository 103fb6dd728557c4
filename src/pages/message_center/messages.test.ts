/*
 * Checks the pages for messages, the weekly ranking and the exam report, above all how they treat
 * answers that are out of date. A flag switches a request from immediate answers to held ones, and
 * the test then releases these in an awkward order. Running `show` on the top page makes it load
 * again, as coming back to it would. What must hold is that something the user has just done, such
 * as marking, taking or choosing, isn't undone by an answer to an earlier request.
 */
import { expect, test, vi } from 'vitest'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

const channel = (name: string, num: string) => ({ name, num, icon: '/a.svg', time: '今天', remark: '有新的' })

test('the badges disappear once everything is marked as read, and an older answer doesn’t bring them back', async () => {
  const late = held()
  let isSlow = false
  let marked: unknown = { code: 0, msg: '稍后再试' }
  const page = await openPage('/pages/message_center/index', {
    answers: {
      'message/index': () =>
        isSlow ? late.answer() : { lists: [channel('做题报告', '3'), channel('周刊', '0')] },
      'message/people': { lists: [] },
      'message/read_action': () => marked,
    },
  })
  const badges = () => [...page.root.querySelectorAll('.van-badge')].map(badge => badge.textContent)
  // A channel whose count is "0" gets no badge.
  expect(badges()).toEqual(['3'])
  expect(page.text()).toMatch(/做题报告\s*今天\s*有新的/)
  expect(page.find('.channel img[src="/a.svg"]')).toBeDefined()
  // The loop assigns to the outer `marked`, which the server's answer reads. The array is built
  // first, so the rounds are a refusal and then a lost connection; both must leave the badge and
  // the button as they were.
  for (marked of [marked, 'offline']) {
    await page.tap('.read')
    expect([badges(), !!page.find('.read')]).toEqual([['3'], true])
  }

  isSlow = true
  page.top().run('show')
  await page.settle()
  marked = null
  await page.tap('.read')
  expect(page.sent('read_action').at(-1)!.method).toBe('POST')
  // This answer was requested before the messages were marked, so its count of 3 is out of date
  // and must not show.
  late.next({ lists: [channel('做题报告', '3'), channel('周刊', '0')] })
  await page.settle()
  expect([badges(), page.find('.read')]).toEqual([[], undefined])

  // A load that starts after the marking is believed again, so its badge does appear.
  isSlow = false
  page.top().run('show')
  await page.settle()
  expect([badges(), page.find('.read')], 'new ones show').toEqual([['3'], undefined])
  await page.tap('.channel:last-child')
  expect(page.stack()).toHaveLength(1)
})

const mine = { num: '12', avatar: '/own.png', nickname: '小林', name: '', correct_num: '75', score: '20' }

const ranking = (status: string, names = ['晚晚']) => ({
  types: [{ name: '考友' }, { name: '医院' }, { name: '关注' }],
  lists: names.map(nickname => ({ nickname, avatar: '/other.png', correct_num: '9' })),
  mine: { ...mine, status },
  details: [],
  more: '0',
})

test('the reward can be taken once, and no late answer offers it again', async () => {
  const late = held()
  const taking = held()
  let isSlow = false
  const page = await openPage('/pages/message_center/rank', {
    answers: {
      'message/ranking': () => (isSlow ? late.answer() : ranking('0')),
      'message/people': { lists: [] },
      'message/ranking_action': taking.answer,
    },
  })
  isSlow = true
  page.top().run('show')
  // The ranking is loading again while the reward is being taken, and the second tap falls into
  // the pending request, so one POST is sent.
  await page.tap('.veil .van-button')
  await page.tap('.veil .van-button')
  expect(page.sent('ranking_action').map(({ method }) => method)).toEqual(['POST'])
  taking.next(null)
  await page.settle()
  expect([page.toast(), page.find('.veil')]).toEqual(['领取成功！', undefined])
  // This answer still has status "0", the reward not yet taken. Its list is used, as 阿杰 shows, but
  // its offer is ignored.
  late.next(ranking('0', ['阿杰']))
  await page.settle()
  expect([page.text().includes('阿杰'), page.find('.veil')]).toEqual([true, undefined])
})

// The card appears if there are points or lines: "20" without lines shows the sum, and a score of
// 0 with a line shows the line. With neither there is no card, whether the values are "0" and an
// empty list or null.
test.each([
  ['20', [], /小林.*\+20/],
  [0, [{ name: '考友榜', num: 3, score: 15 }], /考友榜\s*3名\s*\+15/],
  ['0', [], /^$/],
  [null, null, /^$/],
])('a reward of %j points with the lines %j shows on its card %s', async (score, details, card) => {
  const answer = { ...ranking('0'), mine: { ...mine, status: '0', score }, details }
  const page = await openPage('/pages/message_center/rank', {
    answers: { 'message/ranking': answer, 'message/people': { lists: [] } },
  })
  // Shows that the ranking has loaded, so a missing card can't be due to a failed load.
  expect(page.text()).toContain('晚晚')
  expect(page.find('.veil')?.textContent ?? '').toMatch(card)
})

test('suggested people that failed to load are loaded again by the tab that shows them', async () => {
  let people: unknown = 'offline'
  const page = await openPage('/pages/message_center/rank', {
    answers: {
      'message/ranking': () => ranking('1'),
      'message/people': () => people,
    },
  })
  people = { lists: [{ id: 5, nickname: '阿杰' }] }
  expect(page.text()).toMatch(/12小林你当前在重庆市排第12名75.*1晚晚9/)
  for (const face of ['/own.png', '/other.png']) expect(page.find(`img[src="${face}"]`), face).toBeDefined()
  // 关注 is the third type, so it asks for the ranking with type "3". It also loads the suggestions
  // again, which had failed when the page opened.
  await page.tap('关注')
  expect(page.text()).toContain('可能认识的人')
  expect(page.sent('message/ranking').map(({ fields }) => fields.type)).toEqual(['1', '3'])
})

test('if the answer to taking a reward was lost, its card closes once the server says that it is taken', async () => {
  let status = '0'
  let taken: unknown = 'offline'
  const page = await openPage('/pages/message_center/rank', {
    answers: {
      'message/ranking': ({ fields }: SentRequest) =>
        fields.page === '1' ? { ...ranking(status), more: '1' } : ranking('0', ['阿杰']),
      'message/people': { lists: [] },
      'message/ranking_action': () => taken,
    },
  })
  // The second page of the list arrives with status "0" whatever the first one says. Waiting for
  // it makes sure that it can't interfere with the checks on the card, which has to follow the
  // first page.
  await vi.waitFor(() => expect(page.text()).toContain('阿杰'))
  await page.tap('.veil .van-button')
  // The answer was lost and the ranking still has status "0", so the reward may not have been
  // taken and the card must stay.
  expect(page.find('.veil')).toBeDefined()
  status = '1'
  taken = { code: 0, msg: '奖励已领取' }
  await page.tap('.veil .van-button')
  expect([page.toast(), page.find('.veil')]).toEqual(['奖励已领取', undefined])

  status = '0'
  page.top().run('show')
  await page.settle()
  // The refusal closed the card for that state of the ranking alone; a fresh answer with status
  // "0" offers a reward again.
  expect(page.find('.veil'), 'a new week').toBeDefined()
  await vi.waitFor(() => expect(page.text()).toContain('阿杰'))
  status = '1'
  await page.tap('.veil .van-button')
  expect(page.find('.veil'), 'taken on another phone').toBeUndefined()
})

test('a ranking left open on Sunday night shows the new week on Monday', async () => {
  // Only the date is faked, so timers keep running and the page can settle. It is Sunday, 23:30 in
  // the +08:00 zone, which leaves half an hour: 0 days and 0 hours. The reward belongs to the week
  // before, Monday to Sunday.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2027-03-07T23:30:00+08:00') })
  const page = await openPage('/pages/message_center/rank', {
    answers: { 'message/ranking': () => ranking('0'), 'message/people': { lists: [] } },
  })
  expect(page.text()).toMatch(/剩余00天00小时.*2027-02-22至2027-02-28.*\+20/)
  vi.setSystemTime('2027-03-08T00:00:30+08:00')
  // Becoming visible again makes the page look at the clock. Thirty seconds into Monday, 6 days,
  // 23 hours and some minutes are left, and the week that has just ended becomes the one before.
  document.dispatchEvent(new Event('visibilitychange'))
  await page.settle()
  expect(page.text()).toMatch(/剩余06天23小时.*2027-03-01至2027-03-07/)
})

test('the chart shows the range chosen last, in whatever order the answers arrive', async () => {
  const late = held()
  let isSlow = false
  const report = (length: number) => ({
    info: { done_num: '9', correct_rate: '50', day_section: '', like_num: '0' },
    // By `week` and `day`, from which the chart takes its labels, the first day is Thursday, the 12th.
    days: Array.from({ length }, (_, i) => ({
      date: `${i}`,
      num: '0',
      correct_rate: '0',
      week: String((i + 4) % 7),
      day: String(((i + 11) % 30) + 1),
    })),
  })
  const page = await openPage('/pages/message_center/report', {
    answers: { 'message/exam_report': () => (isSlow ? late.answer() : report(7)) },
  })
  const labels = () =>
    [...page.root.querySelectorAll('.label')].map(label => label.textContent!.trim()).join(' ')
  const colours = () =>
    [...page.root.querySelectorAll<HTMLElement>('.column .bar')].map(({ style }) =>
      style.background.toLowerCase(),
    )
  // Counting from Thursday, the seventh day would be 三, but the last column is labelled 今日
  // instead.
  expect(labels()).toBe('四 五 六 日 一 二 今日')
  const [pink, blue] = ['#ff83a8', '#67d1eb']
  // Saturday and Sunday are blue, the other days pink, and today has a colour of its own.
  expect(colours()).toEqual([pink, pink, blue, blue, pink, pink, '#ffbb5a'])

  isSlow = true
  for (const range of ['近30日', '近7日', '近30日']) {
    await page.tap('.range')
    await page.tap(range)
  }
  // The last request is answered first and the 7-day one at the very end, so a page that trusted
  // the latest arrival would finish with the wrong range.
  late.waiting[2]!(report(30))
  late.waiting[0]!(report(30))
  late.waiting[1]!(report(7))
  await page.settle()
  // The 30 days run from the 12th to the 30th and on from the 1st to the 11th. Days divisible by
  // five are labelled, except the 10th, which is right beside 今日.
  expect(labels().trim().split(/\s+/)).toEqual(['15', '20', '25', '30', '5', '今日'])
  expect(page.sent('exam_report').map(({ fields }) => fields.type)).toEqual(['1', '2', '1', '2'])
})
