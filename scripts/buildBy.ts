import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'

/** Builds the app into a new folder, with these settings instead of those in .env. `remove` deletes the folder. */
export async function buildBy(settings: Record<string, string>, mode = 'production') {
  // The test runner has loaded .env into `process.env`, whose values win over those of .env.sample. So these settings
  // have to replace them there. NODE_ENV "production" gives the code that users get, not the slower one for developers.
  const { NODE_ENV } = process.env
  Object.assign(process.env, settings, { NODE_ENV: 'production' })
  // Each build gets its own folder. In a shared one, a second build would delete pages that a running test still needs.
  const root = await mkdtemp(join(tmpdir(), 'app-'))
  await build({ mode, logLevel: 'warn', build: { outDir: root, emptyOutDir: true } })
  process.env.NODE_ENV = NODE_ENV
  return { root, remove: () => rm(root, { recursive: true, force: true }) }
}
