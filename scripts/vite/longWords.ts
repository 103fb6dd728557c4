import type { Plugin } from 'vite'

/**
 * Older web views don't know `overflow-wrap: anywhere`. They do know `word-break: break-word`, which breaks long words
 * in the same way. So this adds it.
 */
export const longWords = (): Plugin => ({
  name: 'long-words',
  enforce: 'pre',
  transform: {
    filter: { id: /\.css$/, code: 'overflow-wrap: anywhere' },
    handler: css => ({
      code: css.replaceAll('overflow-wrap: anywhere', 'word-break: break-word; $&'),
      map: null,
    }),
  },
})
