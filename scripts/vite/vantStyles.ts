import { mkdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Plugin } from 'vite'

const importOfControls = /import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g

/** Adds the style sheet of each ready-made control that a file imports by name from "vant". */
export function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    apply: (_, { mode }) => mode !== 'test',
    transform(code, id) {
      if (id.includes('node_modules') || !/\.(vue|ts)(\?|$)/.test(id)) return
      const controls = [...code.matchAll(importOfControls)]
        .flatMap(([, names]) => names!.split(','))
        .map(name =>
          name
            .trim()
            .split(/\s+as\s+/)[0]!
            .replace(/^show/, ''),
        )
        .filter(name => /^[A-Z][a-zA-Z]+$/.test(name) && !/(Props|Instance|Type)$/.test(name))
      if (!controls.length) return
      const styles = controls.map(name => name.replace(/\B[A-Z]/g, '-$&').toLowerCase())
      return {
        code: `${code}\n${styles.map(name => `import 'vant/es/${name}/style/index'`).join('\n')}`,
        map: null,
      }
    },
  }
}

/**
 * Moves the font of the ready-made icons out of their style sheet into a file of its own. Inside the style sheet, it
 * would delay the first drawing of the page.
 */
export function iconFont(): Plugin {
  let folder: string
  return {
    name: 'icon-font',
    enforce: 'pre',
    configResolved({ cacheDir }) {
      folder = cacheDir
    },
    transform(css, id) {
      if (!id.endsWith('/vant/es/icon/index.css')) return
      const [sources, font] = css.match(/src:url\(data:font\/woff2;[^)]*?base64,([^)]+)\)[^}]*/) ?? []
      if (!sources) this.error('The icon font is not where it was')
      const file = join(folder, 'icons.woff2')
      mkdirSync(folder, { recursive: true })
      writeFileSync(file, Buffer.from(font!, 'base64'))
      return { code: css.replace(sources, `src:url(${JSON.stringify(file)}) format("woff2")`), map: null }
    },
  }
}
