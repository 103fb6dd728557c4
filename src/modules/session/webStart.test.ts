/*
 * Checks who is signed in once the web edition has started, in a browser and in the app's frame.
 * The cases combine a stored user, a session in the link and, in the frame, the user the app
 * reports. They then look at the stored record and at the `authorization` header of the page's
 * `base/problem` request. The last two tests go on after the start, with a late answer of the app
 * and a change of user in another window. Where a reload is expected, `location.reload` is mocked,
 * so the page keeps running afterwards.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { signedOut } from '@/request/blocked'
import { storage } from '@/runtime/storage'
import { openPage, type PageOptions } from '../../../tests/openPage'

const main = { id: 7, nickname: '小林', avatar: '/a.png' }
const other = { token: 'other', id: 8, nickname: '阿美' }
const page = '/pages/me/help_center'

const open = (query: string, { answers, ...options }: PageOptions = {}) =>
  openPage(page + query, {
    edition: 'web',
    answers: { 'center/main': { info: main }, 'base/problem': { tops: [], lists: [] }, ...answers },
    ...options,
  })

// `code` carries a session if a token follows `qadu`: `qadunew` gives the token `new`, while
// `qadu` alone and `071new` give none. In the third case, the link's token is the stored one, so
// the new name is merged into the record, the empty `avatar` is left out and `level` stays.
test.each<[string, { user: Record<string, unknown> | null; carried: string; expected: object | undefined }]>([
  [
    'a guest opens a link with a session',
    { user: null, carried: '&code=qadunew', expected: { token: 'new', ...main } },
  ],
  [
    'a signed-in user opens another user’s link',
    { user: other, carried: '&code=qadunew&id=9', expected: other },
  ],
  [
    'the user’s own link has a new name',
    {
      user: { ...other, token: 'new', level: 2 },
      carried: '&code=qadunew&nickname=阿丽&avatar=',
      expected: { ...other, token: 'new', level: 2, nickname: '阿丽' },
    },
  ],
  ['a signed-in user opens a guest’s link', { user: other, carried: '&code=qadu', expected: other }],
  ['a guest opens a guest’s link', { user: null, carried: '?&code=qadu', expected: undefined }],
  ['the link has a code from WeChat', { user: other, carried: '&code=071new', expected: other }],
])('the right user is signed in after a link was opened: %s', async (_, { user, carried, expected }) => {
  const { storage } = await open(`?id=5${carried}`, { user })
  expect(storage.get('user')).toEqual(expected)
})

test('the session in a link replaces the stored session only if the stored one has already expired', async () => {
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  // Here `center/main` answers normally, so the user's own session is valid and the linked one is
  // forgotten. When the own session ends later, the user is just signed out.
  const later = await open('?id=5&code=qadunew', { user: other })
  signedOut(other.token)
  expect(later.storage.get('user')).toBeUndefined()
  expect(reload).not.toHaveBeenCalled()

  const { storage, stack } = await open('?id=5&code=qadunew&nickname=小林', {
    user: other,
    answers: { 'center/main': { code: 401 }, 'base/problem': { code: 401 } },
  })
  // The old record must be gone before `enter` merges the linked fields into what is stored.
  // Otherwise the `id` 8 of the previous user would end up beside the new token.
  expect(storage.get('user')).toEqual({ token: 'new', nickname: '小林' })
  expect(reload).toHaveBeenCalledOnce()
  expect(stack()).toEqual([`${page}?id=5`])
})

test('a session is removed from the address at once, and from the query of the page', async () => {
  // The session stands both before and after the `#`, and both places must be cleaned. Other
  // parameters, such as `from`, `id` and `mock`, have to survive.
  history.replaceState(null, '', '/?from=timeline&code=qadunew')
  const { sent, stack, top } = await open('?id=5&code=qadunew&avatar=/b.png&mock=x', { user: null })
  expect(sent('base/problem')[0]!.headers.authorization).toBe('new')
  expect([location.search, location.hash]).toEqual(['?from=timeline', `#${page}?id=5&mock=x`])
  expect(stack()).toEqual([`${page}?id=5&mock=x`])
  expect(top().query).toEqual({ id: '5', mock: 'x' })
  // The address outlives the test, so it is put back for the next ones.
  history.replaceState(null, '', '/')
})

test('a page opened by a link doesn’t wait for the user’s name, and shows no error if that fails to load', async () => {
  const page = await open('?code=qadunew', {
    user: null,
    answers: { 'center/main': 'offline', 'base/problem': { tops: [{ id: 1, name: '问题1' }], lists: [] } },
  })
  expect(page.text()).toContain('问题1')
  expect(page.dialog()).toBeUndefined()
  expect(page.storage.get('user')).toEqual({ token: 'new' })
})

const ofApp = { ...main, token: 'app', mobile: '13800138000' }

// In the frame, `startSession` returns before it reaches `takeLinked`. So the session in the link
// has no effect, whether it is a stranger's or the app user's own.
test.each<[string, { user: Record<string, unknown> | null; carried?: string; expected?: object }]>([
  ['another user was signed in before', { user: other, carried: '?code=qaduapp', expected: ofApp }],
  ['the link has a stranger’s session', { user: ofApp, carried: '?code=qaduevil&id=9', expected: ofApp }],
  ['the user has a new name', { user: { ...ofApp, nickname: '旧名' }, expected: ofApp }],
  ['nobody was signed in before', { user: null, expected: ofApp }],
])(
  'a web page in the app sends even its first request as the app’s user: %s',
  async (_, { user, carried = '', expected }) => {
    const { storage, sent } = await open(carried, { insideApp: true, user, appUser: { user: ofApp } })
    expect(storage.get('user')).toEqual(expected)
    expect(sent('base/problem')[0]!.headers.authorization).toBe('app')
  },
)

// `last: 8` equals the id that this device keeps for its last user, so the records stay. With `{}`
// the two differ, and `becomeUserOf` clears the device. The link carries the token of `other`,
// which must not sign them in again after the app has said that nobody is signed in.
test.each<[string, PageOptions['appUser'], object | undefined]>([
  ['kept, as only the session has expired', { last: other.id }, [1]],
  ['deleted, as the user has signed out', {}, undefined],
  ['deleted, as another user has signed in', { user: ofApp }, undefined],
  ['kept, as the user is still signed in', { user: other }, [1]],
])('in a web page of the app, the data of its last user is %s', async (_, appUser, kept) => {
  const page = await open('?code=qaduother', {
    insideApp: true,
    user: other,
    appUser,
    storage: { recordList: [1] },
  })
  expect(page.storage.get('recordList')).toEqual(kept)
  expect(page.sent('base/problem')[0]!.headers.authorization).toBe(appUser?.user?.token)
})

test('a web page in the app learns its user only from the app, and reloads if the app answers late', async () => {
  vi.useFakeTimers()
  // The address of the app's own pages on Android. On iOS, they have another one.
  settings.appSites.push('https://localhost')
  onTestFinished(() => void settings.appSites.pop())
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  const tell = (origin: string, source: unknown) =>
    dispatchEvent(
      new MessageEvent('message', {
        data: { signal: 'user', user: ofApp },
        origin,
        source: source as Window,
      }),
    )
  // This isn't awaited yet: the start waits up to 2000 ms of fake time for the app, and that time
  // passes only through the calls below.
  const opening = open('?code=qaduother', { insideApp: true, user: other, appUser: null })
  await vi.advanceTimersByTimeAsync(1000)
  // None of these three messages may count as the app's answer: the first has a foreign origin,
  // the second the origin `null`, and the third comes from the page's own window instead of its
  // parent.
  tell('https://evil.example', window.parent)
  tell('null', window.parent)
  tell(location.origin, window)
  await vi.advanceTimersByTimeAsync(1000)
  const page = await opening
  // The page sees no user, yet the entry in `localStorage` is still there. Standing alone must not
  // delete what the browser has stored, as the reload may need it.
  expect([page.storage.get('user'), localStorage.length]).toEqual([undefined, 1])
  expect(page.sent('base/problem')[0]!.headers.authorization).toBeUndefined()
  expect(reload).not.toHaveBeenCalled()
  tell('https://localhost', window.parent)
  await page.settle()
  expect(reload).toHaveBeenCalledOnce()
})

test('a window reloads when the user has signed out in another window', async () => {
  vi.useFakeTimers()
  const reload = vi.spyOn(location, 'reload').mockImplementation(() => {})
  await open('', { user: other })
  // Browsers send `storage` events to the other windows, not to the one that wrote. So the test
  // changes `localStorage` directly and fires the event itself. The 100 ms are the delay after
  // which `followOtherWindows` compares the tokens.
  const changeElsewhere = async (record?: object) => {
    if (record) localStorage.setItem('web:user', JSON.stringify(record))
    else localStorage.removeItem('web:user')
    dispatchEvent(new StorageEvent('storage', { key: 'web:user', storageArea: localStorage }))
    await vi.advanceTimersByTimeAsync(100)
  }
  await changeElsewhere({ ...other, nickname: '阿丽' })
  // This window's own change updates the token it remembers. When the same user then arrives from
  // elsewhere, the tokens are equal and no reload follows.
  storage.set('user', ofApp)
  await changeElsewhere(ofApp)
  expect(reload).not.toHaveBeenCalled()
  await changeElsewhere()
  expect(reload).toHaveBeenCalledOnce()
  // While the browser keeps a page in memory for the back key, the page isn't told of changes. So it checks the user
  // when it is shown again.
  storage.set('user', ofApp)
  // No `storage` event is fired this time, so the check on `pageshow` is the one that must notice
  // the missing user.
  localStorage.removeItem('web:user')
  dispatchEvent(new Event('pageshow'))
  expect(reload).toHaveBeenCalledTimes(2)
})
