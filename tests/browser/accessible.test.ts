import { readFile } from 'node:fs/promises'
import { createRequire } from 'node:module'
import type { AxeResults } from 'axe-core'
import { expect, test } from 'vitest'
import { sampleUser, userRecord } from '../../server/users'
import { shells } from '../../src/config/shells'
import { routeQueries, routeUsers } from '../routeQueries'
import { context, origin } from './phone'

const routes = Object.keys(import.meta.glob('../../src/pages/**/[a-z]*.vue')).map(file =>
  file.slice('../../src/'.length, -'.vue'.length),
)

/** Pale, but laid down; on white, or white on them. */
const prescribed = {
  /** prices, tabs and main buttons */
  pink: '#ff83a8',
  /** controls that are inactive or counting down */
  grey: '#999999',
  /** the tab of a video course */
  blue: '#5e8bff',
}
const isPrescribed = (...colours: string[]) =>
  colours.includes('#ffffff') && Object.values(prescribed).some(colour => colours.includes(colour))

/** No list waits for rows, and nothing fades in any more. */
const isSettled = () =>
  !document.querySelector('.van-list[aria-busy="true"]') &&
  document.getAnimations().every(({ playState, effect }) => {
    const isEndless = effect?.getComputedTiming().endTime === Number.POSITIVE_INFINITY
    return playState !== 'running' || isEndless
  })

test('every page can be read and heard', async () => {
  const axe = await readFile(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8')
  await context.addInitScript(
    user => localStorage.setItem('web:user', user),
    JSON.stringify(userRecord(sampleUser)),
  )
  const left = [...routes]
  const faults: string[] = []

  async function checkPages() {
    const page = await context.newPage()
    for (let route = left.shift(); route; route = left.shift()) {
      // What the app shows in a frame is looked at by itself.
      const edition = route in shells ? '' : 'app/'
      // All tabs share one storage, with the sample user in it.
      await page.setExtraHTTPHeaders(routeUsers[route] ? { authorization: routeUsers[route] } : {})
      // Another address before the "#" starts the app anew, which takes a third of the time of a new tab.
      await page.goto(`${origin}/${edition}?${route}#/${route}${routeQueries[route] ?? ''}`)
      await page.waitForLoadState('networkidle')
      await page.waitForFunction(isSettled).catch(() => faults.push(`${route}: never settles`))
      // Without a result, which would be the whole library.
      await page.evaluate(`${axe};0`)
      const { violations } = await page.evaluate<AxeResults>(
        'axe.run({ resultTypes: ["violations"], preload: false })',
      )
      for (const { id, impact, nodes } of violations) {
        if (impact !== 'serious' && impact !== 'critical') continue
        for (const { html, any } of nodes) {
          const { fgColor, bgColor } = any[0]?.data ?? {}
          if (isPrescribed(fgColor, bgColor)) continue
          faults.push(`${route}: ${id} ${fgColor ? `${fgColor} on ${bgColor} ` : ''}${html}`)
        }
      }
    }
  }
  await Promise.all(Array.from({ length: 8 }, checkPages))
  expect(faults).toEqual([])
}, 400_000)
