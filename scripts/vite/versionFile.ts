import type { Plugin } from 'vite'
import { appConfig } from '../../src/config/appConfig.ts'

/** Writes `version.json`, in which the native shell of the phone app reads the version of this build. */
export const versionFile = (): Plugin => ({
  name: 'version-file',
  apply: 'build',
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'version.json', source: JSON.stringify(appConfig.resources) })
  },
})
