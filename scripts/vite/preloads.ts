import type { HtmlTagDescriptor, Plugin, Rolldown } from 'vite'

interface Start {
  /** The source files that one edition (the phone app or the web edition) needs right after its start. */
  files: string[]
  /**
   * The source file that lists all pages. If it is given, the browser loads the page that the address names at the same
   * time as the app's own code, instead of after it.
   */
  pageList?: string
}

/**
 * Writes into the HTML of the phone app and of the web edition which files the start needs, so that the browser loads
 * them all at the same time. Otherwise, it would learn of some files only when the app runs.
 */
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
  // Puts the links at the end of the head, after the app's own styles. Some links load the styles of a page, which
  // override the app's own only if they come later.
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

/**
 * A script that loads the page that the address names. It finds this page in a built file that lists all pages. That
 * file's name can change with each build, but the script's text must not: the web server's Content-Security-Policy
 * allows the script by its hash. So the file's name stands in an attribute.
 */
const pageOf = ({ fileName }: Rolldown.OutputChunk): HtmlTagDescriptor => ({
  tag: 'script',
  attrs: { type: 'module', async: true, id: 'first-page', 'data-list': `/${fileName}` },
  children: `import(document.getElementById('first-page').dataset.list).then(({ pageFiles }) =>
  pageFiles['./' + location.hash.replace(/^#\\/?|\\?.*/g, '') + '.vue']?.())`,
  injectTo: 'head',
})
