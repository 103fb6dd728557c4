import { answer } from '../answers'
import { courseOf } from './courses'
import { productOf } from './goods'

interface Words {
  title: string
  price?: string
  old?: string
  /** The words of its picture, for tall offers. */
  cover?: string
}

/** What is sold at a place of a poster; 750 units are its width. */
interface PosterOffer extends Words {
  x: number
  y: number
  width: number
  height: number
}

interface Panel {
  y: number
  height: number
  lines: string[]
  /** No button of the page stands below the words. */
  full?: boolean
}

interface Poster {
  height: number
  tint: [light: string, deep: string]
  title: string
  line: string
  offers?: PosterOffer[]
  /** Drawn at the foot of each offer; without it the page has buttons of its own there. */
  button?: string
  /** Headings in between, and how far down they stand. */
  headings?: [text: string, y: number][]
  /** What is told in words. */
  panels?: Panel[]
}

/** What a course or product says of itself on a poster. */
export function offerWords(course: boolean, id: number): Words {
  const { title, price, original_price, cover_img } = (course ? courseOf(id) : productOf(id))!
  const cover = decodeURIComponent(cover_img.replace(/.*\/|\.svg$/g, ''))
  return { title, price, old: original_price, cover }
}

/** Rows of a height, one below the other, whose offers share the width. */
export const inRows = (top: number, height: number, rows: Words[][]): PosterOffer[] =>
  rows.flatMap((row, r) =>
    row.map((words, i) => ({
      ...words,
      x: 30 + (710 / row.length) * i,
      y: top + height * r + 10,
      width: 710 / row.length - 20,
      height: height - 20,
    })),
  )

const escapeMarkup = (text: string) => text.replace(/[<>&"]/g, char => `&#${char.charCodeAt(0)};`)

/** Breaks a title into at most two lines of a width. */
function linesOf(title: string, letters: number): string[] {
  const fits = title.length <= 2 * letters ? title : `${title.slice(0, 2 * letters - 1)}…`
  return [fits.slice(0, letters), fits.slice(letters)].filter(Boolean)
}

const drawCover = (words: string, x: number, y: number, width: number, height: number, deep: string) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="16" fill="${deep}" opacity=".14"/>
${words
  .split('\n')
  .map(
    (line, i) =>
      `<text x="${x + width / 2}" y="${y + height / 2 - 6 + 54 * i}" font-size="44" fill="${deep}" text-anchor="middle">${escapeMarkup(line)}</text>`,
  )
  .join('')}`

function drawPanel({ y, height, lines, full }: Panel, deep: string) {
  const step = Math.min(130, (height - (full ? 50 : 260)) / lines.length)
  return `<rect x="30" y="${y}" width="690" height="${height}" rx="24" fill="#fff"/>
${lines.map((line, i) => `<text x="375" y="${y + 90 + step * i}" font-size="${i ? 32 : 42}" fill="${i ? '#555' : deep}" text-anchor="middle">${escapeMarkup(line)}</text>`).join('')}`
}

function drawOffer(
  { x, y: top, width, height, title, price, old, cover = '' }: PosterOffer,
  deep: string,
  button?: string,
): string {
  const lines = linesOf(title, Math.floor((width - 48) / 28))
  const art = height > 450 ? height - 280 : 0
  const y = top + art
  const foot = y + 64 + 38 * lines.length
  return `<rect x="${x}" y="${top}" width="${width}" height="${height}" rx="24" fill="#fff"/>
${art ? drawCover(cover, x + 24, top + 24, width - 48, art - 20, deep) : ''}
${lines.map((line, i) => `<text x="${x + 24}" y="${y + 54 + 38 * i}" font-size="28" fill="#2d2d2d">${escapeMarkup(line)}</text>`).join('')}
${price ? `<text x="${x + 24}" y="${foot + 12}" font-size="42" fill="${deep}">¥${price}${old ? `<tspan dx="14" font-size="24" font-weight="400" fill="#6b6b6b" text-decoration="line-through">¥${old}</tspan>` : ''}</text>` : ''}
${button ? `<rect x="${x + width - 204}" y="${top + height - 78}" width="180" height="58" rx="29" fill="${deep}"/><text x="${x + width - 114}" y="${top + height - 39}" font-size="28" fill="#fff" text-anchor="middle">${button}</text>` : ''}`
}

const draw = ({
  height,
  tint: [light, deep],
  title,
  line,
  offers = [],
  button,
  headings = [],
  panels = [],
}: Poster) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="${height}" viewBox="0 0 750 ${height}" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-weight="600">
<defs><linearGradient id="g" x2="0" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/></linearGradient></defs>
<rect width="750" height="${height}" fill="url(#g)"/>
<circle cx="650" cy="90" r="190" fill="#fff" opacity=".14"/><circle cx="60" cy="330" r="110" fill="#fff" opacity=".1"/>
<text x="375" y="170" font-size="84" fill="#fff" text-anchor="middle">${title}</text>
<text x="375" y="240" font-size="34" fill="#fff" text-anchor="middle">${line}</text>
${headings.map(([text, y]) => `<text x="375" y="${y}" font-size="38" fill="#fff" text-anchor="middle">${text}</text>`).join('')}
${panels.map(panel => drawPanel(panel, deep)).join('')}
${offers.map(offer => drawOffer(offer, deep, button)).join('')}</svg>`

/** Answers a picture's address with a poster, drawn from the records as they are; gives the address. */
export function salePoster(path: string, poster: () => Poster): string {
  const headers = { 'Content-Type': 'image/svg+xml' }
  answer(path, () => new Response(draw(poster()), { headers }), 'guest')
  return `/${path}`
}
