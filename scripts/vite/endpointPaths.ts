import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/**
 * Replaces each `apis.name` in the build by the server path for which it stands. Otherwise each page would have to load
 * the table of all paths.
 */
export function endpointPaths(table: string): Plugin {
  const entries = readFileSync(table, 'utf8').matchAll(/^ {2}(\w+): ('.*'),$/gm)
  const paths = new Map([...entries].map(([, name, path]) => [name!, path!]))
  return {
    name: 'endpoint-paths',
    apply: 'build',
    enforce: 'post',
    transform(code, id) {
      if (id === table) return { code, map: null, moduleSideEffects: false }
      if (!id.includes('/src/') || !/\bapis\b/.test(code)) return
      // In the compiled templates of components, `apis.name` has become `_unref(apis).name` or, outside production,
      // `$setup.apis.name`. So all three spellings are replaced by the endpoint's path.
      const asked = /(?:\$setup\.apis|_unref\(apis\)|\bapis)\.(\w+)\b/g
      return { code: code.replace(asked, (whole, name) => paths.get(name) ?? whole), map: null }
    },
  }
}
