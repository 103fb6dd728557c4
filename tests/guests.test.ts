import { expect, test } from 'vitest'
import { routes as table } from '@/config/routes'
import { createSampleServer } from '../server/sampleServer'
import { open, userOf, webPages } from './openEveryPage'

/** By route, how many requests a page needs for its content. Pages that aren't listed need one. */
const neededAnswers: Record<string, number> = {
  'pages/course_share/course_share': 2,
  'pages/examination_mock/examination_mock': 2,
  'pages/free/testSite': 2,
  'pages/invite/index': 2,
  'pages/live/index': 2,
  'pages/serch2/serch2': 0,
}

const personal = new Set(table.filter(entry => entry.personal).map(entry => entry.route))
const publicPages = webPages.filter(({ route }) => !personal.has(route))

test.each(publicPages)('$url sends guests to the login only if its main content needs it', async page => {
  const { fetch } = await createSampleServer()
  const { token } = userOf(page.route)
  const asked = new Set<string>()

  /**
   * Opens the page as a guest, and returns the address of the page on which the guest ends up. The server refuses
   * requests to the path `refused` and answers all others.
   */
  async function visit(refused?: string) {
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
  await visit()
  if (asked.size <= count) return
  const needed = []
  for (const path of [...asked]) if ((await visit(path)) === '/pages/login/login') needed.push(path)
  expect(needed.slice(count)).toEqual([])
})
