import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

/** How the player finds out that it runs in a browser. */
const askedByText = 'new Function("try {return this===window;}catch(e){ return false;}")()'

/** What the cloud video service's player loads by itself comes with the build, if that has a licence. */
export function cloudPlayer(): Plugin {
  let isLicensed: boolean
  return {
    name: 'cloud-player',
    apply: 'build',
    configResolved({ env }) {
      isLicensed = !!env.VITE_VIDEO_LICENSE_KEY
    },
    /** So it also starts where the web server lets no page evaluate text. */
    transform(code, id) {
      if (!id.endsWith('/aliplayer-min.js')) return
      if (!code.includes(askedByText)) this.error("The player's start is not what it was")
      return { code: code.replace(askedByText, 'true'), map: null }
    },
    // Its own guard against debuggers evaluates text.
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
      // It serves the page only from beside it, and a player of its own version: in 2.37.7 they differ.
      lay('aliplayer-worker-min.js')
    },
  }
}
