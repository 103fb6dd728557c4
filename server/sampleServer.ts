import { readdir } from 'node:fs/promises'
import { type Context, Hono } from 'hono'
import { cors } from 'hono/cors'
import { type Audience, answerers, type Call, type Envelope, refuse } from './answers'
import { drawPicture, drawQr, type PictureKind } from './pictures'
import { guestUser, users } from './users'

const families = new URL('./families/', import.meta.url)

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

export async function createSampleServer(): Promise<Hono> {
  for (const file of await readdir(families)) {
    if (/^\w+\.ts$/.test(file)) await import(new URL(file, families).href)
  }

  const server = new Hono()
  const log: LoggedCall[] = []
  const next = new Map<string, Envelope[]>()

  // For tests and for looking at rare states.
  server.post('/__next', async context => {
    const { path, answer } = await context.req.json()
    next.set(path, [...(next.get(path) ?? []), answer])
    return context.json({ ok: true })
  })
  server.get('/__log', context => context.json(log))

  const drawn = { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'max-age=3600' }
  const textOf = (context: Context) => context.req.param('text')!.replace(/\.svg$/, '')
  server.get('/files/drawn/:kind/:text', context =>
    context.body(drawPicture(context.req.param('kind') as PictureKind, textOf(context)), 200, drawn),
  )
  server.get('/files/qr/:text', async context => context.body(await drawQr(textOf(context)), 200, drawn))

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
    const set = next.get(prefix + path)?.shift()
    if (!known && !set) return pass()
    log.push({ path: prefix + path, method: context.req.method, fields })
    if (set) return context.json(set)

    const token = context.req.header('authorization') ?? context.req.header('wxtoken')
    const user = users.find(user => token && user.token === token)
    const call: Call = { fields, user: user ?? guestUser, guest: !user, request: context.req.raw }
    const result = turnedAway(known!.audience, call) ?? (await known!.answerer(call))
    return result instanceof Response ? result : context.json(result)
  }

  server.use('*', cors())
  server.all('/mobile/*', respond('', '/mobile/'))
  server.all('/api/*', respond('', '/api/'))
  server.all('/second/mobile/*', respond('second:', '/second/mobile/'))
  server.all('/second/*', respond('second:', '/second/'))
  server.all('*', respond('', '/'))
  server.all('/mobile/*', context => context.json(refuse('暂未开放')))
  server.all('/second/*', context => context.json(refuse('暂未开放')))
  return server
}
