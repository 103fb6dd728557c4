import { Cell, Switch } from 'vant'
import { beforeEach, expect, test, vi } from 'vitest'
import { defineComponent, h } from 'vue'
import { after } from '@/utils/clock'
import { openPage } from '../../tests/openPage'
import { pressBack } from './backKey'
import { NeedsNewStart } from './code'
import { confirm, msg } from './feedback'
import { oneAtATime } from './oneAtATime'
import { onBackPress, onHide, onLoad, onReady, onShow, onUnload, usePage } from './page'
import {
  back,
  backOr,
  openRoute,
  push,
  relaunch,
  renewPages,
  renewTab,
  replace,
  standInside,
  switchTab,
  topPage,
} from './stack'

const events: string[] = []
/**
 * Code that a test wants to run inside the `load` hook of the page with that name.
 */
let onLoadOf: Record<string, () => void> = {}
/**
 * Read at each press of the back key on the login page, so a test can change it while the page is
 * open.
 */
let keepBack = false

/** A page that records its lifecycle events. */
const page = (name: string) => () =>
  Promise.resolve({
    default: defineComponent(() => {
      const own = usePage()
      onLoad(query => {
        // The hash is read inside the hook, so the record also shows that the address has already
        // changed when `load` runs.
        events.push(`${name} load ${location.hash.slice(1)} ${JSON.stringify(query)}`)
        onLoadOf[name]?.()
      })
      onShow(() => events.push(`${name} show`))
      onReady(() => events.push(`${name} ready`))
      onHide(() => events.push(`${name} hide`))
      onUnload(() => events.push(`${name} unload`))
      if (name === 'login') onBackPress(() => keepBack)
      // Each `Page` gets a new id, so an equal text means the same page is still there, and a
      // different one that it was created anew.
      return () => h('p', `${name} ${own.id}`)
    }),
  })

const names = {
  'index/index': 'home',
  'study/study': 'study',
  'me/me': 'me',
  'login/login': 'login',
  'vip-subject/detail': 'detail',
  'vip-subject/report': 'report',
}

async function open(url = '/pages/index/index') {
  const opened = await openPage(url, {
    pages: Object.fromEntries(
      Object.entries(names).map(([route, name]) => [`./pages/${route}.vue`, page(name)]),
    ),
  })
  // Reading the events also empties the list, so each check sees only what happened since the one
  // before.
  return { ...opened, events: () => events.splice(0) }
}

beforeEach(() => {
  events.length = 0
  onLoadOf = {}
  keepBack = false
})

test('a page gets its query, then runs its load, show, ready, hide and unload hooks in order', async () => {
  const { settle, events } = await open()
  expect(events()).toEqual(['home load /pages/index/index {}', 'home show', 'home ready'])
  // The path is relative to the open page. In `id_text=a=b?` only the first `=` separates name and
  // value, and the `?` at the end is dropped, which gives "a=b". The code stays the string "071",
  // with its zero.
  push('../vip-subject/detail?id=3&id_text=a=b?&code=071')
  await settle()
  expect(events()).toEqual([
    'home hide',
    'detail load /pages/vip-subject/detail?id=3&id_text=a=b?&code=071 {"id":"3","id_text":"a=b","code":"071"}',
    'detail show',
    'detail ready',
  ])
  // A page that is replaced gets `unload` without `hide`, and the home page below stays hidden
  // throughout. On going back, the page below is shown before the closed one unloads.
  replace('./report')
  await settle()
  expect(events()).toEqual([
    'detail unload',
    'report load /pages/vip-subject/report {}',
    'report show',
    'report ready',
  ])
  back()
  await settle()
  expect(events()).toEqual(['home show', 'report unload'])
})

test('switching tabs keeps the open tabs and closes other pages; `renewTab` creates a tab anew', async () => {
  const { settle, stack, text } = await open()
  const home = text()
  push('/pages/login/login')
  push('/pages/login/login')
  expect(stack()).toHaveLength(3)
  // `push` refuses a tab page and leaves the stack alone; only `switchTab` gets there, closing
  // both login pages.
  expect(push('/pages/study/study')).toBe(false)
  switchTab('/pages/study/study')
  await settle()
  expect(stack()).toEqual(['/pages/study/study'])
  switchTab('/pages/index/index')
  await settle()
  expect(text()).toBe(home)
  switchTab('/pages/study/study')
  renewTab('/pages/index/index')
  // Going back from the study tab leads to the home tab here. Its text has a new id, as `renewTab`
  // has dropped the old page.
  back()
  await settle()
  expect(text()).toContain('home')
  expect(text()).not.toBe(home)
})

