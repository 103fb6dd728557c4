import type { TestProject } from 'vitest/node'
import { buildBy } from '../../scripts/buildBy'

declare module 'vitest' {
  export interface ProvidedContext {
    /** The folder of the built app. */
    root: string
  }
}

/** Builds the app once, before all browser tests. The returned function deletes this build after the tests. */
export default async function buildApp(project: TestProject) {
  const { root, remove } = await buildBy({ VITE_SIMULATOR: 'true' }, 'sample')
  project.provide('root', root)
  return remove
}
