/*
 * Reads the names that a .vue or .ts file imports from "vant", keeps those of controls, and
 * appends their style imports to the file's code.
 */
import type { Plugin } from 'vite'

const importOfControls = /import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g

/** Adds the style sheet of each ready-made control that a file imports by name from "vant". */
export function vantStyles(): Plugin {
  return {
    name: 'vant-styles',
    apply: (_, { mode }) => mode !== 'test',
    transform(code, id) {
      if (id.includes('node_modules') || !/\.(vue|ts)(\?|$)/.test(id)) return
      // `showToast as toast` becomes `Toast`, while `FieldProps` and names that begin in lower
      // case drop out.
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
      // `\B` spares the first letter: `DropdownMenu` becomes `dropdown-menu`.
      const styles = controls.map(name => name.replace(/\B[A-Z]/g, '-$&').toLowerCase())
      return {
        code: `${code}\n${styles.map(name => `import 'vant/es/${name}/style/index'`).join('\n')}`,
        map: null,
      }
    },
  }
}
