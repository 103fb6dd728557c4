import type { Plugin } from 'vite'

/**
 * Older web views don't know `overflow-wrap: anywhere`. This adds its older name, so that long words break there, too.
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
