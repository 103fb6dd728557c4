import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'

interface Start {
  /** Files whose code the start asks for. */
  files: string[]
  /** The list of pages: the one that the address names is fetched along with the app, too. */
  pageList?: string
}

/** Lets each edition fetch the code that its start will ask for along with its own, not after it. */
export function preloads(starts: Record<string, Start>): Plugin {
  return {
    name: 'preloads',
    apply: 'build',
    transformIndexHtml: {
      order: 'post',
      handler(html, { path, bundle = {} }) {
        const { files, pageList } = starts[path] ?? { files: [] }
        const chunks = Object.values(bundle).filter(part => part.type === 'chunk')
        const chunkOf = (file: string) => {
          const chunk = chunks.find(({ moduleIds }) => moduleIds.includes(file))
          if (!chunk) throw new Error(`${file} is not in the build`)
          return chunk
        }
        const needed = new Set<Rolldown.OutputChunk>()
        function need(chunk: Rolldown.OutputChunk) {
          if (needed.has(chunk)) return
          for (const name of chunk.imports) need(chunks.find(({ fileName }) => fileName === name)!)
          needed.add(chunk)
        }
        for (const file of pageList ? [...files, pageList] : files) need(chunkOf(file))
        const links = [...needed].flatMap(linksOf).filter(({ attrs }) => !html.includes(`"${attrs!.href}"`))
        return pageList ? [...links, pageOf(chunkOf(pageList))] : links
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

/** Its text is the same in each build: a Content-Security-Policy allows it by its hash. */
const pageOf = ({ fileName }: Rolldown.OutputChunk): HtmlTagDescriptor => ({
  tag: 'script',
  attrs: { type: 'module', async: true, id: 'first-page', 'data-list': `/${fileName}` },
  children: `import(document.getElementById('first-page').dataset.list).then(({ pageFiles }) =>
  pageFiles['./' + location.hash.replace(/^#\\/?|\\?.*/g, '') + '.vue']?.())`,
  injectTo: 'head',
})
