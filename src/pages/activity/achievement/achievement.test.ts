/*
 * Runs the pages of the score activity against a simulated server and WeChat: buying a card and
 * having the earnings paid out, the ranking with its likes, and the publishing of a score. Where
 * the server's state has to change during a test, the answers are functions that read the test's
 * own variables, so a later request gets the new data. Two of the tests use fake timers, so what a
 * page does after a delay happens only once the test moves the clock.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

// Vitest moves this call above the imports, so the replacement is in place before a page loads the
// real module. It returns the picked file unchanged, so the upload needs no real picture.
vi.mock('@/modules/pictures/shrink', () => ({ shrink: async (file: File) => file }))
const wechat = insideWechat()

test('a buyer of the card can share it to earn money, and have the whole amount paid out', async () => {
  vi.useFakeTimers()
  wechat.payments = ['ok']
  const payouts = [{ create_time: '昨天', total_amount: '9.00', status: '2' }]
  let can_amount = '48.00'
  const page = await openPage('/pages/activity/achievement/member?sid=3', {
    edition: 'web',
    answers: {
      'act/achievement/buy_status ': { status: 0 },
      'act/achievement/buy_action': { prepay: { package: 'p' } },
      'act/achievement/recruit': () => ({ info: { can_amount, people_num: 6 }, share: { title: '月卡' } }),
      'act/achievement/cash_log': () => ({ lists: [...payouts], more: 0 }),
      'act/achievement/cash_action': () => {
        // The record has to be made before the next line sets `can_amount` to 0.00, because it
        // takes the amount of 48.00 from there.
        payouts.unshift({ create_time: '今天', total_amount: can_amount, status: '1' })
        can_amount = '0.00'
      },
    },
  })
  await page.tap('9.9元立抢会员月卡')
  expect(page.sent('buy_action').map(({ fields }) => fields)).toEqual([{ sid: '3' }])
  await page.tap('分享赚现金')
  expect(page.text()).toMatch(/48\.00.*（人）6/)

  await page.tap('提现记录')
  expect(page.root.textContent).toContain('昨天¥9.00提现成功')
  expect(page.find('暂无记录')).toBeUndefined()
  expect(page.sent('cash_log')[0]!.method).toBe('POST')
  await page.tap('立即提现')
  expect(page.sent('cash_action').map(({ fields }) => fields)).toEqual([{ can_amount: '48.00' }])
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  // This is the record that `cash_action` put at the front of `payouts`. Its status 1 is shown as
  // "审核中", while the older one with status 2 was shown as "提现成功".
  expect(page.root.textContent).toContain('今天¥48.00审核中')
  await page.tap('立即提现')
  expect(page.toast()).toBe('暂无可提现金额')
  await page.tap('确定')
  await vi.advanceTimersByTimeAsync(500)
  expect(page.find('我的提现记录')).toBeUndefined()
})

test('the friend who asks for a like and the user’s own place are shown; each tab has its own ranking', async () => {
  const page = await openPage('/pages/activity/achievement/index?sid=3', {
    edition: 'web',
    answers: {
      'act/achievement/index': {
        info: {
          id: 9,
          nickname: '小林',
          basic_name: '护士',
          rank_num: 35,
          score_json: [{ score: 130 }, { score: 150 }],
          like_num: 8,
          total_score: 280,
        },
        pop: { id: 7, nickname: '阿宁', rank_num: 12, like_num: 6 },
        types: [
          { title: '点赞榜', type: 0 },
          { title: '主管榜', type: 4 },
        ],
      },
      'act/achievement/rank': ({ fields: { type, page } }: any) => ({
        lists: [{ id: `${type}${page}`, nickname: `榜${type}页${page}。`, like_num: 4, total_score: 300 }],
        more: page === '1' ? 1 : 0,
      }),
    },
  })
  expect(page.sent('achievement/index')[0]!.fields, 'who asks for a like').toEqual({ sid: '3' })
  expect(page.find('为ta点赞')!.closest('.van-popup')!.textContent).toMatch(/12阿宁.*6/)
  // The pieces of the user's own row run together: place 35, name and title, the scores 130 and
  // 150, then 8 likes.
  expect(page.text()).toContain('35小林 护士1301508')
  await page.tap('.like')
  // The simulated ranking still says 4 likes, so the page itself has to add the new one.
  expect(page.text()).toMatch(/1榜页1。.*5/)
  await page.tap('主管榜')
  // In this tab, the row ends with the total score of 280 instead of the 8 likes.
  expect(page.text()).toContain('35小林 护士130150280')
  await page.tap('更多')
  // The place goes on counting over the pages: the entry of page 2 is number 2. Its id, "42",
  // differs from "41" on page 1; with equal ids, `useRanking` would merge the two.
  expect(page.text()).toMatch(/1榜4页1。.*300.*2榜4页2。/)
  expect(page.text()).not.toContain('榜页1')
  await page.tap('[aria-label=点赞]')
  // The first like went to the entry in the ranking, the second to the friend 7 in the popup.
  expect(page.sent('like_action').map(({ fields }) => fields)).toEqual([{ id: 1 }, { id: 7 }])
  await page.tap('我也要晒成绩赢现金')
  expect(page.opened()).toBe('/pages/activity/achievement/publish')
  back()
  await vi.waitFor(() => expect(page.text()).toContain('点赞榜'))
  await vi.waitFor(() => expect(page.find('为ta点赞')).toBeUndefined())
})

test('a published score shows in the ranking and as the user’s own', async () => {
  vi.useFakeTimers()
  // Empty until `publish_action` adds the user's result. Until then `wall[0]` is undefined, so the
  // page gets no `info`.
  const wall: object[] = []
  const page = await openPage('/pages/activity/achievement/index', {
    edition: 'web',
    answers: {
      'act/achievement/index': () => ({ info: wall[0] }),
      'act/achievement/rank': () => ({ lists: [{ id: 8, nickname: '阿美' }, ...wall] }),
      'act/achievement/publish_action': () => {
        wall.push({ id: 9, nickname: '小林', basic_name: '护士' })
      },
      'act/achievement/publish': { lists: [{ title: '护士资格', type: 1, scores: [] }] },
      'base/upload': { url: '/score.png' },
    },
  })
  await page.tap('上传我的成绩')
  await page.tap('职称名称')
  await vi.advanceTimersByTimeAsync(500)
  await page.tap('确认')
  await page.pick()
  await page.tap('立即上传')
  expect(page.sent('achievement/publish_action')[0]!.fields).toMatchObject({ type: 1, image: '/score.png' })
  await vi.advanceTimersByTimeAsync(1500)
  // The name has to appear twice: as the user's own result above the ranking, and below 阿美 inside
  // it. With fake timers, `vi.waitFor` moves the clock on between its checks.
  await vi.waitFor(() => expect(page.text()).toMatch(/小林.*阿美.*小林/))
})
