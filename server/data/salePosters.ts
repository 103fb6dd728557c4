import { escapeMarkup, layOut, widthOf, wrap } from '../lettering'
import { wordsIn } from '../pictures'
import { answerDrawing } from '../respond'
import { courseOf } from './courses'
import { productOf } from './goods'
import { taglineOf } from './sales'

interface Words {
  title: string
  price?: string
  old?: string
  /** The text on the offer's picture. */
  cover?: string
  /** Short texts on what the buyer gets. If the offer's box on the poster is too small for a text, it is left out. */
  notes?: string[]
  /** The names of the free gifts that come with the offer. They are drawn where the offer's picture would be. */
  presents?: string[]
  /** The text of a button that is drawn in the poster's picture. Missing if the page puts a real button there. */
  button?: string
}

/** An offer and its place on the poster, which is 750 units wide. */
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
  /**
   * Whether the text may use the whole height of this box of the poster. If not, the lower part of the box stays empty,
   * because the page lays a button there.
   */
  full?: boolean
}

interface Poster {
  height: number
  tint: [light: string, deep: string]
  title: string
  line: string
  offers?: PosterOffer[]
  /** Headings between the offers, each with its distance from the upper edge of the poster. */
  headings?: [text: string, y: number][]
  /** Boxes that only hold text. */
  panels?: Panel[]
  /**
   * Some offers stand in boxes that aren't high enough for a picture above the text. true: such a box shows the picture
   * beside the text if it is wide enough. Otherwise it shows none.
   */
  pictured?: boolean
}

/** The texts and prices with which a poster offers a course or product. */
export function offerWords(course: boolean, id: number): Words {
  const { title, price, original_price, cover_img } = (course ? courseOf(id) : productOf(id))!
  const note = course ? taglineOf(id) : productOf(id)!.subtitle
  return { title, price, old: original_price, cover: wordsIn(cover_img), notes: note ? [note] : [] }
}

/** Places offers on a poster in rows of the same height. The offers in a row are equally wide and fill the row. */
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

/**
 * Breaks a title into at most two lines of `letters` characters: at its space if each part fits into a line, otherwise
 * where the first line is full.
 */
function linesOf(text: string, letters: number): string[] {
  const parts = text.split(' ')
  if (widthOf(text) > letters && parts.length === 2 && parts.every(part => widthOf(part) <= letters))
    return parts
  const lines = wrap(text, letters)
  return lines.length > 2 ? [lines[0]!, `${lines[1]}…`] : lines
}

interface Place {
  x: number
  y: number
  width: number
  height: number
}

const drawCover = (words: string, { x, y, width, height }: Place, deep: string) => {
  const { lines, size } = layOut(words.split(/[\n ]/), {
    width: width * 0.86,
    height: height * 0.8,
    largest: 44,
  })
  return `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="16" fill="${deep}" opacity=".12"/>
${lines
  .map(
    (line, i) =>
      `<text x="${x + width / 2}" y="${y + height / 2 + size * (0.36 + 1.3 * (i - (lines.length - 1) / 2))}" font-size="${size}" fill="${deep}" text-anchor="middle">${escapeMarkup(line)}</text>`,
  )
  .join('')}`
}

/** Draws the free gifts that come with a course, in rows of two. */
const drawPresents = (presents: string[], { x, y, width, height }: Place, deep: string) => {
  const high = height / Math.ceil(presents.length / 2)
  return presents
    .map((words, i) =>
      drawCover(
        words,
        {
          x: x + (i % 2) * (width / 2 + 8),
          y: y + Math.floor(i / 2) * high,
          width: width / 2 - 8,
          height: high - 16,
        },
        deep,
      ),
    )
    .join('')
}

function drawPanel({ y, height, lines, full }: Panel, deep: string) {
  const step = Math.min(130, (height - (full ? 50 : 260)) / lines.length)
  return `<rect x="30" y="${y}" width="690" height="${height}" rx="24" fill="#fff"/>
${lines.map((line, i) => `<text x="375" y="${y + 90 + step * i}" font-size="${i ? 32 : 42}" fill="${i ? '#555' : deep}" text-anchor="middle">${escapeMarkup(line)}</text>`).join('')}`
}

