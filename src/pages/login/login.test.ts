/*
 * Drives the sign-in page through its outcomes: which page opens, what is stored about the user
 * and which requests are sent. Most paths tick the agreement, tap the WeChat button and allow the
 * request in the dialog; the server's answer to `authorize/wechat` then decides what follows.
 * Several tests get here through a 401 on another page, which also covers the way back to it. The
 * web tests at the end cover the codes that WeChat returns in the address.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { setEdition } from '@/config/edition'
import { settings } from '@/config/settings'
import { anyReturnedCode, leaveForWechat } from '@/platform/signIn'
import { wayBack } from '@/request/session'
import { back, push, switchTab } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

const info = { token: 't', id: 7, nickname: '新同学', avatar: '/new.png', mobile: '' }
/**
 * Has a `lid` but no token or id, so there is no user to store yet; the `lid` goes on to the page
 * that binds a phone number.
 */
const newcomer = { code: 3, data: { info: { lid: 'l1' } } }
const home = '/pages/index/index'
const login = '/pages/login/login'

/** The server sends nothing for the home tab, because these tests don't look at its content. */
const noHome = { 'home/other': { code: 0 }, 'index/index': { code: 0 } }

async function openLogin(answer: unknown) {
  const answers = { ...noHome, 'authorize/wechat': answer }
  const page = await openPage(login, { user: null, answers })
  return { ...page, agree: () => page.tap('.van-checkbox__icon') }
}

// Without a fourth field, `stored` is undefined: no user may be stored. An account without a phone
// number is stored all the same, although its owner is led to the binding page. The fifth row's
// answer is a function that switches to the home tab while the request is running, so the late
// answer must not pull the user away.
test.each([
  ['a complete account', { code: 1, data: { info } }, home, info],
  [
    'an account without a phone number',
    { code: 2, msg: '请绑定', data: { info } },
    '/pages/bindPhone/bindPhone',
    info,
  ],
  ['a new user', newcomer, '/pages/bindPhone/newbindphone?lid=l1'],
  ['a new user, who has left the page meanwhile', () => switchTab(home) && newcomer, home],
  ['the server refuses', { code: 0, msg: '已停用' }, login],
  ['no network', 'offline', login],
])(
  'a sign-in opens the right page and stores the right user: %s',
  async (_, answer, route, stored = undefined) => {
    vi.useFakeTimers()
    const page = await openLogin(answer)
    await page.agree()
    await page.tap('微信登录')
    await page.tap('允许')
    expect(page.storage.get('user')).toEqual(stored)
    expect(page.storage.get('avatar')).toBe(stored?.avatar)
    // The page may change after a short delay, so the clock is moved on before the stack is
    // compared.
    vi.advanceTimersByTime(1000)
    expect(page.stack()).toEqual([route])
  },
)

// `info` has the id 7. When the last user was 7 too, the `mock` entry survives the sign-in; when
// it was 8, it belongs to someone else and must go. `page`, the way back, is kept in both cases.
test.each([
  ['the same user', 7, { id: '1' }],
  ['another user', 8, undefined],
])('if %s signs in (%i), the data stored by the last user’s pages is %j', async (_, id, mock) => {
  const page = await openPage('/pages/me/help_center', {
    user: { ...info, id },
    storage: { mock: { id: '1' }, page: '/pages/me/medal' },
    answers: { ...noHome, 'base/problem': { code: 401 }, 'authorize/wechat': { code: 1, data: { info } } },
  })
  await page.tap('.van-checkbox__icon')
  await page.tap('微信登录')
  await page.tap('允许')
  expect([page.storage.get('user'), page.storage.get('mock')]).toEqual([info, mock])
  expect(page.storage.get('page'), 'the way back').toBe('/pages/me/medal')
})

// User 7 returns to the page where the session ended. When 8 was signed in before, the medal page
// gives way to the home tab, but a help question opens for the new user as well.
test.each([
  ['the same user', 7, '/pages/me/medal', '/pages/me/medal'],
  ['another user', 8, '/pages/me/medal', home],
  ['another user', 8, '/pages/me/help_center?id=5', '/pages/me/help_center?id=5'],
])('if %s (%i) signs in after a session ended on %s, %s opens', async (_, id, url, next) => {
  // Read again at each request to `server`, so the same function first ends the session and later
  // answers normally.
  let isOut = true
  const page = await openPage(url, {
    edition: 'web',
    user: { ...info, id, token: 'old' },
    answers: { 'authorize/wechat': () => ({ code: 1, data: { info } }) },
    server: () => Response.json({ code: isOut ? 401 : 0, msg: '', data: null }),
  })
  expect(page.opened()).toBe(login)
  // Must change before the sign-in, or the page that opens next would get a 401 and lead straight
  // back here.
  isOut = false
  await page.tap('.van-checkbox__icon')
  await page.tap('微信登录')
  await page.tap('允许')
  expect(page.stack()).toEqual([next])
  expect(wayBack.read(), 'taken once').toBeUndefined()
})

test('the sign-in needs consent to the agreements, and two taps start only one sign-in', async () => {
  const page = await openLogin({ code: 0, msg: '已停用' })
  for (const [agreement, type] of [
    ['《隐私政策》', 6],
    ['《用户协议》', 5],
  ] as const) {
    await page.tap(agreement)
    expect(page.opened()).toBe(`/pages/index/agreement?type=${type}`)
    back()
    await page.settle()
  }
  await page.tap('微信登录')
  expect(page.toast()).toBe('请先同意隐私政策和用户协议')
  expect(page.root.textContent).not.toContain('微信授权')
  await page.agree()
  await page.tap('微信登录')
  await page.tap('微信登录')
  // Both taps came before the dialog was answered, and one dialog is open.
  expect(page.root.textContent!.match(/微信授权/g)).toHaveLength(1)
  await page.tap('允许')
  await page.tap('微信登录')
  await page.tap('未安装微信')
  expect(page.toast()).toBe('未安装微信客户端')
  // The count stays at one: the second attempt ended with WeChat not being installed, so there was
  // no code to send.
  expect(page.sent('authorize/wechat')).toHaveLength(1)
})

