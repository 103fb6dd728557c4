/*
 * Tests two pages of the autumn campaign: the one where users earn points by tasks and exchange
 * them for gifts, and the one where they claim rewards. The tests keep the server's state in local
 * variables and change them between taps, for example to turn a refusal into a success. They then
 * compare what was sent with what the page shows. Coming back from another page matters in two
 * tests, because the page has to ask the server again at that moment.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../../tests/openPage'
import { insideWechat } from '../../../../tests/wechat'

const wechat = insideWechat()

const items = [
  { title: '护士资格', course_id: 21 },
  { title: '初级护师', course_id: 22 },
]
/**
 * A gift that costs 10 points and hasn't been exchanged yet. `more` adds or replaces fields, such
 * as the majors in `items`.
 */
const gift = (id: number, more = {}) => ({ id, icon: '', name: `礼物${id}`, num: 10, status: 0, ...more })
const exchange = 'act/fall/exchange'

test('a gift is exchanged only once; if it exists for several majors, the user must confirm one first', async () => {
  // The answer to an exchange, read anew at each request. With the code 0 the server refuses;
  // undefined lets the exchange succeed.
  let refusal: object | undefined = { code: 0, msg: '柿子不足' }
  const page = await openPage('/pages/activity/fall/index', {
    edition: 'web',
    answers: {
      'act/fall/index': {
        info: { persimmon_num: 50, create_time: '2027-10-01' },
        gifts: [gift(1, { items }), gift(2), gift(3, { items }), gift(4)],
      },
      [exchange]: () => refusal,
    },
  })
  const button = (place: number) => `.campaign li:nth-child(${place}) button`
  // Turns the requests into pairs of gift and major, so that [3, 22] means gift 3 for 初级护师.
  const sent = () => page.sent(exchange).map(({ fields }) => [fields.id, fields.course_id])

  expect(page.text()).toContain('礼物1柿子x10')
  // The user marks a major, but closes the sheet without "确定". So the gift must not be claimed.
  await page.tap(button(1))
  await page.tap('初级护师')
  page.top().closeLayer()
  await page.settle()
  await page.tap(button(3))
  // Neither the major marked for gift 1 nor the opening of the sheet for gift 3 may send anything.
  // Only "确定" does.
  expect(sent()).toEqual([])
  await page.tap('初级护师')
  await page.tap('确定')
  expect(sent()).toEqual([[3, 22]])
  expect(page.text(), 'refused').not.toContain('已兑换')

  refusal = undefined
  // Not awaited, so that the second tap comes while the first request is still open. Both together
  // may send only one request.
  page.tap(button(2))
  await page.tap(button(2))
  expect(sent().slice(1)).toEqual([[2, '']])
  expect(page.text().match(/已兑换/g)).toHaveLength(1)
  // The server's answer for the page still says 50, so the page itself has to subtract the price:
  // 50 - 10 = 40.
  expect(page.text(), 'spent').toContain('我的柿子：40个')

  await page.tap(button(4))
  await page.tap(button(2))
  // The 40 points left would pay for gift 4, but after one successful exchange neither another
  // gift nor the same one sends a request.
  expect(sent()).toHaveLength(2)
})

test('users can claim rewards as soon as they come back from earning them; the last is a cash voucher', async () => {
  const rewards = ['体验课', '周卡', '返现'].map((name, i) => ({
    id: i + 4,
    name,
    receive_num: 3,
    status: 0,
  }))
  const page = await openPage('/pages/activity/fall/get', {
    edition: 'web',
    answers: { 'act/fall/receive': () => ({ lists: rewards }), 'act/fall/index': { info: {} } },
  })
  await page.tap('去兑换')
  // The answer to `receive` contains these same objects, so the page sees the status 1 when it
  // loads the list again after `back()`.
  for (const reward of rewards) reward.status = 1
  back()
  await page.settle()
  await page.tap('.offer button')
  expect(page.find('恭喜你成功领取')).toBeUndefined()
  // Two buttons have these words by now, those of the rewards 5 and 6. The tap hits the last one,
  // as the ids 4 and 6 below show. Only this reward, the voucher, opens the congratulation.
  await page.tap('立即领取')
  expect(page.find('恭喜你成功领取')).toBeDefined()
  expect(page.sent('receive_action').map(({ fields }) => fields.id)).toEqual([4, 6])
  expect([...page.root.querySelectorAll('.offer button')].map(button => button.textContent)).toEqual([
    '去学习',
    '立即领取',
    '去购买',
  ])
})

test('tasks earn as many points as the server says, and users see their own exchanges in a tab', async () => {
  // Counts the questions whether the user follows the account. The first gets the answer 0, the
  // next one 1, as if the user had followed it in between.
  let visits = 0
  const page = await openPage('/pages/activity/fall/index', {
    edition: 'web',
    answers: {
      'act/fall/index': {
        info: { persimmon_num: 5, er_code: '/gift', gzh_code: '/account', xhs_url: 'https://xhs.example/' },
        everyday: [
          { name: '周一', num: 2, status: 1 },
          { name: '周二', num: 2, status: 0 },
        ],
        tasks: [
          { name: '分享', num: 10, btn: '去分享' },
          { name: '关注', num: 5, btn: '去关注' },
          { name: '小红书', num: 3, btn: '去看看' },
        ],
        share: { title: '秋日' },
      },
      'act/fall/share_action': { persimmon_num: 15 },
      'act/fall/gzh': () => ({ subscribe: visits++, persimmon_num: 5 }),
      'act/fall/xhs': { persimmon_num: 3 },
      'act/fall/logs': ({ fields }: any) => ({
        lists: fields.type === '1' ? [{ gift_name: '水杯' }] : [{ nickname: '阿美', gift_name: '雨伞' }],
      }),
    },
  })
  // The picture in the QR card that contains the given words. It tells the code for the account
  // from the code for gifts.
  const code = (words: string) =>
    page.find(words)!.closest('.qr-card')!.querySelector('img')!.getAttribute('src')
  expect(page.find('[aria-label=已学习]')!.closest('li')!.textContent).toMatch(/周一.*2/)
  expect(page.text()).toMatch(/分享柿子 \+ 10.*关注柿子 \+ 5/)
  await page.tap('去分享')
  wechat.offered.success()
  await page.settle()
  expect(page.text()).toContain('我的柿子：15个')
  await page.tap('去关注')
  expect(code('关注“云帆学苑”公众号')).toBe('/account')
  await page.tap('去关注')
  // The user had 15 points after the share, and the 5 for following make 20.
  expect(page.text()).toMatch(/关注柿子 \+ 5已完成.*我的柿子：20个/)
  // Replaced so that the link to another site is only recorded and the test's own page stays where
  // it is.
  const left = vi.spyOn(location, 'assign').mockImplementation(() => {})
  await page.tap('去看看')
  expect(left).toHaveBeenCalledWith('https://xhs.example/')
  expect(page.text()).toContain('阿美刚刚兑换了雨伞')
  await page.tap('我的兑换')
  expect(page.text()).toContain('刚兑换了 水杯')
  await page.tap('领取')
  expect(code('水杯')).toBe('/gift')

  const scrollTo = vi.spyOn(page.top().scroller!, 'scrollTo')
  await page.tap('做任务得柿子')
  expect(scrollTo).toHaveBeenCalled()
  push('/pages/goodsmore/goodsmore')
  await page.settle()
  back()
  await page.settle()
  // One request from the first load and one from the return. The tasks in between were counted
  // without loading the page again.
  expect(page.sent('fall/index'), 'what was bought meanwhile may have earned some').toHaveLength(2)
})