test('after a change of user, the pages behind close at once and are created anew when going back', async () => {
  const { settle, events, stack } = await open('/pages/me/me')
  switchTab('/pages/index/index')
  push('/pages/vip-subject/detail?id=3')
  push('/pages/vip-subject/report')
  push('/pages/login/login')
  await settle()
  const opened = stack()
  // Drops what was recorded while the pages opened, so that only the effect of `renewPages` is
  // left to compare.
  events()
  renewPages()
  await settle()
  // Sorted, as the order in which they close doesn't matter. The login page on top isn't among
  // them: it stays open.
  expect(events().sort()).toEqual(['detail unload', 'home unload', 'report unload'])
  expect(stack()).toEqual(opened)
  const led = async (lead: () => void) => {
    lead()
    await settle()
    // "load " with its space doesn't match "unload". The greedy pattern then cuts out the address
    // up to the last space: "detail load /pages/vip-subject/detail?id=3 {"id":"3"}" becomes
    // "detail {"id":"3"}".
    return events()
      .filter(event => event.includes('load '))[0]
      ?.replace(/ load.* /, ' ')
  }
  expect(await led(() => back(2))).toBe('detail {"id":"3"}')
  expect(await led(() => switchTab('/pages/index/index'))).toBe('home {}')
  expect(await led(() => switchTab('/pages/me/me'))).toBe('me {}')
})

test('a page keeps its scroll position under another page, and reports only once that its end is reached', async () => {
  const { settle, root } = await open('/pages/vip-subject/detail')
  const scrolled = vi.fn()
  topPage()!.on('pageScroll', scrolled)
  const main = root.querySelector('main')!
  main.scrollTop = 300
  push('./report')
  await settle()
  expect(scrolled).not.toHaveBeenCalled()
  // Browsers reset the scroll position of a hidden page.
  main.scrollTop = 0
  back()
  await settle()
  // Putting the position back counts as one scroll, reported to the page with the kept 300.
  expect(scrolled).toHaveBeenCalledExactlyOnceWith(300)

  const page = topPage()!
  const ended = vi.fn()
  page.on('reachBottom', ended)
  // Two scroll events at the same end count as one arrival. The hook runs again only after the
  // content has grown and its new end is reached.
  main.dispatchEvent(new Event('scroll'))
  main.dispatchEvent(new Event('scroll'))
  expect(ended).toHaveBeenCalledOnce()
  // The page has loaded more rows, so it is longer now.
  Object.defineProperty(main, 'scrollHeight', { value: 900 })
  main.scrollTop = 900
  main.dispatchEvent(new Event('scroll'))
  expect(ended).toHaveBeenCalledTimes(2)

  // `scrollTo` with a number also sets `offset`, so the position 900 from before the visit to the
  // other page must not come back.
  page.on('show', () => page.scrollTo(0))
  push('./report')
  await settle()
  back()
  await settle()
  expect(page.scroller!.scrollTop, 'unless it goes elsewhere itself').toBe(0)
})

test('Esc closes the dialog, menu or sheet that was opened last, but never a page', async () => {
  const { stack } = await open('/pages/vip-subject/detail')
  push('./report')
  const closed: string[] = []
  const page = topPage()!
  const closing = (name: string) => {
    // `closeLayer` only calls the function it was given. Without `end`, the layer would stay
    // registered and the next Esc would close it again.
    const end = page.openLayer(() => {
      closed.push(name)
      end()
    })
  }
  closing('sheet')
  closing('menu')
  confirm({ text: '确定吗' }).then(reply => closed.push(reply))
  // Three things are open, so the fourth press finds none left and shows that the page stays. The
  // `await` lets the dialog's reply be recorded before the next press.
  for (let i = 0; i < 4; i++) {
    dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }))
    await Promise.resolve()
  }
  expect(closed).toEqual(['dismissed', 'menu', 'sheet'])
  expect(stack()).toHaveLength(2)
})

test('a page can handle the back key itself and so stay open', async () => {
  const { stack, settle } = await open()
  push('/pages/login/login')
  await settle()
  // `pressBack` returns true in both rounds: first because the page's hook handled the key, then
  // because the page was left. Only the stack tells the two apart.
  for (const isKept of [true, false]) {
    keepBack = isKept
    expect(pressBack()).toBe(true)
    await settle()
    expect(stack()).toHaveLength(isKept ? 2 : 1)
  }
})

