/*
 * Checks the settings page and what it leads to: signing out, deleting the account, the subpages,
 * changing the WeChat account and clearing the cache. Tests change their answers between taps to
 * play a network that fails or a server that changes its mind, then look at the toast, the page
 * stack and the storage. What the phone can do comes from `window.phoneHost`, a global that tests
 * fill with just the functions they need.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { PhoneHost } from '@/platform/host'
import { back } from '@/runtime/stack'
import { openPage, type SentRequest } from '../../../tests/openPage'

// Without this, the phone functions of one test would still be there for the next.
afterEach(() => {
  delete window.phoneHost
})

/**
 * A function, so that each test gets its own object and can overwrite entries freely.
 */
const answers = () =>
  ({ 'home/center': { info: { nickname: '小林同学', mobile: '138****8000' } } }) as Record<string, unknown>

test('logging out works without a network, and deletes all data of the user from the device', async () => {
  vi.useFakeTimers()
  const all = answers()
  const page = await openPage('/pages/me/me', { answers: all, storage: { searched: ['心衰'] } })
  localStorage.setItem('inside:user', '{"token":"sample-user"}')
  await page.tap('功能设置')
  all['home/center'] = 'offline'
  await page.tap('退出登录')
  expect(page.toast()).toBe('退出成功')
  // Signing out clears everything, the search history included. Deleting the account, in the next
  // test, keeps the searches.
  expect(Object.keys(localStorage)).toEqual([])
  // Leaves the page before the delayed jump to the home page is due. The jump must still end with
  // the home page alone on the stack.
  back()
  vi.advanceTimersByTime(1500)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/index/index'])
  expect(page.root.textContent).not.toContain('小林同学')
})

test('an account is deleted once, after two warnings and only with its own phone number', async () => {
  vi.useFakeTimers()
  const all = answers()
  const page = await openPage('/pages/me/me', { answers: all, storage: { searched: ['心衰'] } })
  await page.tap('功能设置')
  await page.tap('账号注销')
  await page.tap('.warning button')
  // Picks the confirm button that follows the phone field. The cancel button is the `:last-child`
  // used further down.
  const confirm = () => page.tap('.warning .phone ~ button')
  // The page knows only the masked number 138****8000. This one ends in 8000 but starts with 128,
  // so it is turned down without a request.
  await page.type('.warning input', '12800138000')
  await confirm()
  expect(page.toast()).toBe('请输入正确的手机号')
  expect(page.sent('mine/logout')).toHaveLength(0)

  await page.type('.warning input', '13800138000')
  await page.tap('.warning .phone ~ button:last-child')
  expect([page.sent('mine/logout').length, page.top().presses], '“取消”').toEqual([0, 0])
  // Cancelling closed the warnings, so both have to be passed again.
  for (const target of ['账号注销', '.warning button']) await page.tap(target)
  all['mine/logout'] = 'offline'
  await confirm()
  all['mine/logout'] = { code: 2, msg: '号码不符' }
  await confirm()
  expect(page.toast()).toBe('号码不符')
  // Neither a lost answer nor a refusal may sign the user out.
  expect(page.storage.get('user')).toBeDefined()

  all['mine/logout'] = { code: 1, msg: '账号已注销' }
  localStorage.setItem('inside:user', '{"token":"sample-user"}')
  await confirm()
  await confirm()
  // Four confirmations follow the cancelled one, but only three requests: offline, refused and
  // accepted. The tap after the success sends nothing.
  expect(page.sent('mine/logout').map(({ fields }) => fields)).toEqual(
    Array(3).fill({ mobile: '13800138000' }),
  )
  expect(page.storage.get('user')).toBeUndefined()
  expect(page.storage.get('searched')).toEqual(['心衰'])
  expect(localStorage.getItem('inside:user'), 'in web pages of the app').toBeNull()
  vi.advanceTimersByTime(2000)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/index/index'])
  expect(page.root.textContent).not.toContain('小林同学')
})

test('if the answer is lost but the account was deleted, the sign-in page opens without a network error', async () => {
  const all = answers()
  const page = await openPage('/pages/setting/setting', { answers: all })
  for (const target of ['账号注销', '.warning button']) await page.tap(target)
  await page.type('.warning input', '13800138000')
  const confirm = () => page.tap('.warning .phone ~ button')
  // After a lost answer the page needs `home/center` to find out whether the account still exists.
  // Here that still answers normally, so the network error is shown.
  all['mine/logout'] = 'offline'
  await confirm()
  expect([page.dialog()?.title, page.stack()]).toEqual(['出错啦！', ['/pages/setting/setting']])
  page.dialog()!.answer('ok')
  // The deletion is lost again, but now the server no longer knows the user. That counts as
  // success, so there is no dialog.
  all['home/center'] = { code: 401 }
  await confirm()
  expect([page.dialog(), page.top().route]).toEqual([undefined, 'pages/login/login'])
})

