import type { Plugin } from 'vite'

/** Long words break in older web views, too: they know `overflow-wrap: anywhere` by another name. */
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
