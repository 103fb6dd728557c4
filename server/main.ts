/*
 * Starts the sample server on port 5173 or the one in `PORT`, and prints its addresses for this
 * computer and the local network. On Ctrl+C or a termination signal, it waits for `close` before
 * it exits.
 */
import { createServer } from 'node:http'
import { networkInterfaces } from 'node:os'
import { serveSample } from './serve'

const port = Number(process.env.PORT ?? 5173)
const { listener, close } = await serveSample({ dev: process.argv.includes('--dev') })
const server = createServer(listener)

server.on('error', (error: NodeJS.ErrnoException) => {
  console.error(error.code === 'EADDRINUSE' ? `Port ${port} is taken; choose another with PORT=…` : error)
  process.exit(1)
})

server.listen(port, () => {
  // Without a network, this is undefined, and `filter(Boolean)` leaves only localhost.
  const address = Object.values(networkInterfaces())
    .flat()
    .find(net => net?.family === 'IPv4' && !net.internal)?.address
  for (const host of ['localhost', address].filter(Boolean)) {
    console.log(`web edition  http://${host}:${port}/`)
    console.log(`phone app    http://${host}:${port}/app/`)
  }
})

for (const signal of ['SIGINT', 'SIGTERM'] as const) {
  process.on(signal, async () => {
    await close()
    process.exit(0)
  })
}
