import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getRequestListener } from '@hono/node-server'
import { serveStatic } from '@hono/node-server/serve-static'
import { Hono } from 'hono'
import { compress } from 'hono/compress'
import { createSampleServer } from './sampleServer'

type Listener = (request: IncomingMessage, response: ServerResponse) => void

interface Options {
  dev?: boolean
  /** The folder of the built app. */
  root?: string
  /**
   * The folder for the compiled files of a server that shares them with no other server. Such a server has no hot
   * reload. Only `npm run shot`, which takes pictures of pages, starts one.
   */
  cacheDir?: string
}

/** Serves the sample server and the app together: the built app, or with `dev` its sources with hot reload. */
export async function serveSample({
  dev = false,
  root = 'dist-sample',
  cacheDir,
}: Options = {}): Promise<{ listener: Listener; close: () => Promise<void> }> {
  const server = await createSampleServer()
  if (!dev) {
    const app = new Hono()
    app.use(compress())
    app.get('/app', context => context.redirect('/app/'))
    app.route('/', server)
    // The name of a built file changes with its content, so browsers may keep the file for good.
    app.use('/assets/*', async (context, next) => {
      await next()
      if (context.res.ok) context.header('Cache-Control', 'public, max-age=31536000, immutable')
    })
    app.use('*', serveStatic({ root }))
    return { listener: getRequestListener(app.fetch), close: async () => {} }
  }

  const { createServer: createVite } = await import('vite')
  const vite = await createVite({
    mode: 'sample',
    appType: 'mpa',
    cacheDir,
    server: { middlewareMode: true, ...(cacheDir && { hmr: false, ws: false, watch: null }) },
  })
  const answer = getRequestListener(server.fetch)
  /** The sample server answers these paths. Vite answers all others, as they belong to the app's own files. */
  const serverPaths =
    /^\/(mobile|api|act|second|files|vod|talk|pages\/index\/agreement|__next|__log)(\/|$|\?)/
  return {
    listener: (request, response) =>
      serverPaths.test(request.url ?? '') ? answer(request, response) : vite.middlewares(request, response),
    close: () => vite.close(),
  }
}

/** Starts the sample server and the app on a free port of this machine. */
export async function openSample(options?: Options) {
  const { listener, close } = await serveSample(options)
  const server = createServer(listener)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    async close() {
      await close()
      server.closeAllConnections()
      server.close()
    },
  }
}
