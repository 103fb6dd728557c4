import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/**
 * Puts the start sign into the HTML of both editions. It shows until the app's code has loaded, or if that fails, so it
 * must work without any module.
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
