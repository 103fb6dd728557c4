/*
 * These tests open the pages that hand out courses against canned server answers, then check the
 * text shown, the requests sent and the pages on the stack. An answer given as a function is read
 * anew for each request, so a test changes what the server says by assigning to a variable or a
 * field between two steps. Tests that wait for a delay install fake timers before the page opens,
 * move them on by hand and then let the page settle.
 */
import { expect, test, vi } from 'vitest'
import { back, switchTab } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const claimPage = '/pages/lesson_get_2/lesson_get_2'
const fanPage = '/pages/lesson_get_3/lesson_get_3'

const confirm = 'button[type=submit]'

/**
 * Ids and titles count from 1, so `courses(4)` ends with 课程4. With `status: 1`, each course counts
 * as opened.
 */
const courses = (count: number) =>
  Array.from({ length: count }, (_, i) => ({ id: i + 1, title: `课程${i + 1}`, cover_img: '', status: 1 }))

/**
 * Only these two functions are faked. Promises and the clock still run by themselves, so awaiting
 * a page works as usual.
 */
const fakeTimers = () => vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })

// Three courses fit on the page, while a fourth is held back behind 查看更多. The last two cases have
// no courses to list, and `mcm_num` decides between them: '0' reads as nothing to claim, '2' as
// already claimed.
test.each([
  [{ lists: courses(3), mcm_num: 3 }, ['课程3', '去学习'], ['查看更多', '暂无课程领取']],
  [{ lists: courses(4), mcm_num: 4 }, ['课程3', '查看更多'], ['课程4']],
  [
    { lists: [], mcm_num: '0' },
    ['暂无课程领取', '13800138000', '如购买课程后未开通，请联系客服老师'],
    ['课程已领取'],
  ],
  [{ lists: null, mcm_num: '2' }, ['课程已领取', '点击按钮去学习'], ['暂无课程领取']],
])('for a known phone number, the page shows its courses: %j', async (answer, shown, hidden) => {
  const { text, sent, tap, stack } = await openPage(claimPage, {
    answers: { 'scene/tiktok': { mobile: '13800138000', ...answer } },
  })
  for (const part of shown) expect(text()).toContain(part)
  for (const part of hidden) expect(text()).not.toContain(part)
  expect(text()).not.toContain('下单电话')
  expect(sent('base/advert').map(({ fields }) => fields)).toEqual([{ type: '11' }])
  await tap('立即学习')
  // The stack holds the study page alone, so the user can't go back to the claim page from there.
  expect(stack()).toEqual(['/pages/study/study'])
})

test('a phone number is sent only once, then its courses appear, and the study tab is renewed', async () => {
  fakeTimers()
  let claimed: unknown = { mobile: '', lists: [], mcm_num: 0 }
  const accept = vi.fn<() => unknown>(() => ({ code: 0, msg: '该手机号已绑定其他账号' }))
  const { root, tap, type, sent, text, toast, settle, find } = await openPage('/pages/study/study', {
    answers: {
      'study/index': { info: {} },
      'scene/tiktok': () => claimed,
      'scene/mobile': accept,
    },
  })
  await tap('课程领取')
  // The first number has only ten digits. The second has eleven, but starts with 12. Both must be
  // caught in the app, before a request is sent.
  for (const wrong of ['1380013800', '12800138000']) {
    await type('input', wrong)
    await tap(confirm)
    expect(toast()).toBe('请填写正确的手机号码！')
  }
  expect(sent('scene/mobile')).toHaveLength(0)

  // The spaces are dropped: the field and the request both contain 13800138000.
  await type('input', '138 0013 8000')
  await tap(confirm)
  expect(toast()).toBe('该手机号已绑定其他账号')
  expect(find('input')).toHaveProperty('value', '13800138000')

  accept.mockReturnValue(null)
  await tap(confirm)
  // This submits the form directly, without its button, right after the accepted request. The
  // total must stay at two: the refused request and the accepted one.
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  expect(sent('scene/mobile').map(({ fields }) => fields)).toEqual(Array(2).fill({ mobile: '13800138000' }))

  // Set before the timers move on, so that the load which follows the accepted number fails. A
  // failed load must offer a retry and not claim that there are no courses.
  claimed = 'offline'
  vi.advanceTimersByTime(1000)
  await settle()
  expect(text()).toContain('可领取课程')
  expect(text()).not.toContain('暂无课程领取')
  claimed = { mobile: '13800138000', lists: courses(1) }
  await tap('加载失败，点击重试')
  expect(text()).toContain('课程1')

  // Going back to the study tab loads its courses exactly once more. Leaving the tab and returning
  // later must not load them again.
  const before = sent('study/studies').length
  back()
  await settle()
  expect(sent('study/studies')).toHaveLength(before + 1)
  switchTab('/pages/index/index')
  switchTab('/pages/study/study')
  await settle()
  expect(sent('study/studies')).toHaveLength(before + 1)
})

