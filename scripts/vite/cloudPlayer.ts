import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

/** The code by which the player checks that it runs in a browser. */
const askedByText = 'new Function("try {return this===window;}catch(e){ return false;}")()'

/**
 * Adds the files to the build that the cloud video service's player loads while it runs. Only builds with a licence key
 * for the player need them.
 */
export function cloudPlayer(): Plugin {
  let isLicensed: boolean
  return {
    name: 'cloud-player',
    apply: 'build',
    configResolved({ env }) {
      isLicensed = !!env.VITE_VIDEO_LICENSE_KEY
    },
    /**
     * Replaces the player's check by its result. The check runs a text as code, and where the web server forbids that,
     * the player wouldn't start.
     */
    transform(code, id) {
      if (!id.endsWith('/aliplayer-min.js')) return
      if (!code.includes(askedByText)) this.error("The player's start is not what it was")
      return { code: code.replace(askedByText, 'true'), map: null }
    },
    // Hides the build's warning about `eval`: the player's guard against debuggers uses it.
    onLog: (_, { code, message }) => !(code === 'EVAL' && message.includes('/aliyun-aliplayer/')),
    generateBundle() {
      if (!isLicensed) return
      const { resolve } = createRequire(import.meta.url)
      const file = resolve('aliyun-aliplayer/package.json')
      const { version } = JSON.parse(readFileSync(file, 'utf8'))
      const build = join(dirname(file), 'build')
      const lay = (part: string, folder = '') =>
        this.emitFile({ type: 'asset', fileName: folder + part, source: readFileSync(join(build, part)) })
      const parts = ['hls', 'license/0.6.0'].flatMap(folder =>
        readdirSync(join(build, folder)).map(name => `${folder}/${name}`),
      )
      for (const part of [...parts, 'skins/default/img/dragcursor.png'])
        lay(part, `assets/aliplayer-${version}/`)
      // This service worker has to be on the same site as the page, and of the same version as the player. Release
      // 2.37.7 of the package contains two different versions.
      lay('aliplayer-worker-min.js')
    },
  }
}