test('an iPhone without WeChat opens the store, and its user can also sign in with Apple', async () => {
  const openStore = vi.fn()
  // Runs even if an expectation fails, so later tests don't find an iPhone host.
  onTestFinished(() => {
    delete window.phoneHost
  })
  window.phoneHost = {
    system: 'ios',
    systemVersion: '17.0',
    openStore,
    wechatSignIn: async () => ({ error: '未安装微信客户端', number: -1002 }),
    appleSignIn: async () => true,
    appleIdentity: async () => ({ openId: 'a' }),
  }
  const page = await openPage(login, { user: null, answers: { ...noHome, 'authorize/apple': { info } } })
  await page.tap('.van-checkbox__icon')
  await page.tap('微信登录')
  expect(openStore).toHaveBeenCalledWith(settings.wechatStore)
  await page.tap('苹果登录')
  expect(page.sent('authorize/apple').map(({ fields }) => fields)).toEqual([{ appleInfo: { openId: 'a' } }])
  expect([page.storage.get('user'), page.stack()]).toEqual([info, [home]])
})

test('back leads to the home tab, not to the page that asked for a sign-in', async () => {
  const answers = { ...noHome, 'base/problem': { code: 401 } }
  const page = await openPage('/pages/me/help_center', { answers })
  expect(page.stack().at(-1)).toBe(login)
  // Pages below the top one stay in the document, hidden by their style, so a plain `.back` could
  // match the button of a covered page.
  await page.tap('.frame:not([style*="none"]) .back')
  // The help page would answer with 401 again and reopen the sign-in, so going back there would
  // trap the user.
  expect(page.stack()).toEqual([home])
})

test('if a sign-in succeeds only after the user went back to the home tab, that tab loads again', async () => {
  const { answer, waiting } = held()
  const page = await openLogin(answer)
  await page.agree()
  await page.tap('微信登录')
  await page.tap('允许')
  await page.tap('.back')
  // Counts what the home tab loaded for a guest. One more request after the late answer shows that
  // it loaded again for the signed-in user.
  const guests = page.sent('index/index').length
  vi.useFakeTimers()
  waiting[0]!({ info })
  await page.settle()
  vi.advanceTimersByTime(1000)
  await page.settle()
  expect(page.stack()).toEqual([home])
  expect(page.sent('index/index')).toHaveLength(guests + 1)
})

test('after the sign-in, a web visitor returns to the page that asked for it', async () => {
  const asking = '/pages/me/help_center?id=5'
  const answers = { 'base/problem': { code: 401 }, 'authorize/wechat': { code: 1, data: { info } } }
  const page = await openPage(asking, { edition: 'web', user: null, answers })
  await page.tap('.van-checkbox__icon')
  await page.tap('微信登录')
  await page.tap('允许')
  expect(page.stack()[0]).toBe(asking)
})

test('a user who is already signed in doesn’t stay on the sign-in page', async () => {
  const asking = '/pages/me/help_center?id=5'
  const answers = { ...noHome, 'base/problem': { code: 1 } }
  const page = await openPage(asking, { edition: 'web', answers })
  push(login)
  await page.settle()
  expect(page.stack(), 'back from where it led').toEqual([asking])

  // Here nothing lies below the sign-in page, so the way back comes from the stored `page`. In the
  // last case, without one, the home tab opens.
  const opened = await openPage(login, { edition: 'web', answers, storage: { page: asking } })
  expect(opened.stack(), 'signed in by another window').toEqual([asking])
  expect((await openPage(login, { answers })).stack()).toEqual([home])
})

test('a sign-in code in the address works once, and only if this browser had asked WeChat for it', async () => {
  setEdition('web')
  const leave = vi.spyOn(location, 'assign').mockImplementation(() => {})
  // Puts the given query into the address, opens the sign-in page as a guest and returns the codes
  // that reached the server.
  const codesAfter = async (search: string) => {
    history.replaceState(null, '', `/${search}`)
    const answers = { 'authorize/wechat': { code: 0, msg: '已停用' } }
    const page = await openPage(login, { edition: 'web', user: null, answers })
    return page.sent('authorize/wechat').map(({ fields }) => fields.code)
  }
  expect(await codesAfter('?code=forged')).toEqual([])

  leaveForWechat(login, 'snsapi_userinfo')
  const asked = new URL(leave.mock.calls[0]![0] as string).searchParams
  expect(asked.get('redirect_uri')).toBe(`${location.origin}/#${login}`)
  // `leaveForWechat` put a `state` into the address it left for, and only an answer that repeats
  // it is accepted. The same answer sent a second time finds nothing to match.
  const answer = `?code=c1&state=${asked.get('state')}`
  expect(await codesAfter(answer)).toEqual(['c1'])
  expect(location.search).toBe('')
  expect(await codesAfter(answer)).toEqual([])

  // A request is pending again, so it is the wrong `state` that gets this code turned down, not
  // the lack of a request.
  leaveForWechat(login, 'snsapi_userinfo')
  expect(await codesAfter('?code=forged&state=1')).toEqual([])

  // A signed-in user has no use for the code, but the page must still take it out, or a later page
  // would pick it up as its own.
  history.replaceState(null, '', '/?code=c2&state=1')
  await openPage(login, { edition: 'web', answers: noHome })
  expect(anyReturnedCode(), 'left to a later page by who is signed in').toBeUndefined()
})
