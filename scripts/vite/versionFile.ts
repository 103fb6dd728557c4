import type { Plugin } from 'vite'
import { appConfig } from '../../src/config/appConfig.ts'

/** By `version.json` the phone's shell knows which version of the app lies in a build. */
export const versionFile = (): Plugin => ({
  name: 'version-file',
  apply: 'build',
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'version.json', source: JSON.stringify(appConfig.resources) })
  },
})
