/*
 * Checks who may use the pages that bind a phone number to a new identity (`lid`), and where
 * others are sent. Within a test, `openPage` is called several times for the same tab: what one
 * call stores, such as the `lid` of a sign-in, the next one finds. So the order of the calls
 * matters.
 */
import { expect, test, vi } from 'vitest'
import { pages, push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const login = '/pages/login/login'
const info = { token: 't', id: 7, nickname: '新同学', avatar: '', mobile: '13900139000' }
/**
 * Code 3 with a `lid` stands for a WeChat user without an account, whom the app sends on to bind a
 * phone number.
 */
const answers = {
  'index/index': { code: 0 },
  'home/other': { code: 0 },
  'authorize/invite': { basics: [{ id: 11, title: '初级护师' }] },
  'authorize/wechat': { code: 3, data: { info: { lid: 'own' } } },
  'authorize/wechat_mobile': { code: 1, msg: '绑定成功', data: { info } },
}

test.each([
  ['/pages/bindPhone/newbindphone', undefined],
  ['/pages/share/register', 'invite_id'],
  ['/pages/invite/register', 'invite_id_2'],
])('%s is only for guests whose sign-in began in the same tab', async (route, inviterKey) => {
  const query = inviterKey ? '?invite_id=5&' : '?'
  const open = (lid: string) => openPage(`${route}${query}${lid}`, { edition: 'web', user: null, answers })
  expect((await open('')).stack(), 'no identity').toEqual([login])
  // No sign-in has happened in this tab yet, so there is no stored identity that `stranger` could
  // match.
  const page = await open('lid=stranger')
  expect(page.stack(), 'a link with the identity of its sender').toEqual([login])

  // Tries again until the checkbox is there to be tapped.
  await vi.waitFor(() => page.tap('.van-checkbox__icon'))
  await page.tap('微信登录')
  await page.tap('允许')
  // The sign-in brings the guest back to the same page and inviter, but with the guest's own `lid`
  // in place of the stranger's.
  const own = `${route}${query}lid=own`
  expect(page.stack(), 'for the same friend').toEqual([own])
  expect((await open('lid=own')).stack(), 'after a reload').toEqual([own])
  expect((await open('lid=stranger')).stack(), 'in the same tab').toEqual([login])

  const form = await open('lid=own')
  await form.type('input[type=tel]', info.mobile)
  await form.type('input[autocomplete=one-time-code]', '123456')
  // Only the two invite pages ask for a subject. Their SMS button is also tapped during the
  // countdown, which must not send a second code.
  if (inviterKey) {
    await form.tap('获取验证码')
    await form.tap('.waits')
    expect(form.sent('authorize/sms'), 'the next one waits').toHaveLength(1)
    await form.tap('我的学科')
    await form.tap('确认')
  }
  await form.tap('立即绑定')
  expect(form.sent('wechat_mobile').map(({ fields }) => fields.lid)).toEqual(['own'])
  expect(form.storage.get('user')).toEqual(info)
  expect(form.storage.get(inviterKey ?? ''), 'the next one may come by nobody').toBeUndefined()
  // Removes the user who was just stored, so that the page meets a guest again.
  form.storage.clear()
  expect((await open('lid=own')).stack(), 'once it has its account').toEqual([login])
  // Without `user: null`, somebody is signed in. `useNewIdentity` then opens the home tab,
  // although the address has a `lid`.
  const member = await openPage(`${route}${query}lid=own`, { edition: 'web', answers })
  expect(member.stack(), 'who is signed in').toEqual(['/pages/index/index'])
})

// The two invite pages keep their inviters under separate keys. The sign-in has to pick the one
// with the friend's id 5, not the first one visited.
test('a friend’s invitation counts, even if an invite page without an inviter was opened before', async () => {
  const open = (url: string) => openPage(url, { edition: 'web', user: null, answers })
  await open('/pages/share/share2')
  await open('/pages/invite/index?invite_id=5')
  const page = await open(login)
  await vi.waitFor(() => page.tap('.van-checkbox__icon'))
  await page.tap('微信登录')
  await page.tap('允许')
  expect(page.stack()).toEqual(['/pages/invite/register?invite_id=5&lid=own'])
})

test('a web page in the app asks the app to sign a guest in', async () => {
  await openPage('/pages/setting/about_us', { edition: 'web', insideApp: true, user: null, answers })
  // The app is the parent window, so its messages are recorded there.
  const told = vi.spyOn(window.parent, 'postMessage')
  push('/pages/share/register?invite_id=5&lid=stranger')
  await vi.waitFor(() =>
    expect(told.mock.calls.map(([signal]) => signal)).toContainEqual({ signal: 'signIn' }),
  )
  expect(pages()).toHaveLength(2)
})
