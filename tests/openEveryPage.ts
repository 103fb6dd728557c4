import { afterEach, beforeAll, beforeEach, expect, vi } from 'vitest'
import type { Edition } from '@/config/edition'
import { pageFiles } from '@/pageFiles'
import { sampleUser, userRecord, users } from '../server/users'
import { emptyPages, openPage } from './openPage'
import { routeQueries, routeUsers, signingUp } from './routeQueries'

// Helpers for tests that open every page of the app.

// Replaces the modules that draw on a canvas, as the simulated document of these tests can't do that.
vi.mock('html2canvas-pro', () => ({ default: () => new Promise(() => {}) }))
vi.mock('@/components/poster/drawPoster', () => ({
  drawPoster: async () => '/poster.jpg',
  paintBoard: async () => true,
  pictureOf: () => '/poster.jpg',
}))
vi.mock('qrcode', () => {
  const toDataURL = async (text: string) => `/qr/${text}`
  return { default: { toDataURL }, toDataURL }
})

const routes = Object.keys(pageFiles)
  .map(file => file.slice('./'.length, -'.vue'.length))
  .filter(route => route !== 'pages/test/test')

export const pages = (['app', 'web'] as Edition[]).flatMap(edition =>
  routes.map(route => ({ edition, route, url: `/${route}${routeQueries[route] ?? ''}` })),
)

export const webPages = pages.filter(({ edition }) => edition === 'web')

/** The sample user who is signed in when the tests open a page: the one to whom this page shows the most content. */
export const userOf = (route: string) => users.find(({ token }) => token === routeUsers[route]) ?? sampleUser

export type OpenedPage = Awaited<ReturnType<typeof openPage>>

/**
 * Waits until everything that a page loads has arrived, including what it requests only after the answer to another
 * request.
 */
export async function settleAll(page: OpenedPage, rounds = 5) {
  for (let i = 0; i < rounds; i++) {
    // Waits for code that the page imports. Even if there is none, this takes long enough for due timers to run.
    await vi.dynamicImportSettled()
    await page.settle()
  }
}

/**
 * Opens a page and waits until it has loaded. `alone`: for tests that look only at this page. All others then stay
 * empty, even if a tap opens them.
 */
export async function open(
  { edition, route, url }: (typeof pages)[number],
  server: (request: Request) => any,
  {
    user = userRecord(userOf(route)),
    alone = false,
  }: { user?: Record<string, unknown> | null; alone?: boolean } = {},
) {
  const file = `./${route}.vue`
  const files = alone ? { ...emptyPages, [file]: pageFiles[file]! } : undefined
  const page = await openPage(url, { edition, user, server, pages: files, storage: signingUp })
  await settleAll(page)
  return page
}

// Opens a page before the tests, to load the code that all pages share.
beforeAll(() => open(pages[0]!, () => Response.json({ code: 1, data: null })), 60_000)

/** Freezes the time and random numbers, so that two screens can be compared. */
export function stopTime() {
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
}

/** The HTML on screen, split before each tag, without attributes that depend on what had the focus before. */
export const markup = ({ root }: OpenedPage) =>
  root.innerHTML.replace(/z-index: \d+| tabindex="-1"/g, '').split(/(?=<)/)

/**
 * The HTML on screen after half a second of fake time. All pages are then at the same point of their timers, however
 * busy the machine is, and can be compared.
 */
export async function markupAtRest(page: OpenedPage) {
  await vi.advanceTimersByTimeAsync(500)
  await settleAll(page)
  return markup(page)
}

/**
 * Compares the HTML of two screens. A failure shows only the first part that differs, because the whole is too long to
 * read.
 */
export function expectSame(now: string[], before: string[]) {
  const at = now.findIndex((part, i) => part !== before[i])
  expect(now[at]).toBe(before[at])
  expect(now).toHaveLength(before.length)
}

const ownClass = ({ className }: Element) => className.replace(/\bvan-\S+/g, '').trim()

/** A name by which a control is found again when the page is opened anew. All rows of a list share one name. */
export function nameOf(control: Element) {
  const picture = control.querySelector('img')
  const text = control.textContent!.replace(/[\d.]+/g, '').trim() || picture?.alt || ''
  const isRow = text.length > 4 && (picture || control.closest('li'))
  const place = control.closest('li > button') ? control.closest('ul, ol') : control.parentElement
  return [
    place && ownClass(place),
    ownClass(control),
    control.querySelector('.van-icon')?.className,
    control.getAttribute('aria-label') ?? (isRow ? '' : text),
  ].join('|')
}

/** Collects uncaught errors and those in the console. The list is emptied before each test of the file. */
export function watchErrors() {
  const errors: string[] = []
  const note = (error: unknown) => {
    errors.push(String(error instanceof Error ? error.stack : error).slice(0, 400))
  }
  beforeEach(() => {
    errors.length = 0
    process.on('unhandledRejection', note)
    vi.spyOn(console, 'error').mockImplementation(note)
  })
  afterEach(() => {
    process.off('unhandledRejection', note)
  })
  return errors
}
