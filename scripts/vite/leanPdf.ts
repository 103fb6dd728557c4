import type { Plugin } from 'vite'

/** Packages that jspdf loads only to turn HTML or SVG into pages, which the app never does. */
const unused = ['html2canvas', 'dompurify', 'canvg']

/** Keeps jspdf from bringing the `unused` packages into the build, as the app never runs the code that loads them. */
export const leanPdf = (): Plugin => ({
  name: 'lean-pdf',
  apply: 'build',
  enforce: 'pre',
  resolveId: (id, importer) =>
    unused.includes(id) && importer?.includes('/jspdf/') ? { id, external: true } : undefined,
})