test('each setting opens its page, and each agreement its own text', async () => {
  const page = await openPage('/pages/setting/setting', {
    answers: { 'base/about': ({ fields }: SentRequest) => ({ value: `<p>条款${fields.type}</p>` }) },
  })
  expect(page.text()).toMatch(/检查更新\s*1\.0\.0/)
  await page.tap('检查更新')
  expect(page.toast()).toBe('当前已是最新版本')
  for (const [row, url] of [
    ['更换微信', 'replaceWx'],
    ['收货地址', 'address'],
    ['消息管理', 'awake'],
    ['隐私设置', 'privacy'],
    ['意见反馈', 'opinion'],
  ] as const) {
    await page.tap(row)
    expect(page.stack().at(-1)).toBe(`/pages/setting/${url}`)
    back()
    await page.settle()
  }
  await page.tap('关于我们')
  // The index gives the type to expect: 0 becomes type 1 for the first row, 1 becomes type 2 for
  // the second. The scripted text repeats the type, which shows that each row asks for its own
  // agreement.
  for (const [type, row] of ['用户协议', '隐私政策'].entries()) {
    await page.tap(row)
    expect(page.text()).toContain(`${row}条款${type + 1}`)
    back()
    await page.settle()
  }
})

test('the user can switch to another WeChat account, or sees why the server refuses it', async () => {
  vi.useFakeTimers()
  const info = { id: 10001, token: 'changed', nickname: '小林', avatar: '/new.png' }
  const all: Record<string, unknown> = { 'mine/change_wx': { code: 2, msg: '该微信已绑定其他账号' } }
  const page = await openPage('/pages/setting/replaceWx', { answers: all })
  window.phoneHost = { wechatSignIn: async () => ({ code: 'c1' }) }
  await page.tap('更换微信')
  // A refusal leaves the stored user as it was.
  expect([page.toast(), page.storage.get('user')]).toMatchObject([
    '该微信已绑定其他账号',
    { token: 'sample-user' },
  ])
  all['mine/change_wx'] = { code: 1, msg: '更换成功', data: { info } }
  await page.tap('更换微信')
  expect(page.find('img[src$="/new.png"]')).toBeDefined()
  expect(page.sent('change_wx').map(({ fields }) => fields)).toEqual(Array(2).fill({ code: 'c1' }))
  vi.advanceTimersByTime(2000)
  // The stored user is replaced as a whole by the `info` from the answer.
  expect([page.stack(), page.storage.get('user')]).toEqual([['/pages/index/index'], info])

  // In a browser the sign-in code arrives in the page's address instead of from the phone. The
  // `state` there equals the stored `wechat_state`, and the code is sent without a tap.
  history.replaceState(null, '', '/?code=c2&state=1')
  const web = await openPage('/pages/setting/replaceWx', {
    edition: 'web',
    answers: all,
    storage: { wechat_state: '1' },
  })
  expect(web.sent('change_wx')[0]?.fields, 'a browser comes back with the code').toEqual({ code: 'c2' })
})

// Bytes are cut to a whole number, so 1023.9 stays below a KB. GB is the largest unit: 3 × 1024⁴
// bytes are 3072 GB. An empty cache shows no size.
test.each([
  [0, ''],
  [1023.9, '1023B'],
  [1024, '1.00KB'],
  [1536, '1.50KB'],
  [1_048_576, '1.00MB'],
  [3 * 1024 ** 4, '3072.00GB'],
])('a cache of %d bytes is shown as "%s"', async (bytes, text) => {
  window.phoneHost = { cacheSize: async () => bytes, cacheEntries: async () => [] }
  const page = await openPage('/pages/setting/setting')
  // Including the label of the next row proves that nothing else follows the size, which matters
  // when it is empty.
  expect(page.text()).toContain(`清除缓存${text}退出登录`)
})

test.each(['Android', 'iPhone'])('a browser (%s) has no cache to clear', async phone => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(phone)
  window.phoneHost = {}
  const page = await openPage('/pages/setting/setting', { edition: 'web' })
  // The two labels touch, so the cache row between them is gone.
  expect(page.text()).toContain('账号注销退出登录')
})

test('after the cache is cleared, the size that is left is shown', async () => {
  // Together 1636 bytes, or 1.60KB. `locked` can't be removed, so 100 bytes are left after
  // clearing.
  const sizes: Record<string, number> = { a: 1024, log: 512, locked: 100 }
  const phone: PhoneHost = {
    system: 'android',
    cacheSize: async () => Object.values(sizes).reduce((sum, size) => sum + size, 0),
    cacheEntries: async () => Object.keys(sizes).map(name => ({ name, isFolder: name !== 'log' })),
    // `delete` yields true, so the result tells whether the entry was removed.
    removeCacheEntry: async ({ name }) => name !== 'locked' && delete sizes[name],
  }
  window.phoneHost = phone
  vi.spyOn(console, 'warn').mockReturnValue()
  const page = await openPage('/pages/setting/setting')
  // The second round finds 1.60KB again, which proves that cancelling removed nothing.
  for (const answer of ['cancel', 'ok'] as const) {
    expect(page.text()).toContain('1.60KB')
    await page.tap('清除缓存')
    page.dialog()!.answer(answer)
    await page.settle()
  }
  expect(page.toast()).toBe('缓存清理完成')
  expect(page.text()).toContain('清除缓存100B')
  expect(page.storage.get('user')).toBeDefined()
})

test.each([
  [true, '缓存清理完成'],
  [false, '缓存清理失败'],
])('an iPhone says whether it has cleared its cache: %s', async (isCleared, toast) => {
  // This host clears the cache in one call and reports a single result, in contrast to the
  // entry-by-entry removal above.
  window.phoneHost = { system: 'ios', clearCache: async () => isCleared }
  const page = await openPage('/pages/setting/setting')
  await page.tap('清除缓存')
  page.dialog()!.answer('ok')
  await page.settle()
  expect(page.toast()).toBe(toast)
})
