import type { HtmlTagDescriptor, Plugin } from 'vite'

/** Lets the phone app fetch the code of its first page along with its own, not after it. */
export function firstPage(file: string): Plugin {
  return {
    name: 'first-page',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { path, bundle = {} }) {
        if (path !== '/app/index.html') return
        const chunk = Object.values(bundle).find(
          part => part.type === 'chunk' && part.moduleIds.includes(file),
        )
        if (chunk?.type !== 'chunk') throw new Error(`${file} is not in the build`)
        const styles = [...(chunk.viteMetadata?.importedCss ?? [])]
        // Behind the app's own styles, which those of a page build upon.
        const link = (attrs: HtmlTagDescriptor['attrs']): HtmlTagDescriptor => ({
          tag: 'link',
          attrs: { crossorigin: true, ...attrs },
          injectTo: 'head',
        })
        return [
          link({ rel: 'modulepreload', href: `/${chunk.fileName}` }),
          ...styles.map(style => link({ rel: 'stylesheet', href: `/${style}` })),
        ]
      },
    },
  }
}