test('dialogs open one after the other, with their own button texts, and report the tapped button', async () => {
  const { tap, settle } = await open()
  const replies: string[] = []
  // All four are asked for at once and wait their turn. Each is then closed in another way: by its
  // cancel button, its confirm button, its close sign and the back key.
  for (const name of ['甲', '乙', '丙', '丁'])
    confirm({ text: name, closable: true, confirmText: `删除${name}`, cancelText: '留着' }).then(reply => {
      replies.push(`${name} ${reply}`)
    })
  await settle()
  await tap('留着')
  await tap('删除乙')
  await tap('[aria-label=关闭]')
  pressBack()
  await settle()
  expect(replies).toEqual(['甲 cancel', '乙 ok', '丙 dismissed', '丁 dismissed'])
})

test('Enter and Space tap the UI library’s controls once, and leave buttons to the browser', async () => {
  const taps = vi.fn()
  const { root } = await openPage('/pages/index/index', {
    pages: {
      './pages/index/index.vue': async () => ({
        default: () => [
          h(Switch, { onChange: () => taps('switch') }),
          h(Cell, { clickable: true, onClick: () => taps('row') }),
          h('button', { role: 'switch', onClick: () => taps('button') }),
        ],
      }),
    },
  })
  const press = (selector: string, key: string, repeat = false) =>
    root
      .querySelector(selector)!
      .dispatchEvent(new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true }))
  press('.van-switch', ' ')
  // A key that is held down repeats its event; that must not turn the switch back.
  press('.van-switch', ' ', true)
  press('.van-cell', 'Enter')
  press('.van-cell', 'a')
  press('button[role]', 'Enter')
  expect(taps.mock.calls.flat()).toEqual(['switch', 'row'])
})

test('when a tab’s code fails to load, other tabs still open, and the tab can be loaded again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let isLost = true
  const { settle, tap, text, stack } = await openPage('/pages/index/index', {
    pages: {
      './pages/index/index.vue': page('home'),
      './pages/study/study.vue': () => (isLost ? Promise.reject(new TypeError('offline')) : page('study')()),
    },
  })
  switchTab('/pages/study/study')
  // The failed code can make `settle` reject, which is expected here.
  await settle().catch(() => {})
  await vi.waitFor(() => expect(text()).toContain('重新加载'))
  await tap('首页')
  expect(stack()).toEqual(['/pages/index/index'])

  switchTab('/pages/study/study')
  // The code can be loaded from now on, but the tab still offers "重新加载" and loads only once that
  // is tapped.
  isLost = false
  await settle()
  await tap('重新加载')
  await vi.waitFor(() => expect(text()).toContain('study'))
})

test.each([
  ['starts the app anew', '/pages/study/study', 1],
  ['doesn’t interrupt a user who has left the page', '/pages/index/index', 0],
])('if the browser never asks again for lost code, a tap on "重新加载" %s', async (_, place, starts) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const startAnew = vi.fn(async () => {})
  vi.stubGlobal('startAnew', startAnew)
  // Each call gets this same rejected promise, like a browser that remembers the failure and
  // doesn't ask again.
  let code = Promise.reject(new TypeError('offline'))
  const { settle, find, text } = await openPage('/pages/index/index', {
    pages: { './pages/index/index.vue': page('home'), './pages/study/study.vue': () => code },
  })
  switchTab('/pages/study/study')
  await settle().catch(() => {})
  await vi.waitFor(() => expect(text()).toContain('重新加载'))

  let fail = (_: Error) => {}
  // Holds the second attempt open, so that the user can change tabs between the tap and its
  // failure.
  code = new Promise((_, reject) => {
    fail = reject
  })
  find('重新加载')!.click()
  switchTab(place)
  fail(new NeedsNewStart())
  await settle().catch(() => {})
  // Lets the promise handlers that are still queued run first; otherwise a count of 0 could just
  // be too early.
  await new Promise(resolve => setTimeout(resolve))
  expect(startAnew).toHaveBeenCalledTimes(starts)
})

