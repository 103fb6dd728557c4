import { expect, test, vi } from 'vitest'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

const awards = [{ id: 'a0', name: '水杯', icon: '' }]

type Answers = Record<string, unknown>
const draws: [route: string, draw: string, log: string, answers: Answers][] = [
  [
    'weekLottery/index',
    'act/summer/lottery_action',
    'act/summer/lottery_log',
    { 'act/summer/lottery': { info: { lottery_num: 2, type: 2 }, awards } },
  ],
  ['lottery', 'lottery/award_action', 'lottery/lucky', { 'lottery/index': { num: 2, awards } }],
]

test.each(draws)(
  '%s: what was won stands among the user’s prizes though the answer was lost',
  async (route, draw, log, answers) => {
    const prizes: object[] = []
    const page = await openPage(`/pages/activity/${route}`, {
      edition: 'web',
      answers: {
        ...answers,
        [log]: () => ({ lists: prizes, more: 0, total_page: 1 }),
        [draw]: () => {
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
  '%s: one draws once the prizes are there, and no log tells the prize before',
  async (route, draw, log, answers) => {
    vi.useFakeTimers()
    const prizes: object[] = []
    const { answer, next } = held()
    const [[load, loaded]] = Object.entries(answers) as [[string, unknown]]
    const page = await openPage(`/pages/activity/${route}`, {
      edition: 'web',
      answers: {
        [load]: answer,
        [log]: () => ({ lists: prizes, more: 0, total_page: 1 }),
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
    await vi.advanceTimersByTimeAsync(3000)
    expect(page.text()).not.toContain('保温杯')
    await vi.advanceTimersByTimeAsync(2000)
    await page.settle()
    expect(page.text()).toContain('保温杯')
  },
)

test('a prize tells how long it can be used, and shows as used though the answer was lost', async () => {
  const invalid_time = Date.now() / 1000 + 25.5 * 3600
  const prize = { id: 1, lottery_name: '会员3天', create_time: '今天', status: 0, invalid_time }
  const page = await openPage('/pages/activity/lottery', {
    edition: 'web',
    answers: {
      'lottery/index': { num: 2, awards },
      'lottery/lucky': () => ({ lists: [{ ...prize }], total_page: 1 }),
      'lottery/use_action': () => {
        prize.status = 1
        return 'offline'
      },
    },
  })
  await page.tap('中奖记录')
  expect(page.text()).toMatch(/获得 ?1天01:(29|30):\d\d后失效/)
  await page.tap('去使用')
  expect(page.text()).toContain('已完成')
})
