import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, inject } from 'vitest'
import { serveSample } from '../../server/serve'

// Each test file that imports it has a sample server of its own: nobody else buys, answers or signs in there.

const { listener } = await serveSample({ root: inject('root') })
const server = createServer(listener)
await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

export const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