test('backOr goes back, also to the app around the frame; if it can’t, it opens the given page', async () => {
  const { stack } = await open('/pages/login/login')
  const leave = vi.fn()
  // With an app around the frame, `backOr` hands over to its `leave` and the login page stays on
  // the stack.
  standInside({ leave, open: () => {} })
  backOr('/pages/vip-subject/report')
  expect([leave.mock.calls.length, stack()]).toEqual([1, ['/pages/login/login']])
  standInside()
  // Nothing lies below the login page and no app is around it, so the given page takes its place.
  // In the last call a page does lie below, so the address of the detail page goes unused.
  backOr('/pages/vip-subject/report')
  expect(stack()).toEqual(['/pages/vip-subject/report'])
  push('/pages/login/login')
  backOr('/pages/vip-subject/detail')
  expect(stack()).toEqual(['/pages/vip-subject/report'])
})

test('a second tap does nothing while the first tap’s action runs; after an error, taps work again', async () => {
  const { alone } = oneAtATime()
  let fail = (_: Error) => {}
  // The action starts within the call, so `busy` is set and `fail` assigned before the second tap.
  // It ends only when `fail` is called, and the `finally` in `alone` then frees the way for the
  // third.
  const first = alone(() => new Promise((_, reject) => (fail = reject)))
  expect(await alone(async () => 'second')).toBeUndefined()
  fail(new Error('broken'))
  await expect(first).rejects.toThrow('broken')
  expect(await alone(async () => 'third')).toBe('third')
})

test('a toast that replaces another one stays for its full time', async () => {
  const { toast } = await open()
  // Only now, as opening the page needs the real clock.
  vi.useFakeTimers()
  msg('first')
  vi.advanceTimersByTime(1000)
  msg('second')
  // The second toast has been up for 1400 ms. The first one's time ran out 500 ms into that and
  // must not have taken the second away; it goes at 1500 ms.
  vi.advanceTimersByTime(1400)
  expect(toast()).toBe('second')
  vi.advanceTimersByTime(100)
  expect(toast()).toBeUndefined()
})

test('unknown routes open nothing', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {})
  const { stack, toast } = await open()
  // `push` only warns on the console about an unknown route, while `openRoute`, which takes routes
  // without the leading slash, tells the user.
  push('/pages/nowhere/nowhere')
  expect(toast()).toBeUndefined()
  expect(warn).toHaveBeenCalledOnce()
  openRoute('pages/nowhere/nowhere')
  expect(toast()).toBe('页面暂未开放')
  expect(stack()).toEqual(['/pages/index/index'])
  // This route is a tab, so it takes the place of the home page instead of lying over it, and
  // keeps its query.
  openRoute('pages/me/me?a=1')
  expect(stack()).toEqual(['/pages/me/me?a=1'])
})

test('a page may open another page while it is still loading', async () => {
  // These run inside the `load` hook, before the page is shown. The page that opens the other one
  // is gone from the stack afterwards, and the detail page never gets its `show`.
  onLoadOf.detail = () => switchTab('/pages/study/study')
  onLoadOf.report = () => replace('/pages/login/login')
  const { settle, stack, events } = await open()
  push('/pages/vip-subject/detail')
  await settle()
  expect(stack()).toEqual(['/pages/study/study'])
  expect(events()).not.toContain('detail show')
  push('/pages/vip-subject/report')
  await settle()
  expect(stack()).toEqual(['/pages/study/study', '/pages/login/login'])
})

test('a page’s timer can open pages only while that page is on top, and stops when the page is closed', async () => {
  const { settle, stack } = await open('/pages/vip-subject/detail')
  vi.useFakeTimers()
  const detail = topPage()!
  const ticks = vi.fn()
  // Falls due while the login page lies on top, so its `push` is ignored. The repeating timer
  // keeps running under cover and ticks at 400 and 800 ms.
  detail.later(1000, () => push('/pages/vip-subject/report'))
  detail.every(400, ticks)
  push('/pages/login/login')
  vi.advanceTimersByTime(1000)
  expect(stack()).toEqual(['/pages/vip-subject/detail', '/pages/login/login'])
  expect(ticks).toHaveBeenCalledTimes(2)

  // This timer belongs to no page, so it outlives `relaunch` and closes the new login page. The
  // one set by `later` ends with the detail page, as does the repeating one, so the count stays at
  // 2.
  after(1000, () => back())
  detail.later(2000, ticks)
  relaunch('/pages/me/me')
  push('/pages/login/login')
  await settle()
  vi.advanceTimersByTime(5000)
  expect(stack()).toEqual(['/pages/me/me'])
  expect(ticks).toHaveBeenCalledTimes(2)
})
