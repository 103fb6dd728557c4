import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

const awards = [{ id: 'a0', name: '水杯', icon: '' }]

test.each([
  [
    'weekLottery/index',
    'act/summer/lottery_action',
    'act/summer/lottery_log',
    { 'act/summer/lottery': { info: { lottery_num: 2, type: 2 }, awards } },
  ],
  ['lottery', 'lottery/award_action', 'lottery/lucky', { 'lottery/index': { num: 2, awards } }],
])(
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
