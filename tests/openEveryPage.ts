import { vi } from 'vitest'
import type { Edition } from '@/config/edition'
import { pageFiles } from '@/pageFiles'
import { sampleUser, userRecord, users } from '../server/users'
import { emptyPages, openPage } from './openPage'
import { routeQueries, routeUsers } from './routeQueries'

// What tests of every page there is have in common.

const routes = Object.keys(pageFiles)
  .map(file => file.slice('./'.length, -'.vue'.length))
  .filter(route => route !== 'pages/test/test')

export const pages = (['app', 'web'] as Edition[]).flatMap(edition =>
  routes.map(route => ({ edition, route, url: `/${route}${routeQueries[route] ?? ''}` })),
)

export const webPages = pages.filter(({ edition }) => edition === 'web')

/** Whom the sample server shows most of the page. */
export const userOf = (route: string) => users.find(({ token }) => token === routeUsers[route]) ?? sampleUser

export type OpenedPage = Awaited<ReturnType<typeof openPage>>

/** Lets all arrive that a page asks for, one thing after another. */
export async function settleAll(page: OpenedPage, rounds = 5) {
  for (let i = 0; i < rounds; i++) {
    await new Promise(resolve => setTimeout(resolve))
    await vi.dynamicImportSettled()
    await page.settle()
  }
}

/** `alone`: what it leads to stays empty. */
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
  const page = await openPage(url, { edition, user, server, pages: files })
  await settleAll(page)
  return page
}

/** The first page brings everybody's code along, which takes its time. */
export const openFirst = () => open(pages[0]!, () => Response.json({ code: 1, data: null }))

/** For screens that are compared. */
export function stopTime() {
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
}
