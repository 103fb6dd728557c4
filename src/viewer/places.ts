import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'

const key = 'viewer:places'
const most = 100

/** By the names of documents, the latest first. They don't tell who has read them, so they need no owner. */
function kept(): Record<string, number> {
  try {
    return { ...JSON.parse(localStorage.getItem(key) ?? '{}') }
  } catch {
    return {}
  }
}

/**
 * Tells documents apart wherever they lie. A fingerprint may be that of the first kilobyte alone, so the name of the file
 * belongs to it; the rest of the address may change with each visit, or be secret.
 */
export const nameOf = ({ fingerprints }: PDFDocumentProxy, url: string) =>
  `${fingerprints[0]} ${url.split(/[?#;]/)[0]!.split('/').at(-1)}`

/** Where a document was left. */
export const placeIn = (document: string) => kept()[document] ?? 1

export function keepPlace(document: string, place: number) {
  const others = Object.entries(kept()).filter(([name]) => name !== document)
  const places = Object.fromEntries([[document, place] as const, ...others].slice(0, most))
  try {
    localStorage.setItem(key, JSON.stringify(places))
  } catch {
    // The device's store is full, or closed to this page.
  }
}
