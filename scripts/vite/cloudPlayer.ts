import { readdirSync, readFileSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import type { Plugin } from 'vite'

/** The check by which the cloud video service's player finds out whether it runs in a browser. */
const askedByText = 'new Function("try {return this===window;}catch(e){ return false;}")()'

/**
 * The cloud video service's player loads some of its files only while it runs, so the bundler doesn't find them. This
 * plugin adds these files to the build. Only builds with a licence key for the player need them.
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
     * To find out whether it runs in a browser, the video player runs a text as code. Where the web server's security
     * rules forbid that, the player wouldn't start. So this replaces the check by its result, `true`.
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
      // The player accepts this service worker only from the page's own folder. The worker must also have the same
      // version as the player. So don't update the package to 2.37.7: in that release, the two versions differ.
      lay('aliplayer-worker-min.js')
    },
  }
}
