/*
 * Sends requests through `$http` and `$second` from open pages, with a fake server behind them,
 * and checks both what leaves the app and what an answer causes. Depending on its code, an answer
 * reaches the caller whole, unwrapped or as `undefined`, and may also show a toast, end the
 * session or open a page for signing in, binding a phone number or choosing a subject. Several
 * tests hold an answer back, change the user or the top page meanwhile and only then let it
 * arrive, because the outcome depends on that order.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../tests/held'
import { openPage } from '../../tests/openPage'
import { $http, apis, refused } from './api'
import { userChanged } from './blocked'
import { $second, secondApis } from './secondApi'

const home = '/pages/index/index'

test('a request goes to the right address, with the user’s session and the page size', async () => {
  const { requests } = await openPage(home)
  // The array is emptied in place, because later requests are added to this same array. Opening
  // the page may have put some there already.
  requests.length = 0
  const fields = { page: 2, level: undefined }
  await $http(apis.every_level, fields)
  await $http(apis.video_definition, { page: 0 }, { type: 'post' })
  await $http('act/x', {}, { showLoading: true })
  await $http(undefined, {}, undefined, '/api/')
  await $second(secondApis.courseBinding, { page: 1, limit: 5 })
  expect(requests.map(({ method, path, fields }) => [method, path, fields])).toEqual([
    ['GET', 'mobile/every/level', { page: '2', limit: '10' }],
    ['POST', 'mobile/video/definition ', { page: 0 }],
    ['GET', 'act/x', {}],
    ['GET', 'api/', {}],
    ['GET', 'second/mobile//course/binding', { page: '1', limit: '5' }],
  ])
  // The page size was added to the caller's own object. `toEqual` ignores keys that are
  // `undefined`, so `level` may still be there.
  expect(fields).toEqual({ page: 2, limit: 10 })
  expect(requests[0]!.headers).toMatchObject({
    authorization: 'sample-user',
    systemType: 'yk',
    phoneType: 'android',
  })
  expect(requests[4]!.headers).toMatchObject({ WxToken: 'sample-user' })
  expect(requests[4]!.headers).not.toHaveProperty('authorization')
})

test('a request may go on after its page has closed; without an answer, it fails after a minute', async () => {
  const { loading, dialog } = await openPage(home)
  vi.useFakeTimers()
  const line = vi.spyOn(globalThis, 'fetch').mockImplementation(
    (_, options) =>
      new Promise((_, fail) => {
        // A real `fetch` rejects when its signal is aborted. The mock must do so too, or `asked`
        // would never settle.
        options!.signal!.addEventListener('abort', () => fail(new TypeError('aborted')))
      }),
  )
  const asked = $http('a/b', {}, { type: 'post', keepalive: true, showLoading: true })
  expect(line.mock.lastCall![1]).toMatchObject({ keepalive: true })
  // 59 s are still within the limit; the next second makes it 60 s, and the request is aborted.
  await vi.advanceTimersByTimeAsync(59_000)
  expect([loading(), dialog()]).toEqual(['提交中...', undefined])
  await vi.advanceTimersByTimeAsync(1000)
  expect([await asked, loading(), dialog()?.title]).toEqual([undefined, undefined, '出错啦！'])
})

test('guests send no token', async () => {
  const { requests } = await openPage(home, { user: null })
  await $http('a/b')
  expect(requests.at(-1)!.headers).not.toHaveProperty('authorization')
})

test('a refusal with code 0 shows its message, one with another code doesn’t; the caller gets both answers', async () => {
  const { toast, loading } = await openPage(home, {
    answers: { 'a/refused': { code: 0, msg: '积分不足' }, 'a/two': { code: 2, data: 7 } },
  })
  const answer = $http('a/refused', {}, { showLoading: true })
  expect(loading()).toBe('提交中...')
  expect(await answer).toMatchObject({ code: 0 })
  expect([toast(), loading()]).toEqual(['积分不足', undefined])
  expect(await $http('a/two')).toMatchObject({ code: 2, data: 7 })
  expect(toast()).toBe('积分不足')
  expect(await $second('a/refused', {}, { showRefusal: false })).toMatchObject({ isRefusal: true })
  expect(await $second('a/two')).toMatchObject({ isRefusal: true })
})

test('a loading sign stays until its own request is answered', async () => {
  const answers: Record<string, (answer: unknown) => void> = {}
  const later = ({ path }: { path: string }) =>
    new Promise(resolve => Object.assign(answers, { [path]: resolve }))
  const { loading, settle, dialog } = await openPage(home, { answers: { 'a/hand-in': later, 'a/b': later } })
  push('/pages/setting/about_us')
  $http('a/hand-in', {}, { type: 'post', showLoading: true })
  $http('a/b', {}, { showLoading: true, loadingTitle: '加载中' })
  await settle()
  expect(loading()).toBe('加载中')
  // The function gets the full path with 'mobile/', while the keys given to `openPage` leave it
  // out.
  answers['mobile/a/b']!('offline')
  await settle()
  expect(dialog()).toBeDefined()
  // The failed request takes away only its own sign, and the older one shows again. 'a/hand-in' is
  // never answered, so its sign can go only with its page.
  expect(loading()).toBe('提交中...')
  back()
  await settle()
  expect(loading(), 'the page that waited is gone').toBeUndefined()
})

test('an answer’s code may be a text, like "1"; a refusal with code "0" or an empty message shows no toast', async () => {
  const { toast, storage } = await openPage(home, {
    answers: {
      'a/done': { code: '1', data: 7 },
      'a/zero': { code: '0', msg: '积分不足' },
      'a/silent': { code: 0, msg: '' },
      'a/out': { code: '201' },
    },
  })
  expect(await $http('a/done')).toMatchObject({ code: 1, data: 7 })
  expect(await $second('a/done')).toBe(7)
  expect(refused(await $http('a/zero'))).toBe(true)
  await $http('a/silent')
  // This covers both refusals above: the one with the text "0" has a message, the one with the
  // number 0 has an empty one.
  expect(toast()).toBeUndefined()
  await $second('a/out')
  expect(storage.get('user')).toBeUndefined()
})

test('if the server asks late for a phone number, and the user has bound one since, nothing happens', async () => {
  const late = held()
  const { stack } = await openPage(home, { answers: { 'a/b': late.answer } })
  const asked = $http('a/b')
  await Promise.resolve()
  // The user changes after the request was made and before its 204 arrives. Without this change,
  // the 204 would close `home` and open the phone page.
  userChanged()
  late.next({ code: 204 })
  await asked
  expect(stack()).toEqual([home])
})

test('a late refusal of an old session doesn’t sign out the user who has signed in since', async () => {
  const late = held()
  const { storage, stack } = await openPage(home, { answers: { 'a/late': late.answer } })
  const refusals = Promise.all([$http('a/late'), $second('a/late')])
  // Both requests must have left with the old session before the new user is stored, or the 401
  // would concern the new session.
  await vi.waitFor(() => expect(late.waiting).toHaveLength(2))
  const user = { id: 10002, token: 'since' }
  storage.set('user', user)
  for (const refuse of late.waiting) refuse({ code: 401 })
  await refusals
  expect([storage.get('user'), stack()]).toEqual([user, [home]])
})

test('if several answers at once ask the user to sign in, the session ends and one sign-in page opens', async () => {
  const { storage, stack, root, settle } = await openPage(home, {
    answers: { 'a/b': { code: 401, data: { name: 'x' } }, 'a/c': { code: 202 } },
  })
  // Keeps the element that the former user saw. `home` stays in the stack after the session ends,
  // so its address alone can't show whether the page was built anew.
  const seen = root.querySelector('.content')!.firstElementChild
  const other = '/pages/setting/about_us'
  push(other)
  expect(await Promise.all([$http('a/b'), $http('a/b'), $second('a/c')])).toEqual([
    { name: 'x' },
    { name: 'x' },
    undefined,
  ])
  expect(storage.get('user')).toBeUndefined()
  expect(stack()).toEqual([home, other, '/pages/login/login'])
  back(2)
  await settle()
  expect([stack(), root.contains(seen)], 'what the former user saw is gone').toEqual([[home], false])
})

test('to ask for a phone number, the app closes all other pages; to ask for a subject, only the top one', async () => {
  const { stack, toast } = await openPage(home, {
    answers: { 'a/phone': { code: 204 }, 'a/subject': { code: 301 } },
  })
  vi.useFakeTimers()
  expect(await $http('a/phone')).toBeUndefined()
  expect(stack()).toEqual(['/pages/bindPhone/bindPhone'])
  // Counts as a new tap. Without one, the server's next demand wouldn't open another page.
  document.body.click()
  expect(await $http('a/subject')).toMatchObject({ code: 301 })
  await $http('a/subject')
  expect(toast()).toBe('您还未选择科目！')
  vi.advanceTimersByTime(1500)
  expect(stack()).toEqual(['/pages/project/project'])
})

test('the subject page doesn’t open if a subject was chosen in the meantime', async () => {
  const { stack } = await openPage(home, { answers: { 'a/subject': { code: 301 } } })
  vi.useFakeTimers()
  await $http('a/subject')
  // 1000 ms and then 500 ms make up the full wait of 1500 ms, after which the subject page would
  // open. The change in between calls that off, but not later demands.
  vi.advanceTimersByTime(1000)
  userChanged()
  vi.advanceTimersByTime(500)
  expect(stack()).toEqual([home])
  await $http('a/subject')
  vi.advanceTimersByTime(1500)
  expect(stack()).toEqual(['/pages/project/project'])
})

test('the sign-in, phone and subject pages open only over the page that sent the request, once per tap', async () => {
  const late = held()
  const { stack, tap, settle, storage } = await openPage(home, {
    answers: {
      'a/b': { code: 401 },
      'a/late': late.answer,
      'a/phone': { code: 204 },
      'a/subject': { code: 301 },
    },
  })
  vi.useFakeTimers()
  const other = '/pages/setting/about_us'
  $http('a/late')
  push(other)
  document.body.click()
  await settle()
  // The request came from `home`, but `other` is on top now: the session ends, yet no sign-in page
  // covers `other`.
  late.next({ code: 401 })
  await settle()
  expect(stack(), 'another page asked').toEqual([home, other])
  expect(storage.get('user'), 'but the session has ended').toBeUndefined()

  await $http('a/b')
  expect(stack().at(-1)).toBe('/pages/login/login')
  back()
  await settle()
  await $http('a/b')
  expect(stack(), 'without a tap').toEqual([home, other])
  document.body.click()
  await tap('[aria-label=返回]')
  await $http('a/b')
  expect(stack(), 'the tap led back').toEqual([home])

  document.body.click()
  await $http('a/subject')
  push(other)
  // `home` is on top again for a moment, but not when the 1500 ms are over, so nothing may replace
  // `other`.
  back()
  push(other)
  vi.advanceTimersByTime(1500)
  expect(stack(), 'a page opened meanwhile stays').toEqual([home, other])

  document.body.click()
  await $http('a/phone')
  await settle()
  await tap('暂不绑定')
  await $http('a/phone')
  expect(stack(), 'the tap was to get past it').toEqual([home])
  // There is no tap after this, so it is the change of user that lets the next page open.
  userChanged()
  await $http('a/subject')
  vi.advanceTimersByTime(1500)
  expect(stack(), 'a new user may missing something else').toEqual(['/pages/project/project'])
})

test.each([
  [204, '/pages/bindPhone/bindPhone'],
  [301, '/pages/project/project'],
])('if the server’s answer %i opens another page, the way back is remembered', async (code, remedy) => {
  // The clock must be fake before the page opens, because its first request already starts the
  // 1500 ms wait for the subject page. The phone page opens without a wait.
  vi.useFakeTimers()
  const stopped = '/pages/me/help_center?id=5'
  const answers = { 'base/problem': { code } }
  const { stack, storage } = await openPage(stopped, { edition: 'web', answers })
  await vi.advanceTimersByTimeAsync(1500)
  expect(stack()).toEqual([remedy])
  // This request is sent while the page that the app opened instead is on top. It must not replace
  // the stored address with that page's own.
  await $http(apis.otherProblem)
  expect(storage.get('page')).toBe(stopped)
})

test.each(['<h1>Bad Gateway</h1>', '', 'null', '[]', '"ok"'])(
  'a reply with the content "%s" counts as no answer from the server',
  async body => {
    let status = 200
    // A response body can be read only once, so each request gets a new one. `status` is read at
    // that moment, so changing it below affects the later requests.
    const { dialog } = await openPage(home, { server: () => new Response(body, { status }) })
    const ask = () => Promise.all([$http('a/b'), $second('a/b')])
    expect([await ask(), dialog()]).toEqual([[undefined, undefined], undefined])
    status = 502
    expect([await ask(), dialog()?.title]).toEqual([[undefined, undefined], '出错啦！'])
  },
)

test('an answer with a code in its body is no network failure, whatever its HTTP status', async () => {
  let answer: object = { code: 2, msg: '', data: {} }
  const { dialog } = await openPage(home, { server: () => Response.json(answer, { status: 500 }) })
  expect([await $http('a/b'), dialog()]).toEqual([answer, undefined])
  answer = { message: 'no route' }
  expect([await $http('a/b'), dialog()?.title], 'that of a gateway has none').toEqual([undefined, '出错啦！'])
})

test('without a network, one dialog appears and the callers get undefined', async () => {
  const { dialog, tap } = await openPage(home, { answers: { 'a/b': 'offline' } })
  expect(await Promise.all([$http('a/b', {}, { showLoading: true }), $second('a/b')])).toEqual([
    undefined,
    undefined,
  ])
  expect(dialog()).toMatchObject({ title: '出错啦！', cancel: false })
  await tap('确定')
  // One tap is enough, so the second failed request hasn't left another dialog behind the first.
  expect(dialog()).toBeUndefined()
})
