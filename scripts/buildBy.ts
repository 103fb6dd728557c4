import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'

/** Builds the app by these settings in place of those in .env, into a folder that `remove` clears away. */
export async function buildBy(settings: Record<string, string>, mode = 'production') {
  // The test runner has put the settings of .env there, which win over those of .env.sample. "production" gives the code
  // that users get, not the slower one for developers.
  const { NODE_ENV } = process.env
  Object.assign(process.env, settings, { NODE_ENV: 'production' })
  // A folder of its own: another build would take the pages away in the middle of a test.
  const root = await mkdtemp(join(tmpdir(), 'app-'))
  await build({ mode, logLevel: 'warn', build: { outDir: root, emptyOutDir: true } })
  process.env.NODE_ENV = NODE_ENV
  return { root, remove: () => rm(root, { recursive: true, force: true }) }
}
