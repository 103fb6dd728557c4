import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/**
 * Puts the loading sign into the HTML of the phone app and of the web edition. Users see the sign until the app's code
 * has loaded, and it offers to try again if that fails. So the sign has to work without the app's code.
 */
export function startSign(file: string): Plugin {
  return {
    name: 'start-sign',
    transformIndexHtml: {
      order: 'pre',
      handler: html => html.replace('<!-- start sign -->', () => readFileSync(file, 'utf8')),
    },
  }
}
