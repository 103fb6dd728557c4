import './timeZone'
import { readdir } from 'node:fs/promises'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { type Context, Hono } from 'hono'
import { bodyLimit } from 'hono/body-limit'
import { cors } from 'hono/cors'
import { endMembership } from './data/memberships'
import { drawPicture, drawQr, paintQr } from './pictures'
import { type Audience, answerers, type Call, type Envelope, emptyAsNull, refuse, startAnew } from './respond'
import { guestUser, users } from './users'

async function loadFamilies() {
  const families = join(import.meta.dirname, 'families')
  for (const file of await readdir(families, { recursive: true })) {
    if (/^(\w+\/)?\w+\.ts$/.test(file)) await import(pathToFileURL(join(families, file)).href)
  }
}
let loaded: Promise<void> | undefined

const largestBody = 10_000_000

/** How many of the app's requests the log keeps, and how many characters of each text in a request. */
const longestLog = 10_000
const longestText = 1000

interface LoggedCall {
  path: string
  method: string
  fields: Record<string, unknown>
}

function turnedAway(audience: Audience, { user, guest, request }: Call): Envelope | undefined {
  if (audience === 'guest') return undefined
  if (guest && request.headers.get('authorization')) return refuse('登录已失效，请重新登录', 203)
  if (guest) return refuse('请先登录', 401)
  if (audience !== 'user' && !user.mobile) return refuse('请先绑定手机号', 204)
  if (audience === 'subject' && !user.subject) return refuse('请先选择科目', 301)
  return undefined
}

const asText = (_: string, part: unknown) => (typeof part === 'number' ? String(part) : part)

/** Shortens long texts in the log, like the encoded data of an uploaded picture. */
const asLogged = (fields: LoggedCall['fields']) =>
  JSON.parse(
    JSON.stringify(fields, (_, part) => (typeof part === 'string' ? part.slice(0, longestText) : part)),
  )

/** Turns an answer into the form that is sent to clients: null for empty lists and, if wanted, texts for numbers. */
const sent = ({ code, ...rest }: Envelope, numbersAsText: boolean) => ({
  code,
  ...JSON.parse(JSON.stringify(rest, emptyAsNull), numbersAsText ? asText : undefined),
})

/**
 * Creates a server that remembers nothing yet. Only one can exist at a time, because this resets the data that all
 * servers share. Real servers send some numbers as text. With `numbersAsText`, this server sends all numbers as text,
 * except the `code`.
 */
export async function createSampleServer({ numbersAsText = false } = {}): Promise<Hono> {
  await (loaded ??= loadFamilies())
  startAnew()

  const server = new Hono()
  const log: LoggedCall[] = []
  /**
   * Responses that automated tests have prepared for this server to send, by endpoint, like "home/center". Each request
   * takes the next response for its endpoint. When none is left, the server makes its usual responses again.
   */
  const presets = new Map<string, Envelope[]>()

  // Tests use this to prepare the server's answer to the next request for a path. Developers can use it, too, if they
  // want to see a rare state of a page.
  server.post('/__next', async context => {
    const { path, answer } = await context.req.json()
    presets.set(path, [...(presets.get(path) ?? []), answer])
    return context.json({ ok: true })
  })
  server.get('/__log', context => context.json(log))

  const svgHeaders = { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' }
  const textOf = (context: Context) => context.req.param('text')!.replace(/\.svg$/, '')
  server.get('/files/drawn/:kind/:text', context =>
    context.body(drawPicture(context.req.param('kind'), textOf(context)), 200, svgHeaders),
  )
  // Many hosts of articles refuse a picture if the request has a `Referer`, the header in which browsers name the page
  // that shows the picture. The pictures at this path behave like those.
  server.get('/files/account/:kind/:text', context =>
    context.req.header('referer')
      ? context.body(null, 403)
      : context.body(drawPicture(context.req.param('kind'), textOf(context)), 200, svgHeaders),
  )
  server.get(
    '/files/qr/official.png',
    async () => new Response(await paintQr('official'), { headers: { 'Content-Type': 'image/png' } }),
  )
  server.get('/files/qr/:text', async context => context.body(await drawQr(textOf(context)), 200, svgHeaders))

  async function fieldsOf({ req }: Context): Promise<Record<string, any>> {
    if (req.method !== 'POST') return req.query()
    const type = req.header('content-type') ?? ''
    if (type.includes('json')) return req.json().catch(() => ({}))
    return type.includes('form') ? req.parseBody() : {}
  }

  const respond = (prefix: string, base: string) => async (context: Context, pass: () => Promise<void>) => {
    const path = decodeURIComponent(context.req.path.slice(base.length))
    const fields = await fieldsOf(context)
    const known = answerers.get(prefix + path)
    const preset = presets.get(prefix + path)?.shift()
    if (!known && !preset) return pass()
    log.push({ path: prefix + path, method: context.req.method, fields: asLogged(fields) })
    if (log.length > longestLog) log.shift()
    if (preset) return context.json(sent(preset, numbersAsText))

    const token = context.req.header('authorization') ?? context.req.header('wxtoken')
    const user = users.find(user => token && user.token === token)
    if (user) endMembership(user)
    const call: Call = { fields, user: user ?? guestUser, guest: !user, request: context.req.raw }
    const result = turnedAway(known!.audience, call) ?? (await known!.answerer(call))
    return result instanceof Response ? result : context.json(sent(result, numbersAsText))
  }

  server.use('*', cors({ exposeHeaders: ['Date'] }))
  server.use(
    '*',
    bodyLimit({
      maxSize: largestBody,
      onError: context => context.json(refuse('内容过大，请压缩后重试'), 413),
    }),
  )
  server.all('/mobile/*', respond('', '/mobile/'))
  server.all('/api/*', respond('', '/api/'))
  server.all('/second/mobile/*', respond('second:', '/second/mobile/'))
  server.all('/second/*', respond('second:', '/second/'))
  // The requests of campaigns and of some web pages have paths without a prefix like `/mobile/`.
  server.all('*', respond('', '/'))
  server.all('/mobile/*', context => context.json(refuse('暂未开放')))
  server.all('/second/*', context => context.json(refuse('暂未开放')))
  return server
}
