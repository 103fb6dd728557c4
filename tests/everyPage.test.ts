/*
 * Puts whole tables of pages through the same trials: numbers sent as text, answers without data,
 * refused requests and a return after a night. Each test hands `open` a function that answers the
 * page's requests, often by way of a new sample server, and then reads what the page shows.
 * Console errors and unhandled rejections gather in `errors`, which is emptied before each test.
 * They fail a test only where it compares that list itself.
 */
import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { routes as table } from '@/config/routes'
import { hideToast } from '@/runtime/feedback'
import { createSampleServer } from '../server/sampleServer'
import { open, openFirst, pages, stopTime, userOf, webPages } from './openEveryPage'

// What every page must bear, whatever the server sends.

// It draws what a browser has laid out, and would go on after its page.
vi.mock('html2canvas-pro', () => ({ default: () => new Promise(() => {}) }))

const errors: string[] = []
const noteError = (error: unknown) => {
  errors.push(String(error instanceof Error ? error.stack : error).slice(0, 400))
}

beforeEach(() => {
  errors.length = 0
  process.on('unhandledRejection', noteError)
  vi.spyOn(console, 'error').mockImplementation(noteError)
})
afterEach(() => {
  process.off('unhandledRejection', noteError)
})

beforeAll(openFirst, 60_000)

test.each(pages)('$edition $url reads the same when numbers come as text', async page => {
  // The page is opened twice, one after the other. With a running clock, times on the screen could
  // differ for that reason alone.
  stopTime()
  const screen = async (numbersAsText: boolean) => {
    const server = await createSampleServer({ numbersAsText })
    const { root } = await open(page, server.fetch)
    // Cuts before each `<`, so a difference is reported as one tag with its text: `<b>1</b>`
    // becomes `<b>1` and `</b>`.
    return root.innerHTML.replace(/z-index: \d+/g, '').split(/(?=<)/)
  }
  const numbers = await screen(false)
  const texts = await screen(true)
  // Without a difference this is -1, and both lists give `undefined` there, so the next check
  // passes. Parts that only `numbers` has at its end are found by the length alone.
  const at = texts.findIndex((part, i) => part !== numbers[i])
  expect(texts[at]).toBe(numbers[at])
  expect(texts).toHaveLength(numbers.length)
})

const bare = [null, [], {}].map(data => JSON.stringify({ code: 1, msg: '', data }))

test.each(pages)('$edition $url bears answers without their record, and error pages', async page => {
  for (const state of [...bare, '<h1>Internal Server Error</h1>']) {
    // Makes a new response for each request, since a body can be read only once.
    const { root, text } = await open(page, () => new Response(state))
    expect(errors, state).toEqual([])
    expect(text().trim(), `${state}: something to read`).not.toBe('')
    expect(!!root.querySelector('[aria-label=返回], nav.bar'), `${state}: a way out`).toBe(true)
  }
})

/** How many answers the content of a page needs, where it isn't one. */
const neededAnswers: Record<string, number> = {
  'pages/course_share/course_share': 2,
  'pages/examination_mock/examination_mock': 2,
  'pages/free/testSite': 2,
  'pages/invite/index': 2,
  'pages/live/index': 2,
  'pages/serch2/serch2': 0,
}

const personal = new Set(table.filter(entry => entry.personal).map(entry => entry.route))
const publicPages = pages.filter(({ edition, route }) => edition === 'web' && !personal.has(route))

test.each(publicPages)('$url asks guests to sign in for its content alone', async page => {
  const { fetch } = await createSampleServer()
  const { token } = userOf(page.route)
  const asked = new Set<string>()

  /** Where a visitor ends who has no account, though all is answered but for one path. */
  async function visit(refused?: string) {
    // Adds a valid token to the guest's requests, so that the server answers them all as for a
    // signed-in user. The refused path is then the only possible reason for a sign-in.
    const answer = (request: Request) => {
      const { pathname } = new URL(request.url)
      asked.add(pathname)
      if (pathname === refused) return Response.json({ code: 401, msg: '', data: null })
      const headers = new Headers(request.headers)
      for (const name of ['authorization', 'wxtoken']) headers.set(name, token)
      return fetch(new Request(request, { headers }))
    }
    return (await open(page, answer, { user: null })).stack().at(-1)
  }

  const count = neededAnswers[page.route] ?? 1
  // Refuses nothing and serves to collect the paths the page asks for. If there are no more than
  // `count`, the limit can't be exceeded.
  await visit()
  if (asked.size <= count) return
  const needed = []
  // Loops over a copy, because each visit can add paths to `asked`.
  for (const path of [...asked]) if ((await visit(path)) === '/pages/login/login') needed.push(path)
  // With a `count` of 1 and `/a` and `/b` needed, `/b` is left and named in the failure.
  expect(needed.slice(count)).toEqual([])
})

test.each(webPages)('$url stays as it was left when the user comes back the next morning', async page => {
  const { fetch } = await createSampleServer()
  let isSignedOut = false
  const { root, stack, dialog, toast, settle, text } = await open(page, request =>
    isSignedOut ? Response.json({ code: 401, msg: '请先登录', data: null }) : fetch(request),
  )
  const fields = () => [...root.querySelectorAll<HTMLInputElement>('input:not([type=file]), textarea')]
  for (const field of fields().filter(field =>
    field.matches(':not([type=checkbox], :disabled, [readonly])'),
  )) {
    field.value = '1'
    // Setting a value by script fires no event, so without this one the page wouldn't learn of the
    // input.
    field.dispatchEvent(new Event('input'))
  }
  await settle()
  const shown = () => [stack(), dialog(), text().includes('加载失败'), fields().map(({ value }) => value)]
  const before = shown()
  // Clears what opening and typing have caused, so that the final check concerns the nights alone.
  hideToast()
  errors.length = 0

  let night = 0
  // Keeps the real function, as the replacement would otherwise call itself. Time then jumps ahead
  // by 10 hours in the first round and 20 in the second.
  const { now } = Date
  vi.spyOn(Date, 'now').mockImplementation(() => now() + night * 10 * 3_600_000)
  // Assigns the variable that the answering function reads: the page first wakes up signed out,
  // then signed in again.
  for (isSignedOut of [true, false]) {
    night++
    document.dispatchEvent(new Event('visibilitychange'))
    // An answer can set off further work in the page, so timers and requests get several rounds to
    // finish.
    for (let i = 0; i < 3; i++) {
      await new Promise(resolve => setTimeout(resolve))
      await settle()
    }
    expect(shown()).toEqual(before)
    expect([toast(), errors]).toEqual([undefined, []])
  }
})
