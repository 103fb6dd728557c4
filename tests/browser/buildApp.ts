import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import type { TestProject } from 'vitest/node'

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder of the built app. */
    root: string
  }
}

/** Builds the app for the browser tests. */
export default async function buildApp(project: TestProject) {
  // The test runner has put the settings of .env there, which win over those of .env.sample.
  process.env.VITE_SIMULATOR = 'true'
  // The code that users get, not the slower one for developers.
  process.env.NODE_ENV = 'production'
  // A folder of its own: another build would take the pages away in the middle of a test.
  const root = await mkdtemp(join(tmpdir(), 'browser-tests-'))
  await build({ mode: 'sample', logLevel: 'warn', build: { outDir: root, emptyOutDir: true } })
  process.env.NODE_ENV = 'test'
  project.provide('root', root)
  return () => rm(root, { recursive: true, force: true })
}
