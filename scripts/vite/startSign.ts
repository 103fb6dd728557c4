import { readFileSync } from 'node:fs'
import type { Plugin } from 'vite'

/** What both editions show until their code has come, or when it doesn't. It needs no module. */
export function startSign(file: string): Plugin {
  return {
    name: 'start-sign',
    transformIndexHtml: {
      order: 'pre',
      handler: html => html.replace('<!-- start sign -->', () => readFileSync(file, 'utf8')),
    },
  }
}
