/*
 * Checks how web pages are opened, framed, shared and left, in the phone app, in the web edition
 * inside the app and in a browser. Each test opens a page with a chosen edition, user and storage,
 * acts on it, and reads the outcome from the frame's address, the page stack, the stored
 * `jump_url`, the messages posted to the app or the content offered to WeChat. The fake WeChat and
 * the user are shared by the tests. Changes to `settings` and `window.phoneHost` outlive a page,
 * so the tests that make them also undo them.
 */
import { readFileSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { studyChanges } from '@/modules/study/studyChanged'
import { offerShare } from '@/modules/webpages/offerShare'
import { phoneHost } from '@/platform/host'
import { publicLink, publicRoute, redirectLink } from '@/platform/share'
import { openAddress, type WebSignal } from '@/platform/webView'
import { endSession } from '@/request/session'
import { pressBack } from '@/runtime/backKey'
import { back, pages, push, relaunch, renewPages, replace } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'
import { type BridgeMessage, useBridge } from './useBridge'
import { openServerLink, openWeb, sharePage, useShareHint, webEditionLink } from './webpages'

const wechat = insideWechat()
/**
 * The space in the nickname and the "?" in the avatar's address are there to show what the links
 * encode.
 */
const user = { id: 7, token: 'T', nickname: '小 林', avatar: '/a.png?s=1' }
const web = location.origin
/** The app's page that shows the web page whose address is stored as `jump_url`. Without an address, it stays blank. */
const blank = '/pages/webview/index'

test('links to the web edition contain the user’s session, and only characters that would break the link are encoded', async () => {
  await openPage(blank, { user })
  // Each row holds the expected link and the arguments that lead to it. "code" is "qadu" followed
  // by the user's token, here "T". The space, "?" and "&" inside values are encoded, while "=",
  // "+", "/" and Chinese characters stay as they are. A parameter that is undefined is left out.
  // The fourth argument is what joins the path and the query, which shows when there are no
  // parameters.
  const table: [string, Parameters<typeof webEditionLink>][] = [
    [
      'practice/practice?type=0&code=qaduT&avatar=/a.png%3Fs=1',
      ['pages/practice/practice', { type: 0 }, ['avatar']],
    ],
    ['practice/practice?code=qaduT', ['pages/practice/practice']],
    ['practice/practice?&code=qaduT', ['pages/practice/practice', {}, [], '?&']],
    [
      'record/record?code=qaduT&nickname=小%20林&id=7',
      ['pages/record/record', { type: undefined }, ['nickname', 'id']],
    ],
    [
      'vip-subject/list?id=1&course_title=A%26B+C&code=qaduT',
      ['pages/vip-subject/list', { id: 1, course_title: 'A&B+C' }],
    ],
  ]
  for (const [link, args] of table) expect(webEditionLink(...args)).toBe(`${web}/#/pages/${link}`)

  // Without a user the link keeps both parameters: "code" has no token after "qadu", and the
  // avatar is empty.
  storage.remove('user')
  expect(webEditionLink('pages/a/b', {}, ['avatar'])).toBe(`${web}/#/pages/a/b?code=qadu&avatar=`)
})

test('the app shows some pages as web pages, and passes on only the query parameters that the web page knows', async () => {
  const shown = async (url: string) => {
    const { root } = await openPage(url, { user })
    return root.querySelector('iframe')?.getAttribute('src')
  }
  expect(await shown('/pages/vip-subject/detail?course_id=5&other=1')).toBe(
    `${web}/#/pages/vip-subject/detail?course_id=5&code=qaduT`,
  )
  expect(await shown('/pages/vip-subject/detail?course_id=5&type=1'), 'a trial').toContain('&type=1&')
  expect(await shown(blank)).toBeUndefined()
})

test('the app loads the web edition from the app’s own package, but links to the web edition name its public site', async () => {
  const site = 'https://web.example'
  // The public site now differs from the origin that the test runs on, so the two can be told
  // apart in the addresses below.
  settings.webUrl = site
  onTestFinished(() => {
    settings.webUrl = web
  })
  const app = await openPage('/pages/me/me', { user })
  openWeb('pages/practice/practice', { type: 0 })
  await app.settle()
  const link = '/#/pages/practice/practice?type=0&code=qaduT'
  // The stored address names the public site, while the frame loads the same route from the app's
  // own origin.
  expect(app.storage.get('jump_url')).toBe(site + link)
  expect(app.root.querySelector('iframe')!.getAttribute('src')).toBe(web + link)

  const inside = await openPage('/pages/me/help_center', { edition: 'web', insideApp: true })
  expect(publicLink('pages/me/me')).toBe(`${site}/#/pages/me/me`)
  // Both origins count as the web edition here, so either address opens as a route and not in a
  // frame.
  const both = [`${site}/#/pages/comment/comment?id=1`, `${web}/#/pages/comment/comment?id=2`]
  for (const address of both) openAddress(address)
  expect(inside.stack().slice(1)).toEqual(['/pages/comment/comment?id=1', '/pages/comment/comment?id=2'])
})

test('an open or stored web page gets the session of the user who is signed in now', async () => {
  // Returns the token in the frame's address at three moments: when the page opens, after another
  // user has signed in and after the session has ended.
  const shownFor = async (jump_url: string) => {
    const { root, settle } = await openPage(blank, { user, storage: { jump_url } })
    const frame = () => root.querySelector('iframe')!
    const shown = [frame().getAttribute('src')]
    for (const change of [() => storage.set('user', { id: 8, token: 'B' }), endSession]) {
      const before = frame()
      change()
      await settle()
      // The frame must be a new element. In a link to the web edition the session comes after the
      // "#", and a browser doesn't load a document again if only that part of its address changes.
      expect(frame()).not.toBe(before)
      shown.push(frame().getAttribute('src'))
    }
    // The pattern is greedy and cuts up to the last "=qadu", so an address ending in "code=qaduT"
    // leaves "T", and one without a token leaves an empty text.
    return shown.map(address => address!.replace(/.*=qadu/, ''))
  }
  expect(await shownFor(`${web}/#/pages/me/help_center?code=qaduOld`)).toEqual(['T', 'B', ''])
  expect(await shownFor('https://act.example/?a=1?&code=qaduOld')).toEqual(['T', 'B', ''])
  expect(await shownFor('https://foreign.example/?code=qadu')).toEqual(['', '', ''])
  // The viewer lies on the app's own origin, but the text at its end belongs to the address of a
  // foreign file. A token added there would be sent to that other site.
  const viewer = `${web}/hybrid/html/web/viewer.html?file=https://foreign.example/a?code=qadu`
  expect(await shownFor(viewer), 'a foreign link inside').toEqual(['', '', ''])
})

test('a web page in the app can go back, report changes, save a file and ask for a new sign-in', async () => {
  const list = '/pages/me/help_center'
  const page = await openPage(list, {
    user,
    pages: { ...emptyPages, './pages/webview/index.vue': () => import('@/pages/webview/index.vue') },
    storage: { mock: { id: '7', number: '0042' }, jump_url: `${web}/#/pages/comment/comment?id=1` },
  })
  // Plays a message from the web page. It carries the window of the frame as its source, and the
  // frame is looked up for each message because it may have been replaced in between.
  async function hear(data: WebSignal | { data: { msg: BridgeMessage } }) {
    const { contentWindow } = page.root.querySelector('iframe')!
    dispatchEvent(new MessageEvent('message', { data, source: contentWindow, origin: web }))
    await page.settle()
  }
  push(blank)
  await page.settle()
  await vi.waitFor(() => expect(page.top().has('backPress'), 'its frame has loaded').toBe(true))
  // After this signal the web page is asked about each press of the back key. Further down, a page
  // that hasn't sent it is closed by the first press.
  await hear({ signal: 'up' })
  const told = vi.spyOn(page.root.querySelector('iframe')!.contentWindow!, 'postMessage')
  for (const _ of ['a layer', 'another one']) {
    pressBack()
    // The web page answers that it stays, so the app's page must remain open for the next press.
    await hear({ signal: 'stays' })
  }
  expect(told.mock.calls, 'it closes what lies over it').toEqual(Array(2).fill([{ signal: 'back' }, '*']))
  await hear({ data: { msg: { title: '购买课程', data: '{"id":5}' } } })
  expect(page.stack().at(-1)).toBe('/pages/course_purchase/course?id=5')
  expect(told, 'its film pauses').toHaveBeenLastCalledWith({ signal: 'hide' }, '*')
  back()
  await vi.waitFor(() => expect(told).toHaveBeenLastCalledWith({ signal: 'show' }, '*'))
  const studied = studyChanges.value
  await hear({ signal: 'studyChanged' })
  expect(studyChanges.value).toBe(studied + 1)
  // The page under the web page is kept to compare objects: the list of pages must hold another
  // object in its place once the subject has changed.
  const [below] = pages()
  await hear({ signal: 'subjectChanged' })
  expect(pages()[0], 'it begins anew').not.toBe(below)
  // The paper's id is the same as that of the stored `mock`, whose entry must then be gone.
  await hear({ signal: 'admissionEnds', paper: { id: '7' } })
  expect(page.storage.get('mock')).toBeUndefined()
  const saveFile = vi.fn(async () => true)
  window.phoneHost = { saveFile }
  await hear({ signal: 'file', name: '证书.pdf', file: new Blob() })
  delete window.phoneHost
  expect(saveFile).toHaveBeenCalledWith('证书.pdf', expect.any(Blob))
  await hear({ signal: 'leave' })
  await vi.waitFor(() => expect(page.stack()).toEqual([list]))

  push(blank)
  await vi.waitFor(() => expect(page.top().has('backPress')).toBe(true))
  pressBack()
  await vi.waitFor(() => expect(page.stack(), 'one that says nothing is left at once').toEqual([list]))

  push(blank)
  await page.settle()
  // The token is that of the user who is signed in. The app removes this user and puts the sign-in
  // page where the web page was.
  await hear({ signal: 'signIn', token: user.token })
  expect(page.stack()).toEqual([list, '/pages/login/login'])
  expect(page.storage.get('user'), 'whose session was refused').toBeUndefined()
})

test('a web page below another one keeps its address when it loads anew', async () => {
  const page = await openPage(blank, { storage: { jump_url: 'https://act.example/a' } })
  // Both pages have the same route, and storage has a single `jump_url`. So the lower page must
  // remember its own address: if it read storage when it is renewed, it would show "b" after the
  // way back.
  openAddress('https://act.example/b')
  await page.settle()
  renewPages()
  back()
  await vi.waitFor(() => expect(page.stack()).toHaveLength(1))
  await page.settle()
  expect(page.root.querySelector('iframe')!.getAttribute('src')).toBe('https://act.example/a')
})

test('a web page that fails to load can be reloaded', async () => {
  vi.useFakeTimers()
  const page = await openPage(blank, { storage: { jump_url: `${web}/#/pages/me/help_center` } })
  const frame = page.root.querySelector('iframe')!
  // The frame reports that it has loaded, but no signal comes from the web page inside. 800 ms
  // later the button for loading it again must be there.
  frame.dispatchEvent(new Event('load'))
  vi.advanceTimersByTime(800)
  await page.settle()
  await page.tap('重新加载')
  expect(page.root.querySelector('iframe')).not.toBe(frame)
})

test('the message that a file is being downloaded stays when another user signs in', async () => {
  const { text, settle } = await openPage(blank, { user, storage: { jump_url: 'https://act.example/a.pdf' } })
  // For a web page, another user means a new frame. A file that is being downloaded has to keep
  // its message instead.
  storage.set('user', { id: 8, token: 'B' })
  await settle()
  expect(text()).toContain('文件下载中')
})

test('other sites and files can be opened in the browser, and their address is copied where the phone can’t do that', async () => {
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const openBrowser = vi.fn(async () => true)
  onTestFinished(() => {
    delete window.phoneHost
  })
  const offer = '在浏览器中打开'
  const foreign = 'https://foreign.example/a?b=1'
  const page = await openPage(blank, { storage: { jump_url: foreign } })
  window.phoneHost = { openBrowser }
  await page.tap(offer)
  expect(openBrowser).toHaveBeenCalledWith(foreign)
  expect(copy).not.toHaveBeenCalled()

  // The three ways in which a phone can fail to open the browser: it lacks the function, reports
  // false or rejects. Each must end with the copied address.
  for (const host of [{}, { openBrowser: async () => false }, { openBrowser: () => Promise.reject() }]) {
    window.phoneHost = host
    await page.tap(offer)
    expect(copy).toHaveBeenCalledWith(foreign)
    expect(page.toast()).toBe('链接已复制，请在浏览器中打开')
    // Forgets the calls but not the mocked result, so the next host has to cause a copy of its
    // own.
    copy.mockClear()
  }

  const isOffered = async (jump_url: string) =>
    !!(await openPage(blank, { storage: { jump_url } })).find(offer)
  // The file is on the same site as the campaign page in the list below, so it is the kind of
  // address, not the site, that brings up the button.
  expect(await isOffered('https://act.example/a.pdf')).toBe(true)
  for (const address of ['', 'https://act.example/a', `${web}/#/pages/me/help_center`])
    expect(await isOffered(address), address).toBe(false)
})

test('in a browser, a link to another site leaves the web edition', async () => {
  // `location.replace` puts the new address in place of the current history entry, so the
  // browser's back button doesn't lead to the blank page. The mock keeps the test from really
  // leaving.
  const leave = vi.spyOn(location, 'replace').mockReturnValue()
  await openPage(blank, { edition: 'web', storage: { jump_url: 'https://foreign.example/' } })
  expect(leave).toHaveBeenCalledWith('https://foreign.example/')
})

test('a link from the server opens as a web page or as a route', async () => {
  const page = await openPage(blank, { user })
  // An empty link must not be counted as a viewed advert either, although a type is given.
  openServerLink('', 3)
  expect(page.sent('base/advert_view')).toHaveLength(0)

  openServerLink('https://act.example/a?x=1', 3)
  expect(page.sent('base/advert_view')[0]!.fields).toEqual({ type: 3 })
  expect(page.stack().at(-1)).toBe('/pages/webview/index')
  // The session is joined with "?&" even though the address already has a query.
  expect(page.storage.get('jump_url')).toBe('https://act.example/a?x=1?&code=qaduT')

  // Other sites that the server links to don't get the user's session.
  openServerLink('https://act.example.evil.example/a')
  // This host merely begins like the campaign site's, so comparing the start of the address would
  // not be enough.
  expect(page.storage.get('jump_url')).toBe('https://act.example.evil.example/a')

  openServerLink('/pages/me/me')
  expect(page.stack()).toEqual(['/pages/me/me'])
})

test('a web page opens other pages of the web edition above itself, and plays protected videos in its own window', async () => {
  const page = await openPage('/pages/me/help_center', { edition: 'web', insideApp: true })
  // One page is given as a full address, the other by path and parameters. Both must land on the
  // stack as plain routes, without the session or the avatar, since no frame is opened for them.
  openAddress(`${web}/#/pages/comment/comment?id=105`)
  openWeb('pages/record/record', { type: 1 }, ['avatar'])
  expect(page.stack()).toEqual([
    '/pages/me/help_center',
    '/pages/comment/comment?id=105',
    '/pages/record/record?type=1',
  ])
  expect(Object.keys(phoneHost())).toEqual(['playProtected'])
})

test('pages that sell something open as the app’s own pages, even from a web page inside the app', async () => {
  const sale = 'pages/course_purchase/course?id=105'
  const app = await openPage(blank, { user, pages: emptyPages })
  // The session at the end of the address must not get into the route of the app's own page.
  openAddress(`${web}/#/${sale}?&code=qaduT`)
  expect(app.stack()).toEqual([blank, `/${sale}`])

  const inside = await openPage('/pages/me/help_center', {
    edition: 'web',
    insideApp: true,
    pages: emptyPages,
  })
  openAddress(`${web}/#/${sale}`)
  replace(`/${sale}&sce=s`)
  push('/pages/goods/detail?id=6')
  relaunch('/pages/tabbar/member/openVip?sce=s')
  // The messages come in the order of the four calls above. A course with nothing but an id is
  // sent as a plain purchase. With `sce` it needs the campaign message, where `type` 1 means a
  // course and 2 other goods. The ids are texts because they are read from addresses.
  expect(inside.posted().map(({ title, data }) => [title, JSON.parse(data)])).toEqual([
    ['购买课程', { id: '105' }],
    ['活动内跳转购买', { type: 1, id: '105', sce: 's' }],
    ['活动内跳转购买', { type: 2, id: '6' }],
    ['购买会员', { sce: 's' }],
  ])
  // The web page itself goes nowhere: opening the page is left to the app that gets the messages.
  expect(inside.stack()).toEqual(['/pages/me/help_center'])
})

test('sharing works in the app, its web pages and browsers, and no shared link holds a session', async () => {
  // The route holds what a page's address can pick up on the way: a session, an avatar and a
  // nickname. Of all this, only `sid` may reach a link for friends.
  const route = '/pages/group/group?sid=7&code=qaduT?&avatar=/a.png&nickname=x'
  const content = { title: '标题', summary: '摘要', imageUrl: '/p.jpg', route }
  expect(publicRoute(route)).toBe('pages/group/group?sid=7')

  const inside = await openPage(blank, { edition: 'web', insideApp: true })
  expect(sharePage(content)).toBe(false)
  const [{ title, data }] = inside.posted()
  expect(title).toBe('分享参数')
  // `toEqual` treats an undefined property like a missing one, so this says that the message has
  // `href` and no `route`.
  expect(JSON.parse(data)).toEqual({ ...content, route: undefined, href: 'pages/group/group?sid=7' })

  await openPage(blank, { edition: 'web' })
  expect(sharePage(content)).toBe(true)
  // By default the link goes through the redirect page. With `wrapped` set to false it names the
  // shared page directly.
  expect(wechat.offered.link).toBe(redirectLink('pages/group/group?sid=7'))
  expect(sharePage(content, { wrapped: false })).toBe(true)
  expect(wechat.offered.link).toBe(`${web}/#/pages/group/group?sid=7`)
  const onShared = vi.fn()
  useShareHint().share(content, onShared)
  // Cancelling in WeChat must not reach the callback here; only a completed share does.
  wechat.offered.cancel()
  expect(onShared).not.toHaveBeenCalled()
  wechat.offered.success()
  expect(onShared).toHaveBeenCalledOnce()

  const phone = await openPage(blank)
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  const onResult = vi.fn()
  sharePage(content, { onResult })
  // The menu's code is loaded when it is first needed, so the tap is repeated until the button
  // exists.
  await vi.waitFor(() => phone.tap('取消分享'))
  await vi.waitFor(() => expect(phone.find('取消分享')).toBeUndefined())
  expect(onResult.mock.calls).toEqual([['cancelled']])
  // The first round sends the message that the web page posted above through the bridge, and the
  // second shares directly. Both use the same `onResult`, which has one call from the cancelled
  // menu, so the counts are 2 and then 3.
  for (const isSent of [false, true]) {
    share.mockResolvedValueOnce(isSent)
    if (isSent) sharePage(content, { onResult })
    else useBridge(onResult).act({ title, data })
    await vi.waitFor(() => phone.tap('微信好友'))
    await vi.waitFor(() => expect(onResult).toHaveBeenCalledTimes(isSent ? 3 : 2))
    expect(onResult).toHaveBeenLastCalledWith(isSent ? 'shared' : 'cancelled')
    // The menu has to be gone before the next round, or the tap could hit the old one.
    await vi.waitFor(() => expect(phone.find('取消分享')).toBeUndefined())
  }
  const sent = {
    title: '标题',
    summary: '摘要',
    imageUrl: `${web}/p.jpg`,
    href: `${web}/#/pages/group/group?sid=7`,
  }
  expect(share.mock.calls, 'by the web page above, and by the app').toEqual(Array(2).fill(['friend', sent]))
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockRejectedValue(new Error('denied'))
  // With the clipboard refusing and `execCommand` returning false, both ways of copying fail. That
  // counts as not shared, so the bridge reports "cancelled".
  Object.assign(document, { execCommand: () => false })
  const heard = vi.fn()
  useBridge(heard).act({ title, data })
  await vi.waitFor(() => phone.tap('复制'))
  await vi.waitFor(() => expect(heard.mock.calls).toEqual([['cancelled']]))
  expect(phone.toast()).toBe('复制失败')
  expect(copy).toHaveBeenCalledWith(`${web}/#/pages/group/group?sid=7`)
  delete window.phoneHost
})

test('WeChat’s menu shares the page on screen, even after the user has gone back to it', async () => {
  const { settle } = await openPage(blank, { edition: 'web' })
  const heard = vi.fn()
  offerShare('甲', '', '', '', heard)
  push(`${blank}?id=5`)
  await settle()
  // The new page has set nothing to share yet.
  expect(wechat.offered.title).not.toBe('甲')
  // The user shares the second page before it has set anything. The callback of the page below
  // must not hear of it, which is checked after the way back.
  wechat.offered.success()
  offerShare('乙')
  expect(wechat.offered.title).toBe('乙')
  wechat.offered.success()
  back()
  await settle()
  // Going back sets the first page's content again together with its callback, so the share that
  // follows is reported exactly once.
  expect(wechat.offered.title).toBe('甲')
  expect(heard).not.toHaveBeenCalled()
  wechat.offered.success()
  expect(heard.mock.calls).toEqual([['shared']])
})

test('by default, a page shares a link to itself; a personal page, like an order, shares the home tab', async () => {
  const plan = 'pages/course_share/course_share_2?tid=3'
  const { settle, top } = await openPage(`/${plan}&code=qaduT&nickname=x`, {
    edition: 'web',
    pages: emptyPages,
  })
  expect(wechat.offered).toMatchObject({
    title: '放假不停学，岚川送“礼”上岸',
    link: redirectLink(plan),
  })
  // The menu must follow a title that changes while the page stays on screen, not just a change of
  // page.
  top().setTitle('新学期')
  await settle()
  expect(wechat.offered.title).toBe('新学期')
  push('/pages/order/order_detail?id=5')
  await settle()
  expect(wechat.offered).toMatchObject({ title: '岚川教育', link: redirectLink('pages/index/index') })
})

test('the redirect page leads to the shared page, and nowhere else', () => {
  const script = readFileSync('public/static/html/redirect.html', 'utf8').match(
    /<script>(.*)<\/script>/s,
  )![1]!
  function landsOn(href: string) {
    const assign = vi.fn()
    const { protocol, host } = new URL(href)
    // The names "location" and "console" become parameters of the function, so the script gets
    // these objects instead of the real ones and its navigation can be recorded.
    new Function('location', 'console', script)({ href, protocol, host, assign }, { log() {} })
    return assign.mock.calls[0]?.[0]
  }
  const page = `${web}/static/html/redirect.html`
  const target = encodeURIComponent(`${web}/#/pages/group/group?sid=7&a=+`)

  expect(landsOn(redirectLink('pages/group/group?sid=7'))).toBe(`${web}/#/pages/group/group?sid=7`)
  // Each row holds a query and the path where the user lands, or undefined if the script must not
  // navigate. An unencoded "=" or "?" ends the value, so "/a=b" leads to "/a". "%E4%BD" is an
  // incomplete character that can't be decoded. The last three are refused because they would lead
  // to another host or run a script.
  const table: [string, string | undefined][] = [
    [`?from=singlemessage&app3Redirect=${target}&isappinstalled=0`, '/#/pages/group/group?sid=7&a=+'],
    [`?app3Redirect=x&app3Redirect=${target}`, '/#/pages/group/group?sid=7&a=+'],
    ['?app3Redirect=/a=b', '/a'],
    ['?app3Redirect=/a?b', '/a'],
    ['', undefined],
    ['?app3Redirect=', undefined],
    ['?app3Redirect=%E4%BD', undefined],
    ['?app3Redirect=https%3A%2F%2Fevil.example%2F', undefined],
    ['?app3Redirect=%2F%2Fevil.example%2F', undefined],
    ['?app3Redirect=javascript%3Aalert(1)', undefined],
  ]
  // For undefined, `path && web + path` stays undefined, which is what `landsOn` returns when
  // `assign` was not called.
  for (const [query, path] of table) expect(landsOn(page + query), query).toBe(path && web + path)
})
