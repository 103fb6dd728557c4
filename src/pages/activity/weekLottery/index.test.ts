/*
 * Runs the weekly lottery's wheel on fake time and compares the number of draws, the prize message
 * and the list of winners after each result. The table test makes two draws in a row, because a
 * result that left the wheel blocked would show only at the second. The last test covers what
 * surrounds a draw: having none left, earning one by a share, and collecting earlier prizes.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

const wechat = insideWechat()

beforeEach(() => {
  vi.useFakeTimers()
})
afterEach(() => {
  vi.useRealTimers()
})

// The setting is a text, but the id that the server sends for "no prize" becomes a number. The two must still match.
settings.noPrizeAward = '5'

/**
 * The answer to a draw and the entries of the prize log have the same fields, so both are built
 * here.
 */
const prize = (lottery_id: string) => ({
  info: {
    lottery_id,
    lottery_name: `奖品${lottery_id}`,
    nickname: '小林',
    create_time: '今天',
    er_code: '/qr.svg',
  },
})

// Each row gives the server's answer, the draws left afterwards, the milliseconds the wheel needs
// and the words expected. The wheel shows a0, a1 and '5', so a9 has no place to stop at and its
// message comes without a turn; a refusal doesn't turn the wheel either.
test.each([
  ['a prize', prize('a1'), 1, 5000, '获得了【奖品a1】'],
  ['a prize that is not on show', prize('a9'), 1, 0, '获得了【奖品a9】'],
  ['no prize', prize(settings.noPrizeAward), 1, 5000, undefined],
  ['a refusal', { code: 0, msg: '稍后再试' }, 2, 0, undefined],
])(
  'after %s, the draws left are the server’s, a prize is shown, and the next draw can follow',
  async (_, answer, left, turns, words) => {
    let lottery_num = 2
    const page = await openPage('/pages/activity/weekLottery/index', {
      edition: 'web',
      answers: {
        'act/summer/lottery': () => ({
          info: { lottery_num, type: 2 },
          awards: ['a0', 'a1', settings.noPrizeAward].map(id => ({ id, name: id, icon: '' })),
        }),
        'act/summer/lottery_log': { lists: [], more: 0 },
        'act/summer/lottery_action': () => {
          // Set to the row's value and not counted down, so it tells the server's number from one
          // the page works out itself: a refusal leaves 2 of 2.
          lottery_num = left
          return answer
        },
      },
    })
    for (let draws = 1; draws <= 2; draws++) {
      // Not awaited, so the second tap falls into the draw just begun; each round may add one
      // request only.
      page.tap('抽奖')
      await page.tap('抽奖')
      expect(page.sent('lottery_action')).toHaveLength(draws)
      // The server has answered by now, but the wheel is still turning, and the message must not
      // give the result away.
      if (turns && draws === 1) expect(page.root.textContent).not.toContain('获得了【')
      await vi.advanceTimersByTimeAsync(turns)
      await page.settle()
      if (draws === 1) expect(page.text()).toContain(`剩余${left}次`)
      if (words) expect(page.root.textContent).toContain(words)
      else expect(page.root.textContent).not.toContain('获得了【')
      // The log from the server is empty, so the user's own prize can be in the list only if the
      // page adds it.
      expect(/小林今天奖品a/.test(page.text()), 'among the winners').toBe(!!words)
      if (words && draws === 1) {
        // The message covers the page, so it is closed and given half a second before the next
        // draw.
        page.top().closeLayer()
        await vi.advanceTimersByTimeAsync(500)
      }
    }
  },
)

test('without draws left, the wheel doesn’t start; a share adds a draw; won prizes keep their QR code', async () => {
  const page = await openPage('/pages/activity/weekLottery/index', {
    edition: 'web',
    answers: {
      'act/summer/lottery': {
        info: { lottery_num: 0, type: 2 },
        awards: [{ id: 'a1', name: '奖品' }],
        share: {},
      },
      'act/summer/lottery_log': ({ fields }: any) => ({
        lists:
          fields.type === '1'
            ? [{ ...prize('a0').info, er_code: '/other' }, prize('a1').info, { lottery_name: '寄出的书' }]
            : [],
      }),
      'act/summer/share_action': { status: '1' },
    },
  })
  await page.tap('剩余0次')
  // The message comes from the page itself: no draw is sent to the server.
  expect([page.toast(), page.sent('lottery_action').length]).toEqual(['抽奖次数已用完', 0])
  wechat.offered.success()
  await page.settle()
  // The share's status '1' raises the count from 0 to 1.
  expect(page.text()).toContain('剩余1次')
  await page.tap('中奖记录')
  expect(page.find('[aria-pressed=true]')!.textContent).toContain('中奖记录')
  expect(page.text()).toContain('今天抽中了 奖品a1')
  await page.tap('立即领取')
  // The log's entries differ on purpose: a0 has '/other', a1 has '/qr.svg' and the book has no
  // code, so a mix-up between prizes would show.
  expect(page.find('img[src="/qr.svg"]')).toBeDefined()
})
