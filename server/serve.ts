import type { IncomingMessage, ServerResponse } from 'node:http'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { createSampleServer } from './sampleServer'

type Listener = (request: IncomingMessage, response: ServerResponse) => void

/** The sample server and the app in one listener: from its build, or with hot reload from its sources. */
export async function serveSample({
  dev = false,
  root = 'dist-sample',
  once,
}: {
  dev?: boolean
  /** Folder of the build. */
  root?: string
  /** Folder for the cache of a server that lives for one picture, without hot reload. */
  once?: string
} = {}): Promise<{ listener: Listener; close: () => Promise<void> }> {
  const server = await createSampleServer()
  if (!dev) {
    const app = new Hono()
    app.use(compress())
    app.get('/app', context => context.redirect('/app/'))
    app.route('/', server)
    // Built files are named after their content.
    app.use('/assets/*', async (context, next) => {
      await next()
      if (context.res.ok) context.header('Cache-Control', 'public, max-age=31536000, immutable')
    })
    app.use('*', serveStatic({ root }))
    return { listener: getRequestListener(app.fetch), close: async () => {} }
  }

  const { createServer } = await import('vite')
  const vite = await createServer({
    mode: 'sample',
    appType: 'mpa',
    cacheDir: once,
    server: { middlewareMode: true, ...(once && { hmr: false, ws: false, watch: null }) },
  })
  const answer = getRequestListener(server.fetch)
  const ownPaths =
    /^\/(mobile|api|act|second|files|vod|talk|pages\/index\/agreement|__next|__log|__texts)(\/|$|\?)/
  return {
    listener: (request, response) =>
      ownPaths.test(request.url ?? '') ? answer(request, response) : vite.middlewares(request, response),
    close: () => vite.close(),
  }
}
