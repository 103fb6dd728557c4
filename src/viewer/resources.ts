const files = import.meta.glob<string>(
  '/node_modules/pdfjs-dist/{cmaps,standard_fonts,wasm}/*.{bcmap,pfb,ttf,wasm}',
  { query: '?url&no-inline', import: 'default', eager: true },
)
const addresses = new Map(Object.entries(files).map(([path, address]) => [path.split('/').at(-1), address]))

/**
 * Files that a PDF document may need but not contain: character codes for Chinese, common fonts, and decoders for
 * scanned pictures.
 */
export class Resources {
  async fetch({ filename }: { filename: string }) {
    const answer = await fetch(addresses.get(filename)!)
    if (!answer.ok) throw new Error(`no ${filename}`)
    return new Uint8Array(await answer.arrayBuffer())
  }
}
