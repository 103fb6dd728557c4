/*
 * Builds a PDF file as text, with one printed page for each `PrintedPage`. `contentOf` wraps the
 * paragraphs and writes the drawing commands of a page; `printed` numbers the objects and adds the
 * table of their places. Text is written as hex digits, so the file is pure ASCII and string
 * lengths equal byte counts.
 */
import { wrap } from './lettering'

export interface PrintedPage {
  heading: string
  paragraphs: string[]
  /** Whether the page is in landscape format. */
  wide?: boolean
}

const margin = 64
const size = 13
const leading = 22

/**
 * The font's encoding reads two bytes per character, hence four digits: "A" becomes 0041.
 */
const hex = (text: string) => [...text].map(char => char.charCodeAt(0).toString(16).padStart(4, '0')).join('')

function contentOf({ heading, paragraphs }: PrintedPage, width: number, height: number, number: number) {
  // In portrait format, (595 - 128) / 13 gives lines of at most 35.9 characters.
  const letters = (width - 2 * margin) / size
  const lines = paragraphs.flatMap(paragraph => [...wrap(paragraph, letters, { anywhere: true }), ''])
  // Heights count from the bottom edge. Text isn't carried over to another page: about 30 lines
  // fit in portrait format, including the blank one after each paragraph.
  return [
    'BT',
    `/F 20 Tf 0.9 0.3 0.45 rg ${margin} ${height - margin - 20} Td <${hex(heading)}> Tj`,
    `/F ${size} Tf 0.15 g ${leading} TL 0 ${-leading} Td`,
    ...lines.map(line => `T* <${hex(line)}> Tj`),
    'ET',
    `BT /F 10 Tf 0.5 g ${width / 2 - 10} 32 Td <${hex(String(number))}> Tj ET`,
  ].join('\n')
}

/** Creates a PDF file. It contains no fonts, because the program that shows it uses its own Chinese font. */
export function printed(pages: PrintedPage[]): Uint8Array<ArrayBuffer> {
  // Objects 1 to 5 are shared. Page `i` takes 6 + 2i and its content the next number, so the
  // second page is 8 and 9.
  const first = 6
  const objects = [
    '<</Type/Catalog/Pages 2 0 R>>',
    `<</Type/Pages/Count ${pages.length}/Kids[${pages.map((_, i) => `${first + 2 * i} 0 R`).join(' ')}]>>`,
    '<</Type/Font/Subtype/Type0/BaseFont/STSong-Light/Encoding/UniGB-UCS2-H/DescendantFonts[4 0 R]>>',
    '<</Type/Font/Subtype/CIDFontType0/BaseFont/STSong-Light/CIDSystemInfo<</Registry(Adobe)/Ordering(GB1)/Supplement 4>>/DW 1000/W[1 95 500]/FontDescriptor 5 0 R>>',
    '<</Type/FontDescriptor/FontName/STSong-Light/Flags 6/FontBBox[-25 -254 1000 880]/ItalicAngle 0/Ascent 880/Descent -120/CapHeight 880/StemV 93>>',
    ...pages.flatMap((page, i) => {
      const [width, height] = page.wide ? [842, 595] : [595, 842]
      const content = contentOf(page, width, height, i + 1)
      return [
        `<</Type/Page/Parent 2 0 R/MediaBox[0 0 ${width} ${height}]/Resources<</Font<</F 3 0 R>>>>/Contents ${first + 2 * i + 1} 0 R>>`,
        `<</Length ${content.length}>>\nstream\n${content}\nendstream`,
      ]
    }),
  ]
  let file = '%PDF-1.4\n'
  const places = objects.map((object, i) => {
    const place = file.length
    file += `${i + 1} 0 obj\n${object}\nendobj\n`
    return place
  })
  // A reader finds entries by counting, so each must be exactly 20 bytes, including the blank
  // before the line break.
  const table = places.map(place => `${String(place).padStart(10, '0')} 00000 n \n`).join('')
  const count = objects.length + 1
  // `file.length` is read before the text is added, so it is the place of `xref`.
  file += `xref\n0 ${count}\n0000000000 65535 f \n${table}trailer\n<</Size ${count}/Root 1 0 R>>\nstartxref\n${file.length}\n%%EOF\n`
  return new TextEncoder().encode(file)
}
