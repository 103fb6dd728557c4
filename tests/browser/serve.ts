import { mkdtemp, rm } from 'node:fs/promises'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'
import { serveSample } from '../../server/serve'

declare module 'vitest' {
  export interface ProvidedContext {
    origin: string
  }
}

/** Builds the app and serves it with its sample server for the browser tests. */
export default async function serve(project: TestProject) {
  // The test runner has put the settings of .env there, which win over those of .env.sample.
  process.env.VITE_SIMULATOR = 'true'
  // The code that users get, not the slower one for developers.
  process.env.NODE_ENV = 'production'
  // A folder of its own: another build would take the pages away in the middle of a test.
  const root = await mkdtemp(join(tmpdir(), 'browser-tests-'))
  await build({ mode: 'sample', logLevel: 'warn', build: { outDir: root, emptyOutDir: true } })
  process.env.NODE_ENV = 'test'
  const { listener, close } = await serveSample({ root })
  const server = createServer(listener)
  await new Promise<void>(resolve => server.listen(0, '127.0.0.1', resolve))
  project.provide('origin', `http://127.0.0.1:${(server.address() as AddressInfo).port}`)
  return async () => {
    await close()
    server.closeAllConnections()
    server.close()
    await rm(root, { recursive: true, force: true })
  }
}
