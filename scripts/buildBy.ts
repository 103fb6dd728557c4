import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'

/** Builds the app into a new folder, with these settings instead of those in .env. `remove` deletes the folder. */
export async function buildBy(settings: Record<string, string>, mode = 'production') {
  // Values in `process.env` win over those in .env files, and the test runner has copied .env into it. So the settings
  // have to go there, too. NODE_ENV "production" gives the code that users get, not the slower one for developers.
  const { NODE_ENV } = process.env
  Object.assign(process.env, settings, { NODE_ENV: 'production' })
  // Each build gets its own folder. In a shared one, a second build would delete pages that a running test still needs.
  const root = await mkdtemp(join(tmpdir(), 'app-'))
  await build({ mode, logLevel: 'warn', build: { outDir: root, emptyOutDir: true } })
  process.env.NODE_ENV = NODE_ENV
  return { root, remove: () => rm(root, { recursive: true, force: true }) }
}