test('the platform’s fans enter their phone number once, and can open only unlocked courses', async () => {
  fakeTimers()
  // The first course has its `type` and `status` as strings, the second as numbers. Both forms
  // must work: '1' opens the course, 0 keeps it locked.
  const lists = [
    { id: 7, title: '电子书', cover_img: '', type: '7', status: '1' },
    { id: 8, title: '题库', cover_img: '', type: 1, temp_type: 2, status: 0 },
  ]
  const welfare = { lists, mobile: '', count: '2' }
  const { tap, type, text, stack, settle } = await openPage(fanPage, {
    answers: { 'scene/exclusive': () => welfare },
  })
  expect(text()).toContain('领取电话')
  await type('input', '13800138000')
  await tap(confirm)
  vi.advanceTimersByTime(1500)
  await settle()
  await tap('题库')
  expect(stack()).toEqual([fanPage])
  await tap('电子书')
  expect(stack().at(-1)).toBe('/pages/video_class/video_class?id=7')

  // The page's answer is this same object, so the page finds the new count when it loads again on
  // return.
  welfare.count = '0'
  back()
  await settle()
  expect(text()).toContain('你还未成为平台粉丝')
})

test('only fans of the platform are asked for a phone number, and only once the page is loaded', async () => {
  // While the load has failed, nobody knows whether the user is a fan, so the phone field must
  // stay away.
  const lost = await openPage(fanPage, { answers: { 'scene/exclusive': { code: 0, msg: '系统繁忙' } } })
  expect(lost.text()).toContain('加载失败，点击重试')
  expect(lost.text()).not.toContain('领取电话')

  const stranger = await openPage(fanPage, { answers: { 'scene/exclusive': { lists: [], count: '0' } } })
  expect(stranger.text()).not.toContain('领取电话')
  await stranger.tap('[aria-label=联系客服]')
  expect(stranger.text()).toContain('有疑问请联系客服老师')
  await stranger.tap('去购买')
  expect(stranger.stack()).toEqual(['/pages/index/index'])
})

test('a user without access is told so when the page first opens, and after a tap on a locked course', async () => {
  // The index becomes the status: 课程1 gets '0' and is locked, 课程2 gets '1' and is open.
  const lists = courses(2).map((course, i) => ({ ...course, status: String(i) }))
  const note = '免费领取权限'
  const { tap, find, text, stack, settle } = await openPage('/pages/lesson_get/lesson_get', {
    edition: 'web',
    answers: {
      'activity/code_index': { lists, status: '0' },
      'base/customer': { info: { customer_wx: '/teacher.png' } },
    },
  })
  const isShown = () => !!find(note)
  expect(isShown()).toBe(true)
  expect(find('img[src="/teacher.png"]')).toBeDefined()
  expect(text()).toMatch(/课程1\s*未开通课程2\s*已开通/)
  expect(text()).not.toContain('暂无领取课程')
  await tap('确定')
  await vi.waitFor(() => expect(isShown()).toBe(false))
  await tap('课程2')
  expect(stack().at(-1)).toBe('/pages/video_class/video_class?id=2')
  back()
  await settle()
  // The server's answer still has `status: '0'`, but the note belongs to the first opening and
  // must not come back on return.
  expect(isShown()).toBe(false)
  await tap('课程1')
  expect(isShown()).toBe(true)
  await tap('返回首页')
  expect(stack()).toEqual(['/pages/index/index'])
})
