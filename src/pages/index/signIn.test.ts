/*
 * Tests the page for the daily sign-in and for the tasks that earn points. `openSignIn` serves six
 * tasks, and the tests find a task's button by its place in the list. Where the server must answer
 * differently from one request to the next, the answers are taken from an array with `shift`, so
 * the number and the order of the requests matter.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { afterPayment, placeOrder } from '@/modules/checkout/payment'
import { emptyPages, openPage } from '../../../tests/openPage'

afterEach(() => {
  delete window.phoneHost
})

/**
 * Keys that are whole numbers are listed in ascending order, so task 5 comes first, and task `id`
 * is list item `id - 4`.
 */
const names = { 5: '关注', 6: '练习', 7: '搜索', 8: '小组', 9: '邀请', 10: '错题' }

const openSignIn = (answers = {}) =>
  openPage('/pages/index/signIn', {
    pages: { ...emptyPages, './pages/index/signIn.vue': () => import('./signIn.vue') },
    answers: {
      'sign/index': {
        info: { num: 1, score: 100, day_num: 1, sign_status: 0 },
        box: [{ score: 10 }, { score: 20 }],
        lists: Object.entries(names).map(([id, name]) => ({
          ...{ id: Number(id), name, score: 15, status: 0 },
          gzh_icon: `/account${id}.png`,
        })),
      },
      ...answers,
    },
  })

test('several quick taps count as one daily sign-in, and after a refusal the user can try again', async () => {
  const answers: unknown[] = [{ code: 0, msg: '稍后再试' }, { score: 25 }]
  const { find, settle, sent, text, toast } = await openSignIn({ 'sign/sign_action': () => answers.shift() })
  const hammer = async () => {
    for (let taps = 0; taps < 3; taps++) find('.van-button')!.click()
    await settle()
  }
  await hammer()
  expect([sent('sign/sign_action').length, toast()]).toEqual([1, '稍后再试'])
  expect(text()).toContain('立即签到')
  for (const score of [10, 20]) expect(find(`.week img[src$="integral-${score}.png"]`)).toBeDefined()
  expect(text()).toContain('关注关注 + 15积分')

  // The first of these two rounds takes the second answer and signs the user in. The other round
  // must send nothing, which keeps the count at 2.
  await hammer()
  await hammer()
  expect([sent('sign/sign_action').length, toast()]).toEqual([2, '签到成功,获得25积分'])
  // The total of 120 equals the 100 points from 'sign/index' plus the 20 of the second box, and
  // the days in a row go from 1 to 2.
  for (const shown of ['今日签到可得20积分', '已连续签到 2 天', '总积分：120', '今日已签到 明天继续加油噢!'])
    expect(text()).toContain(shown)
})

test('the points are loaded again after an order in the points mall', async () => {
  let score = 860
  const { text, tap, find, stack } = await openSignIn({
    'sign/index': () => ({ info: { score, sign_status: 1, sign_rule: '<p>每天一次</p>' } }),
  })
  expect(text()).toContain('总积分：860')
  // The score changes only while the order is being placed, so 总积分：560 can appear only if the page
  // asks 'sign/index' again.
  await placeOrder(async () => {
    score = 560
    return { code: 1, msg: '', data: { order_id: 1, type: 2 } }
  })
  afterPayment(0, () => {})
  await vi.waitFor(() => expect(text()).toContain('总积分：560'))
  await tap('签到规则')
  expect(find('.rules')!.textContent).toContain('每天一次')
  await tap('积分商城')
  expect(stack().at(-1)).toBe('/pages/integral/index')
})

test.each([
  [6, '/#/pages/practice/practice?code=qadusample-user&avatar=/a.png'],
  [7, '/pages/serch/serch'],
  [8, '/#/pages/group/group?sid=10001'],
  [9, '/#/?pid=10001'],
  [10, '/pages/record/record'],
])('task %i leads to %s', async (id, address) => {
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  // Even with this request failing, sharing must still work, and no error dialog may appear.
  const { tap, opened, sent, dialog } = await openSignIn({ 'base/share_action': 'offline' })
  await tap(`.card li:nth-child(${id - 4}) button`)
  if (id !== 8 && id !== 9) return expect(opened()).toBe(address)
  await vi.waitFor(() => tap('微信好友'))
  await vi.waitFor(() =>
    expect(share).toHaveBeenCalledWith(
      'friend',
      expect.objectContaining({ href: location.origin + address }),
    ),
  )
  await vi.waitFor(() => expect(sent('base/share_action')).toHaveLength(id === 9 ? 1 : 0))
  expect(dialog()).toBeUndefined()
})

test('a double tap opens only one share menu', async () => {
  const { find, text } = await openSignIn()
  for (let taps = 0; taps < 2; taps++) find('.card li:nth-child(4) button')!.click()
  await vi.waitFor(() => expect(text()).toContain('取消分享'))
  // Splitting at a text that occurs once gives two parts; a second menu would give three.
  expect(text().split('取消分享')).toHaveLength(2)
})

test('the advice on how to earn more points leads to the share menu', async () => {
  const { tap, text, find } = await openSignIn()
  await tap('怎样一天赚1000积分?')
  await tap('去分享')
  await vi.waitFor(() => expect(text()).toContain('取消分享'))
  await vi.waitFor(() => expect(find('去分享')).toBeUndefined())
})

test.each(['.card li button', '已扫描关注'])(
  'the task to follow the official account is done only once the server confirms it, after a tap on "%s"',
  async way => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
    // In order: a failed request and an answer without `subscribe` open no prompt, the first 0
    // opens it, the second 0 leaves the task undone, and the 1 completes it.
    const answers: unknown[] = ['offline', {}, { subscribe: 0 }, { subscribe: 0 }, { subscribe: 1 }]
    const { tap, find, text, sent } = await openSignIn({ 'base/subscribe': () => answers.shift() })
    for (const asks of [false, false, true]) {
      await tap('.card li button')
      expect(text()).not.toContain('已完成')
      expect(!!find('.follow')).toBe(asks)
    }
    expect(find('.follow img[src="/account5.png"]')).toBeDefined()
    await vi.advanceTimersByTimeAsync(5000)
    await tap('已扫描关注')
    expect(text()).not.toContain('已完成')
    await tap(way)
    expect(find('.card li button')!.textContent).toBe('已完成')
    await tap('.card li button')
    // Three taps in the loop, one on 已扫描关注 and one on `way` make five requests. The five seconds
    // of waiting and the tap on the finished task have sent none.
    expect(sent('base/subscribe').map(({ method }) => method)).toEqual(Array(5).fill('POST'))
  },
)
