import type { Plugin } from 'vite'
import { appConfig } from '../../src/config/appConfig.ts'

/** Writes `version.json`, which tells the phone's shell the version of the app in this build. */
export const versionFile = (): Plugin => ({
  name: 'version-file',
  apply: 'build',
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'version.json', source: JSON.stringify(appConfig.resources) })
  },
})
