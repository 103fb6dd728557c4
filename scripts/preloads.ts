import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'

/** Lets each edition fetch the code that its start will ask for along with its own, not after it. */
export function preloads(files: Record<string, string[]>): Plugin {
  return {
    name: 'preloads',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(_, { path, bundle = {} }) {
        const chunks = Object.values(bundle).filter(part => part.type === 'chunk')
        return (files[path] ?? []).flatMap(file => {
          const chunk = chunks.find(({ moduleIds }) => moduleIds.includes(file))
          if (!chunk) throw new Error(`${file} is not in the build`)
          return linksOf(chunk)
        })
      },
    },
  }
}

function linksOf(chunk: Rolldown.OutputChunk): HtmlTagDescriptor[] {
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
}
