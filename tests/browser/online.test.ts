/*
 * Puts a small server in front of the sample server. It adds the guide's headers to each response
 * and passes the request on, so the browser enforces the content security policy on a real build.
 * Whatever the browser refuses ends up in `blocked`, which is emptied before each test. Tests of
 * normal use expect it to stay empty, while the last test provokes an entry.
 */
import { readFileSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { buildBy } from '../../scripts/buildBy'
import { answerDrawing } from '../../server/respond'
import { serveSample } from '../../server/serve'
import { context, onTop, page, signIn, tap } from './phone'

// Builds the app as users get it, with the settings in docs/online.md, and serves it with the headers of that guide.

const guide = readFileSync('docs/online.md', 'utf8')

/**
 * The response headers that the web server settings in docs/online.md add: for each a pattern for the paths, a name
 * and a value.
 */
const headers = [...guide.matchAll(/\n {2}location (?:\^?~ )?(\S+) \{\n(.*?)\n {2}\}/gs)].flatMap(
  ([, paths, lines]) =>
    [...lines!.matchAll(/add_header (\S+) "(.*)"/g)].map(
      ([, name, value]) => [new RegExp(paths!), name!, value!] as const,
    ),
)

/** The settings for the build from docs/online.md, with addresses on this machine in place of the example hosts. */
const settingsFor = (hosts: Record<string, string>) =>
  Object.fromEntries(
    [...guide.matchAll(/^(VITE_\w+)=(.*)$/gm)].map(([, name, value]) => [
      name!,
      value!.replace(/https:\/\/\w+\.example\.com/g, host => hosts[host]!),
    ]),
  )

let app: Awaited<ReturnType<typeof buildBy>>
/**
 * This is the address of the server below, not the `origin` that phone.ts exports. Hence the tests
 * call `page.goto` with full addresses instead of using `open`.
 */
let origin: string
/**
 * Does nothing until the servers run, so that `afterAll` can call it even if the setup failed
 * early.
 */
let close = async () => {}

beforeAll(async () => {
  const server = createServer((request, response) => {
    // The patterns are tested against the path of a file: `/app/?a=1` becomes `/app/index.html`.
    const path = request.url!.replace(/\?.*/, '').replace(/\/$/, '/index.html')
    for (const [paths, name, value] of headers) if (paths.test(path)) response.setHeader(name, value)
    // The headers were chosen by the full path. The sample server gets the path without the
    // prefix: `/server/files/a.svg` turns into `/files/a.svg`.
    request.url = request.url!.replace(/^\/server\//, '/')
    // `sample` is declared further down. This works as long as no request arrives before that line
    // has run.
    sample.listener(request, response)
  })
  // Port 0 lets the system pick a free port. The server has to listen before the build, because
  // the build's settings contain the port.
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as AddressInfo
  origin = `http://127.0.0.1:${port}`
  const settings = settingsFor({
    'https://www.example.com': origin,
    'https://api.example.com': `http://localhost:${port}`,
    'https://files.example.com': `${origin}/files`,
  })
  app = await buildBy({ ...settings, VITE_SIMULATOR: 'false' })
  const sample = await serveSample({ root: app.root })
  close = async () => {
    await sample.close()
    // Connections that the browser keeps open would delay the closing of the server.
    server.closeAllConnections()
    server.close()
  }
})
afterAll(async () => {
  await close()
  await app?.remove()
})

let blocked: string[] = []

beforeEach(async () => {
  blocked = []
  await signIn('web')
  await context.exposeFunction('tellBlocked', (what: string) => blocked.push(what))
  await context.addInitScript(`
    addEventListener('securitypolicyviolation', ({ effectiveDirective, blockedURI }) =>
      tellBlocked(effectiveDirective + ' ' + blockedURI))
  `)
  // The browser blocks inline scripts whose hash isn't in docs/online.md. Its message contains the hash to add there.
  context.on('console', message => {
    if (/'sha256-/.test(message.text())) blocked.push(message.text())
  })
})

test('both editions work with the headers in docs/online.md', async () => {
  const answer = await page.goto(`${origin}/#/pages/course_purchase/course?id=104`)
  expect(answer!.headers()).toMatchObject({
    'cache-control': 'no-cache',
    'content-security-policy': expect.stringContaining('script-src'),
  })
  await onTop('立即抢').waitFor()

  const link = encodeURIComponent(`${origin}/#/pages/order/order_list`)
  await page.goto(`${origin}/static/html/redirect.html?app3Redirect=${link}`)
  await page.waitForURL('**/#/pages/order/order_list')

  await page.goto(`${origin}/app/#/pages/index/index?navName=每日一练`)
  await page.locator('.start').tap()
  await page.frameLocator('iframe').locator('.slide .options button').first().waitFor()

  await page.goto(`${origin}/app/#/pages/books_index/books_index?id=301`)
  // The new address differs from the last one only after the "#", so `goto` doesn't load the
  // document again. The reload does.
  await page.reload()
  await tap('高频考点全书（打印版）')
  await page.frameLocator('iframe').locator('.sheet canvas').first().waitFor()
  expect(blocked).toEqual([])
})

test('the phone app and the web edition show the agreements, which have a site of their own', async () => {
  await context.addInitScript(() => localStorage.clear())
  await page.goto(`${origin}/app/#/pages/login/login`)
  await tap('《用户协议》')
  await page.frameLocator('iframe').getByRole('heading', { name: '用户协议' }).waitFor()
  await page.goto(`${origin}/#/pages/login/login`)
  await tap('《隐私政策》')
  await page.getByRole('heading', { name: '隐私政策' }).waitFor()
  expect(blocked).toEqual([])
})

test('version.json names the version that the app reports', async () => {
  // The wait starts before the page is opened and is awaited later. Otherwise the request could be
  // over before anyone listens for it.
  const asked = page.waitForRequest('**/version/index')
  await page.goto(`${origin}/app/`)
  const { version_no } = (await asked).postDataJSON()
  const file = await context.request.get(`${origin}/version.json`)
  expect(await file.json()).toEqual({ name: version_no, code: expect.any(Number) })
})

test('inline scripts and scripts in uploaded pictures don’t run', async () => {
  await page.goto(`${origin}/`)
  await page.evaluate(() => {
    document.body.append(
      Object.assign(document.createElement('script'), { textContent: 'window.ran = true' }),
    )
  })
  // Once the refusal is reported, the browser has dealt with the script. Only then does an
  // undefined `window.ran` prove that it didn't run.
  await expect.poll(() => blocked).toContain('script-src-elem inline')
  expect(await page.evaluate('window.ran')).toBeUndefined()

  answerDrawing(
    'files/uploaded/script.svg',
    () =>
      `<svg xmlns="http://www.w3.org/2000/svg"><script>document.documentElement.id = 'ran'</script></svg>`,
  )
  // The picture is opened as a document of its own, because browsers don't run scripts of an SVG
  // in an image element anyway.
  await page.goto(`${origin}/server/files/uploaded/script.svg`)
  expect(await page.locator('svg').getAttribute('id')).toBeNull()
})
