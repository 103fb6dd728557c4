/*
 * Follows free gifts on the group page: opening a group, joining a friend's, and the gifts that
 * need only a tap or a share. The answers to `free/info` decide what the page shows, above all the
 * `status` of `dough`, and the simulated WeChat in `wechat` records the link offered for sharing
 * and lets a test cancel the share. The QR code that activates the gift serves as the sign that
 * the user has earned it.
 */
import { expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

/**
 * Type 3 is the gift for groups. The table further down replaces it with 1 (a tap is enough) and 2
 * (a share is needed).
 */
const product = {
  id: 5,
  type: 3,
  object_title: '周卡',
  er_code: '/activate.png',
  less_num: 8,
  receive_num: 30,
  image: '/gift.png',
  content: '<p>七天会员</p>',
}
const share = { title: '一起领', subtitle: '', share_img: '', mid: 7 }
const code = 'img[src="/activate.png"]'

test('if the user opens a new group instead of joining a friend’s group, their invitations lead to the new group', async () => {
  // With `Date` faked too, the clock moves only when the test advances it, so the countdown can be
  // compared to the second.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  // Spread last into each `free/info` answer: empty until the user opens a group, so the first
  // answer knows of none.
  let own: object = {}
  const page = await openPage('/pages/free/group?id=5&type=3&dough_id=31', {
    edition: 'web',
    answers: {
      'free/info': () => ({ info: product, share, logs: ['小王'], ...own }),
      'free/group_action': () => {
        // 3,723,000 ms are 3,600 + 120 + 3 seconds, shown as 01:02:03 below.
        const dough = { id: 32, status: 0, people_num: 2, expire_milliseconds: 3_723_000 }
        own = { dough, members: [{ avatar: '' }] }
      },
    },
  })
  expect(page.sent('free/info')[0]!.fields).toEqual({ id: '5', type: '3', dough_id: '31' })
  expect(page.text()).toMatch(/小王领取了【周卡】.*周卡30人已成功领取.*2人成团.*剩余名额8人.*七天会员/)
  expect(page.find('img[src="/gift.png"]')).toBeDefined()
  await page.tap('一键开团')
  // Only the product is named. Sending `dough_id` 31 as well would mean the friend's group.
  expect(page.sent('free/group_action')[0]!.fields).toEqual({ id: 5 })
  await vi.advanceTimersByTimeAsync(0)
  await page.settle()
  await page.tap('确定')
  expect(page.text()).toMatch(/倒计时\s*01:02:03.*更容易拼团成功/)
  for (const invitation of ['邀请好友', '邀请好友参团']) {
    await page.tap(invitation)
    expect(page.find('点击右上角分享到朋友圈'), invitation).toBeDefined()
    wechat.offered.cancel()
    await page.settle()
  }
  // The page was opened with group 31, but the link must carry 32, the user's own group.
  expect(wechat.offered.link.split('#')[1]).toBe('/pages/free/group?id=5&dough_id=32')
  expect(page.find(code)).toBeUndefined()

  // Status 1 means complete. The page learns of it by loading again when it becomes visible.
  own = { dough: { id: 32, status: 1, people_num: 2 } }
  document.dispatchEvent(new Event('visibilitychange'))
  await page.settle()
  expect(page.text(), 'a friend has joined').toContain('恭喜你已拼团成功')
})

test('a user who has joined a friend’s group is led to the members’ tab', async () => {
  const dough = { id: 32, status: 0, people_num: 2, dough_nickname: '小林' }
  const page = await openPage('/pages/free/group?id=5&dough_id=32', {
    edition: 'web',
    pages: { ...emptyPages, './pages/free/group.vue': () => import('./group.vue') },
    answers: { 'free/info': { info: product, share, dough, members: [{ avatar: '' }] } },
  })
  await page.tap('前往会员中心学习')
  // The tab is the only entry left, so the user can't go back from it to the group page.
  expect(page.stack()).toEqual(['/pages/members/members'])
})

test.each([
  ['after a tap on the button', 1, '一键免费领', true],
  ['only after a share, not after the tap before it', 2, '分享免费领', false],
])('the QR code that activates a free gift appears %s', async (_, type, button, isThere) => {
  const page = await openPage('/pages/free/group?id=5', {
    edition: 'web',
    answers: { 'free/info': { info: { ...product, type }, share } },
  })
  expect(page.find(code)).toBeUndefined()
  await page.tap(button)
  expect(!!page.find(code)).toBe(isThere)
  // Either the code or the hint to share is there, never both.
  expect(!!page.find('点击右上角分享到朋友圈')).toBe(!isThere)
})

test('when the group is complete, the page shows the code that activates the gift', async () => {
  const dough = { id: 32, status: 1, people_num: 2 }
  const page = await openPage('/pages/free/group?id=5&dough_id=32', {
    edition: 'web',
    answers: { 'free/info': { info: product, share, dough, members: [{ avatar: '/friend.png' }] } },
  })
  expect(page.find(code)).toBeDefined()
  expect(page.find('img[src="/friend.png"]')).toBeDefined()
})
