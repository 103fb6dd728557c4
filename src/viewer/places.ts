import type { PDFDocumentProxy } from 'pdfjs-dist/legacy/build/pdf.mjs'

const key = 'viewer:places'
const most = 100

/**
 * For each document, the place where it was left, the latest first. Shared by all users of the device, as it doesn't
 * tell who has read the document.
 */
function kept(): Record<string, number> {
  try {
    return { ...JSON.parse(localStorage.getItem(key) ?? '{}') }
  } catch {
    return {}
  }
}

/**
 * A name that tells documents apart. The fingerprint may cover only the first kilobyte of a file, so the file's name is
 * added. The rest of the address isn't used: it may change with each visit, or be secret.
 */
export const nameOf = ({ fingerprints }: PDFDocumentProxy, url: string) =>
  `${fingerprints[0]} ${url.split(/[?#;]/)[0]!.split('/').at(-1)}`

/** The place at which the user left a document, or 1, its beginning, if none is stored. */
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
