import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'

const key = 'viewer:places'
const most = 100

/**
 * The page number at which each document was left. The document that was read last comes first. All users of the device
 * share this list, as it doesn't tell who has read a document.
 */
function kept(): Record<string, number> {
  try {
    return { ...JSON.parse(localStorage.getItem(key) ?? '{}') }
  } catch {
    return {}
  }
}

/**
 * A name that tells documents apart. A PDF's fingerprint may be made from only the first kilobyte of the file, so the
 * file's name is added. The rest of the address isn't used: it may change with each visit, or be secret.
 */
export const nameOf = ({ fingerprints }: PDFDocumentProxy, url: string) =>
  `${fingerprints[0]} ${url.split(/[?#;]/)[0]!.split('/').at(-1)}`

/** The page number at which the user left a document: 12.5 is the middle of page 12. For a new document it is 1. */
export const placeIn = (document: string) => kept()[document] ?? 1

export function keepPlace(document: string, place: number) {
  const others = Object.entries(kept()).filter(([name]) => name !== document)
  const places = Object.fromEntries([[document, place] as const, ...others].slice(0, most))
  try {
    localStorage.setItem(key, JSON.stringify(places))
  } catch {
    // The browser's storage may be full or blocked. Then the place at which the user left the document isn't saved.
  }
}