/** The height that stays free below the text about a course or product, because the page lays a button there. */
const buttonHeight = 96

function drawOffer(offer: PosterOffer, deep: string, pictured?: boolean) {
  const {
    x: left,
    y: top,
    width,
    height,
    title,
    price,
    old,
    cover = '',
    notes = [],
    presents,
    button,
  } = offer
  const art = height > 450 ? height - 300 : 0
  const isBeside = pictured && !art && width > 500
  const place = { x: left + 24, y: top + 24, width: width - 48, height: art - 20 }
  const beside = { ...place, width: Math.min(200, height - 48), height: height - 48 }
  const x = isBeside ? place.x + beside.width + 24 : place.x
  const letters = (left + width - 24 - x) / 28
  const lines = linesOf(title, letters)
  const y = top + art + 54
  const priceHeight = price ? 58 : 0
  // The height left for the notes below the title. If the picture is beside the text, the button is to the right of the
  // price, so it takes no height of its own.
  const room =
    height -
    art -
    54 -
    38 * lines.length -
    (isBeside ? Math.max(priceHeight, 40) : buttonHeight + priceHeight)
  const told: string[] = []
  for (const note of notes) {
    const more = wrap(note, (letters * 28) / 24)
    if (34 * (told.length + more.length) <= room + 10) told.push(...more)
  }
  const foot = y + 38 * lines.length + 34 * told.length
  return `<rect x="${left}" y="${top}" width="${width}" height="${height}" rx="24" fill="#fff"/>
${isBeside ? drawCover(cover, beside, deep) : ''}${art ? (presents ? drawPresents(presents, place, deep) : drawCover(cover, place, deep)) : ''}
${lines.map((line, i) => `<text x="${x}" y="${y + 38 * i}" font-size="28" fill="#2d2d2d">${escapeMarkup(line)}</text>`).join('')}
${told.map((line, i) => `<text x="${x}" y="${y + 38 * lines.length + 34 * i}" font-size="24" font-weight="400" fill="#6b6b6b">${escapeMarkup(line)}</text>`).join('')}
${price ? `<text x="${x}" y="${foot + 18}" font-size="42" fill="${deep}">¥${price}${old ? `<tspan dx="14" font-size="24" font-weight="400" fill="#6b6b6b" text-decoration="line-through">¥${old}</tspan>` : ''}</text>` : ''}
${button ? `<rect x="${left + width - 204}" y="${top + height - 78}" width="180" height="58" rx="29" fill="${deep}"/><text x="${left + width - 114}" y="${top + height - 39}" font-size="28" fill="#fff" text-anchor="middle">${button}</text>` : ''}`
}

const draw = ({
  height,
  tint: [light, deep],
  title,
  line,
  offers = [],
  headings = [],
  panels = [],
  pictured,
}: Poster) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="750" height="${height}" viewBox="0 0 750 ${height}" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-weight="600">
<defs><linearGradient id="g" x2="0" y2="1"><stop stop-color="${light}"/><stop offset="1" stop-color="${deep}"/></linearGradient></defs>
<rect width="750" height="${height}" fill="url(#g)"/>
<circle cx="650" cy="90" r="190" fill="#fff" opacity=".14"/><circle cx="60" cy="330" r="110" fill="#fff" opacity=".1"/>
<text x="375" y="170" font-size="84" fill="#fff" text-anchor="middle">${title}</text>
<text x="375" y="240" font-size="34" fill="#fff" text-anchor="middle">${line}</text>
${headings.map(([text, y]) => `<text x="375" y="${y}" font-size="38" fill="#fff" text-anchor="middle">${text}</text>`).join('')}
${panels.map(panel => drawPanel(panel, deep)).join('')}
${offers.map(offer => drawOffer(offer, deep, pictured)).join('')}</svg>`

/**
 * Serves a poster at a path and returns its address. The poster is drawn at each request, so its prices are up to date.
 */
export function salePoster(path: string, poster: () => Poster): string {
  answerDrawing(path, () => draw(poster()))
  return `/${path}`
}
