/*
 * Opens one route in a phone-sized Chromium and saves a picture of it. The sample server runs in
 * development mode with a cache folder made for this run, and the chosen user's record is in
 * localStorage before the page's own scripts start. The taps follow in the order given, each after
 * the page has settled from the step before. Meanwhile, the page's errors and warnings are
 * printed. At the end, the browser closes before the server, and the cache folder goes last.
 */
import { mkdir, mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { dirname, join } from 'node:path'
import { parseArgs } from 'node:util'
import { openSample } from '../server/serve'
import { userRecord, users } from '../server/users'
import { launchBrowser, phone } from './browser'

const { values: options, positionals } = parseArgs({
  allowPositionals: true,
  options: {
    edition: { type: 'string', default: 'app' },
    user: { type: 'string', default: 'sample' },
    tap: { type: 'string', multiple: true, default: [] },
    wait: { type: 'string', default: '300' },
    full: { type: 'boolean', default: false },
    out: { type: 'string' },
    help: { type: 'boolean' },
  },
})
const [url] = positionals
if (!url || options.help) {
  console.log(`npm run shot -- '/pages/me/me' [options]     a picture of a route at 390 × 844

  --edition app|web         app
  --user sample|new|guest   sample; first, second, third and trial are members
  --tap TEXT                taps what shows the text (or a selector); may stand several times
  --wait MS                 after loading and after each tap: 300
  --full                    as high as the page's content
  --out FILE                .shots/<route>-<edition>.png`)
  process.exit(options.help ? 0 : 1)
}

const cacheDir = await mkdtemp(join(tmpdir(), 'shot-'))
const { origin, close } = await openSample({ dev: true, cacheDir })

const browser = await launchBrowser()
const context = await browser.newContext({
  viewport: phone,
  deviceScaleFactor: 2,
  hasTouch: true,
  isMobile: true,
})
/**
 * If no user has this token, the record below is an empty string and nothing is stored.
 */
const user = users.find(({ token }) => token === `${options.user}-user`)
await context.addInitScript(
  ([edition, record]) => {
    // This script runs again at each load, and in frames too. A record that is already there
    // stays, so a reload doesn't undo what the app has changed in it.
    if (window === window.top && record && !localStorage.getItem(`${edition}:user`))
      localStorage.setItem(`${edition}:user`, record)
  },
  [options.edition, user ? JSON.stringify(userRecord(user)) : ''],
)
const page = await context.newPage()
const harmless = /WebSocket|allow-scripts and allow-same-origin/
page.on('console', message => {
  if (['error', 'warning'].includes(message.type()) && !harmless.test(message.text()))
    console.log(`console: ${message.text()} ${message.location().url}`)
})
page.on('pageerror', error => harmless.test(error.message) || console.log(`error: ${error.stack}`))

const settle = async () => {
  await page.waitForLoadState('networkidle')
  await page.waitForTimeout(Number(options.wait))
}

await page.goto(`${origin}/${options.edition === 'app' ? 'app/' : ''}#${url}`)
await settle()
for (const target of options.tap) {
  // Only a leading `.`, `#` or `[` marks a selector; `button` would be looked up as text.
  const isSelector = /^[.#[]/.test(target)
  await (isSelector ? page.locator(target) : page.getByText(target))
    .filter({ visible: true })
    .first()
    .tap({ timeout: 5000 })
  await settle()
}
if (options.full) {
  // Without a `.scroller` this gives -Infinity, so the height below stays at 844.
  const height = await page.evaluate(() =>
    Math.max(...[...document.querySelectorAll('.scroller')].map(box => box.scrollHeight + 60)),
  )
  await page.setViewportSize({ width: phone.width, height: Math.max(phone.height, Math.min(height, 6000)) })
  await settle()
}

/**
 * `/pages/me/me?id=1` becomes `me-me`, and by default the picture is `.shots/me-me-app.png`.
 */
const name = url
  .split('?')[0]!
  .replace(/^\/?(pages\/)?/, '')
  .replaceAll('/', '-')
const out = options.out ?? `.shots/${name}-${options.edition}.png`
await mkdir(dirname(out), { recursive: true })
await page.screenshot({ path: out })
console.log(`${out}  ${page.url().replace(origin, '')}`)

await browser.close()
await close()
await rm(cacheDir, { recursive: true, force: true })
process.exit(0)
