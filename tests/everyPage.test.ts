import { afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import type { Edition } from '@/config/edition'
import { createSampleServer } from '../server/sampleServer'
import { sampleUser, userRecord, users } from '../server/users'
import { openPage } from './openPage'
import { routeQueries, routeUsers } from './routeQueries'

// What every page must bear, whatever the server sends.

// It draws what a browser has laid out, and would go on after its page.
vi.mock('html2canvas-pro', () => ({ default: () => new Promise(() => {}) }))

const routes = Object.keys(import.meta.glob('../src/pages/**/[a-z]*.vue'))
  .map(file => file.slice('../src/'.length, -'.vue'.length))
  .filter(route => route !== 'pages/test/test')

const pages = (['app', 'web'] as Edition[]).flatMap(edition =>
  routes.map(route => ({ edition, route, url: `/${route}${routeQueries[route] ?? ''}` })),
)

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

async function open({ edition, route, url }: (typeof pages)[number], server: (request: Request) => any) {
  const user = users.find(({ token }) => token === routeUsers[route]) ?? sampleUser
  const page = await openPage(url, { edition, user: userRecord(user), server })
  for (let i = 0; i < 5; i++) {
    await new Promise(resolve => setTimeout(resolve))
    await vi.dynamicImportSettled()
    await page.settle()
  }
  return page
}

// The first page brings everybody's code along, which takes its time.
beforeAll(() => open(pages[0]!, () => Response.json({ code: 1, data: null })), 60_000)

test.each(pages)('$edition $url reads the same when numbers come as text', async page => {
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  const screen = async (numbersAsText: boolean) => {
    const server = await createSampleServer({ numbersAsText })
    const { root } = await open(page, server.fetch)
    return root.innerHTML.replace(/z-index: \d+/g, '').split(/(?=<)/)
  }
  const numbers = await screen(false)
  const texts = await screen(true)
  const at = texts.findIndex((part, i) => part !== numbers[i])
  expect(texts[at]).toBe(numbers[at])
  expect(texts).toHaveLength(numbers.length)
})

test.each(pages)('$edition $url bears answers without their record', async page => {
  for (const data of [null, [], {}]) {
    const { root, text } = await open(page, () => Response.json({ code: 1, msg: '', data }))
    const state = JSON.stringify(data)
    expect(errors, state).toEqual([])
    expect(text().trim(), `${state}: something to read`).not.toBe('')
    expect(!!root.querySelector('[aria-label=返回], nav.bar'), `${state}: a way out`).toBe(true)
  }
})
