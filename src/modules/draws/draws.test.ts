/*
 * Plays prize draws on whole pages against faked answers and checks what the user sees. The
 * handlers for drawing and listing share an array of prizes, so a draw changes what the next
 * request for the list returns. Some answers are held back or lost, which shows whether the pages
 * wait for them or load the list again by themselves.
 */
import { expect, test, vi } from 'vitest'
import { studyChanges } from '@/modules/study/studyChanged'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

const awards = [
  { id: 'a1', name: '雨伞' },
  { id: 'a0', name: '水杯', icon: '/cup' },
  { id: 'a2', name: '书包' },
]

type Page = Awaited<ReturnType<typeof openPage>>

/** The name of the prize at which the light or the wheel has stopped. */
function pointedAt({ find, root }: Page) {
  // A transform like `rotate(90deg)` loses its first seven characters, and `parseFloat` reads 90
  // from the remaining `90deg)`.
  const angle = (element: Element) => Number.parseFloat((element as HTMLElement).style.transform.slice(7))
  const wheel = find('.wheel ul')
  const sectors = [...root.querySelectorAll('.wheel li')]
  // A field is at the top when its own angle and the turn of the wheel add up to full circles, as
  // 120 and 1680 do with 1800 = 5 × 360. A page without a wheel has no sectors, so the lit field
  // counts instead.
  const top = sectors.find(sector => (angle(sector) + angle(wheel!)) % 360 === 0)
  return (top ?? find('.lit'))?.textContent
}

type Answers = Record<string, unknown>
const draws: [route: string, draw: string, log: string, own: string, answers: Answers][] = [
  [
    'weekLottery/index',
    'act/summer/lottery_action',
    'act/summer/lottery_log',
    '1',
    { 'act/summer/lottery': { info: { lottery_num: 2, type: 2 }, awards } },
  ],
  ['lottery', 'lottery/award_action', 'lottery/lucky', '2', { 'lottery/index': { num: 2, awards } }],
]

test.each(draws)(
  '%s: what was won stands among the user’s prizes though the answer was lost',
  async (route, draw, log, own, answers) => {
    const prizes: object[] = []
    const page = await openPage(`/pages/activity/${route}`, {
      edition: 'web',
      answers: {
        ...answers,
        [log]: ({ fields: { type } }: any) => ({ lists: type === own ? prizes : [], total_page: 1 }),
        [draw]: () => {
          // The win is stored before the answer gets lost, so the page can learn of it only by
          // loading the list again.
          prizes.push({ id: 1, lottery_name: '保温杯', create_time: '今天', status: 1 })
          return 'offline'
        },
      },
    })
    await page.tap('中奖记录')
    await page.tap('抽奖')
    expect(page.text()).toContain('保温杯')
  },
)

test.each(draws)(
  '%s: a draw needs the loaded prizes, and its result isn’t listed before the draw has ended',
  async (route, draw, log, own, answers) => {
    vi.useFakeTimers()
    const prizes: object[] = []
    const { answer, next } = held()
    const [[load, loaded]] = Object.entries(answers) as [[string, unknown]]
    const page = await openPage(`/pages/activity/${route}`, {
      edition: 'web',
      answers: {
        [load]: answer,
        [log]: ({ fields: { type } }: any) => ({ lists: type === own ? prizes : [], total_page: 1 }),
        [draw]: () => {
          prizes.push({ id: 1, lottery_name: '保温杯', create_time: '今天', status: 1 })
          return { id: 'a0', info: { lottery_id: 'a0', lottery_name: '水杯' } }
        },
      },
    })
    await page.tap('抽奖')
    expect(page.sent(draw)).toHaveLength(0)
    next(loaded)
    await page.settle()
    await page.tap('抽奖')
    await page.tap('中奖记录')
    // The server lists the win from the moment of the draw. After 3 seconds the page must still
    // hide it; after 5 in all, the draw must have ended.
    await vi.advanceTimersByTimeAsync(3000)
    expect(page.text()).not.toContain('保温杯')
    await vi.advanceTimersByTimeAsync(2000)
    await page.settle()
    expect(page.text()).toContain('保温杯')
    expect(pointedAt(page)).toBe('水杯')
    expect(page.find('img[src="/cup"]')).toBeDefined()
  },
)

test.each([
  ['pages/activity/lottery', 'lottery/lucky'],
  ['pages/activity/weekLottery/index', 'act/summer/lottery_log'],
  ['pages/activity/fall/index', 'act/fall/logs'],
  ['pages/activity/achievement/share', 'act/achievement/cash_log'],
])('%s: the list of winners, exchanges or payouts loads to its end (%s)', async (route, log) => {
  const page = await openPage(`/${route}`, {
    edition: 'web',
    answers: {
      // `more` falls from 2 to 1 to 0, so the third page is the last. Each row bears the number of
      // its page, which shows that all three were loaded, and in order.
      [log]: ({ fields }: any) => ({
        lists: [{ nickname: `第${fields.page}页`, create_time: `第${fields.page}页` }],
        more: 3 - fields.page,
      }),
    },
  })
  if (page.find('提现记录')) await page.tap('提现记录')
  await vi.waitFor(() => expect(page.root.textContent).toMatch(/第1页.*第2页.*第3页/))
})

test('a won prize shows how long it is valid and, once it is used, that it was, even after a lost answer', async () => {
  // 25.5 hours are 1 day, 1 hour and 30 minutes. The pattern below also accepts 29 minutes, as
  // some time may pass before the text is read.
  const invalid_time = Date.now() / 1000 + 25.5 * 3600
  const prizes = [5, 6].map(id => ({
    id,
    lottery_name: '会员3天',
    lottery_icon: '/card',
    create_time: '今天',
    status: 0,
    invalid_time,
  }))
  const answers = [{}, 'offline']
  const page = await openPage('/pages/activity/lottery', {
    edition: 'web',
    answers: {
      'lottery/index': { num: 2, awards },
      'lottery/lucky': () => ({ lists: prizes.map(prize => ({ ...prize })), total_page: 1 }),
      'lottery/use_action': ({ fields }: any) => {
        // The prize counts as used even when the answer is `offline`, as it is the second time.
        // The list hands out copies, so this change reaches the page only by another request.
        prizes.find(({ id }) => id === fields.id)!.status = 1
        return answers.shift()
      },
    },
  })
  await page.tap('中奖记录')
  expect(page.text()).toMatch(/会员3天今天获得 ?1天01:(29|30):\d\d后失效/)
  expect(page.find('img[src="/card"]')).toBeDefined()
  const before = studyChanges.value
  for (const done of [1, 2]) {
    await page.tap('去使用')
    expect(page.text().match(/已完成/g)).toHaveLength(done)
  }
  expect(studyChanges.value, 'the lists of study read it').toBeGreaterThan(before)
})
