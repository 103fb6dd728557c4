/*
 * Checks how content is loaded, renewed and retried, mostly by mounting small components at the
 * paths of pages and deciding by hand how their requests are answered. The components call the
 * loading functions during setup and may hand the result out through an outer variable, so that a
 * test can act on it directly. The tests then drive the app by moving between pages, changing the
 * clock or sending browser events.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { defineComponent, h, ref } from 'vue'
import { back, push } from '@/runtime/stack'
import { held } from '../../tests/held'
import { emptyPages, openPage } from '../../tests/openPage'
import { $http, $quiet, type Http } from './api'
import { type Reload, useAside, useReload, useWayOut } from './reload'

afterEach(() => vi.useRealTimers())

test('an answer that is out of date is ignored, and after a failed request the content stays on screen', async () => {
  const late = held<string | undefined>()
  let load!: Reload
  const Shown = defineComponent(() => {
    const shown = ref('nothing')
    load = useReload<string>(late.answer, answer => {
      if (answer === 'odd') throw new TypeError('no such field')
      shown.value = answer
    })
    return () => h('p', `${shown.value}, ${load.state}`)
  })
  const page = await openPage('/pages/index/index', {
    pages: {
      './pages/index/index.vue': async () => ({ default: Shown }),
      './pages/me/medal.vue': async () => ({ default: { render: () => null } }),
    },
  })
  const answer = async (place: number, text?: string) => {
    // `place` counts the requests from 0 in the order in which they were sent, so a test can
    // answer a newer one before an older one.
    late.waiting[place]!(text)
    await page.settle()
    return page.text()
  }
  const comeBack = async () => {
    push('/pages/me/medal')
    await page.settle()
    back()
    await page.settle()
  }

  // Before any content has loaded, `touch` returns at once. If it made request 0 out of date here,
  // the answer would be ignored and the state would stay "loading".
  load.touch()
  expect(await answer(0)).toContain('nothing, failed')
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  load.reload()
  // 'odd' makes `take` throw. `ask` sets "loaded" only after `take` has returned, so the state is
  // still "loading" and becomes "failed".
  expect(await answer(1, 'odd')).toContain('nothing, failed')
  expect(error).toHaveBeenCalledOnce()
  const hasCome = load.reload()
  await page.settle()
  expect(page.text()).toContain('nothing, loading')
  // Request 2 is still open and nothing is loaded, so coming back sends request 3. That makes 2
  // out of date, and `hasCome`, promised for 2, resolves with the outcome of 3.
  await comeBack()
  expect(await answer(3, 'second')).toContain('second, loaded')
  expect(await answer(2, 'first')).toContain('second')
  expect(await hasCome, 'the newer one').toBe(true)
  await comeBack()
  expect(await answer(4)).toContain('second, loaded')
  await comeBack()
  // Request 5 is under way here. `touch` raises `latest` past it, so 'late' is dropped.
  load.touch()
  expect(await answer(5, 'late')).toContain('second')
})

test('the dialog about the network closes once the page has loaded after all', async () => {
  const answers: Record<string, unknown> = { 'base/problem': 'offline' }
  const { dialog, tap, text } = await openPage('/pages/me/help_center', { answers })
  expect(dialog()?.title).toBe('出错啦！')
  answers['base/problem'] = { tops: [{ id: 5, name: '怎么退款' }], lists: [] }
  // The test doesn't tap the dialog's own button, so it is the successful load that closes it.
  await tap('加载失败，点击重试')
  expect([dialog(), text().includes('怎么退款')]).toEqual([undefined, true])
})

test('after some minutes away, a page gets new content, unless the user changes something while it loads', async () => {
  // The test starts at noon: if it ran past midnight, the new day alone would make the page load again.
  vi.useFakeTimers({ now: new Date().setHours(12) })
  const asked: [name: string, answer: (answer?: string) => void][] = []
  const taken: string[] = []
  const Shown = defineComponent(() => {
    const ask = (name: string) => () =>
      new Promise<string | undefined>(resolve => asked.push([name, resolve]))
    const take = (answer: string, isRenewal: boolean) => taken.push(`${answer} ${isRenewal}`)
    useReload(ask('each time'), take)
    useReload(ask('once'), take, { once: true })
    useReload(ask('begun'), take, { once: true, renews: () => false })
    return () => null
  })
  const { settle } = await openPage('/pages/me/medal', {
    pages: {
      './pages/me/medal.vue': async () => ({ default: Shown }),
      './pages/me/fork.vue': async () => ({ default: { render: () => null } }),
    },
  })
  const answerAll = async () => {
    const names = asked.map(([name]) => name)
    for (const [name, answer] of asked.splice(0)) answer(name)
    await settle()
    return names
  }
  const sleep = async (minutes: number) => {
    vi.setSystemTime(Date.now() + minutes * 60_000)
    document.dispatchEvent(new Event('visibilitychange'))
    await settle()
  }
  expect(await answerAll()).toEqual(['once', 'begun', 'each time'])
  expect(taken.splice(0)).toEqual(['once false', 'begun false', 'each time false'])

  await sleep(4)
  expect(asked).toEqual([])
  await sleep(6)
  // The user likes something while the page loads again. The answers may lack this change, so the page ignores them.
  await $http('a/like', {}, { type: 'post' })
  // The watchers of `visits` run in the order of the `useReload` calls. 'begun' is missing because
  // it has loaded and its `renews` returns false.
  expect(await answerAll()).toEqual(['each time', 'once'])
  expect(taken).toEqual([])
  await sleep(6)
  expect(await answerAll()).toEqual(['each time', 'once'])
  expect(taken.splice(0)).toEqual(['each time true', 'once true'])

  push('/pages/me/fork')
  await settle()
  // From noon, 4 + 6 + 6 + 600 minutes lead to about 22:16, still the same day. Another page is on
  // top, so nothing loads until the user comes back.
  await sleep(600)
  expect(asked).toEqual([])
  back()
  await settle()
  expect((await answerAll()).sort()).toEqual(['each time', 'once'])
  await sleep(24 * 60)
  expect(await answerAll(), 'the next day').toEqual(['each time', 'once'])
})

test('content that is never renewed is still requested again if it failed to load', async () => {
  const asked: boolean[] = []
  const Shown = defineComponent(() => {
    const ask = async (request: Http) => {
      asked.push(request === $quiet)
      return asked.length > 2 ? 'questions' : undefined
    }
    useReload(ask, () => {}, { once: true, renews: false })
    return () => null
  })
  const { settle } = await openPage('/pages/me/medal', {
    pages: { './pages/me/medal.vue': async () => ({ default: Shown }) },
  })
  // The first load and the first 'online' fail, the second 'online' brings the content, and the
  // last two send nothing, because `renews: false` holds once the state is "loaded".
  for (let i = 0; i < 4; i++) {
    dispatchEvent(new Event('online'))
    await settle()
  }
  expect(asked).toEqual([false, true, true])
})

test('if data that only accompanies a page is missing, a retry or a tap that needs it loads it again', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const asked: boolean[] = []
  const outcomes: (boolean | 'unreadable')[] = [false, 'unreadable', false, true]
  let need!: () => Promise<boolean>
  const Shown = defineComponent(() => {
    need = useAside(async request => {
      asked.push(request === $quiet)
      const outcome = outcomes[asked.length - 1]!
      if (outcome === 'unreadable') throw new TypeError('no such field')
      return outcome
    })
    return () => null
  })
  const { top } = await openPage('/pages/me/medal', {
    pages: { './pages/me/medal.vue': async () => ({ default: Shown }) },
  })
  // The request made at setup takes the first outcome, this retry the second. Calls queue behind
  // each other, so the taps below get the third and fourth outcomes, and the last tap reuses the
  // success without a request.
  top().run('retry', false)
  expect([await need(), await need(), await need()]).toEqual([false, true, true])
  expect(asked).toEqual([true, true, false, false])
})

test('a page that the server refuses closes after a while, unless the user tries again before that', async () => {
  vi.useFakeTimers()
  let load!: Reload
  const Shown = defineComponent(() => {
    const leave = useWayOut()
    let isRefused = true
    load = useReload<string>(
      async () => {
        if (!isRefused) return 'there'
        isRefused = false
        leave()
        return undefined
      },
      () => {},
      { once: true },
    )
    return () => null
  })
  const home = '/pages/index/index'
  const { settle, stack } = await openPage(home, {
    pages: { ...emptyPages, './pages/me/medal.vue': async () => ({ default: Shown }) },
  })
  for (const triesAgain of [true, false]) {
    push('/pages/me/medal')
    await settle()
    // `reload` runs the page's retry functions before it calls `load`, and this cancels the
    // pending departure. Without it, the default delay of 1500 ms runs out and the stack shrinks
    // from 2 to 1.
    if (triesAgain) load.reload()
    await vi.advanceTimersByTimeAsync(1500)
    expect(stack().length).toBe(triesAgain ? 2 : 1)
    if (triesAgain) back()
    await settle()
  }
})
