import type { Plugin } from 'vite'

/** What jspdf loads to turn markup or drawings into pages. Nobody asks it to. */
const unused = ['html2canvas', 'dompurify', 'canvg']

/** Keeps those parts of jspdf out of the build. */
export const leanPdf = (): Plugin => ({
  name: 'lean-pdf',
  apply: 'build',
  enforce: 'pre',
  resolveId: (id, importer) =>
    unused.includes(id) && importer?.includes('/jspdf/') ? { id, external: true } : undefined,
})
