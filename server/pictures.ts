import codes from 'qrcode'
import { escapeMarkup, layOut } from './lettering'

/** The colours of a placeholder picture: two for the gradient behind the text, then one for the text. */
const tints = {
  pink: ['#ffdbe5', '#ffb5ca', '#8f1a45'],
  blue: ['#dfeaff', '#b7ceff', '#27469a'],
  orange: ['#fff0da', '#ffd6a8', '#8a3f0a'],
  green: ['#dcf4eb', '#b2e3d1', '#17614a'],
  gold: ['#ffe09a', '#f3ad45', '#6d3f00'],
  violet: ['#e8e1ff', '#c4bdff', '#45349b'],
  // Strong colours with white text, for the pictures of campaigns.
  red: ['#d9392a', '#b3161c', '#fff'],
  rust: ['#c9500f', '#94330a', '#fff'],
  eleven: ['#8a3fe0', '#5b1fd0', '#fff'],
  winter: ['#2c7f5a', '#14573c', '#fff'],
  newYear: ['#cf3f22', '#a81a1a', '#fff'],
  harvest: ['#a9611b', '#80400f', '#fff'],
  spring: ['#cf3a74', '#a8265a', '#fff'],
  lantern: ['#c8471a', '#a82a1a', '#fff'],
} as const

export type Tint = keyof typeof tints

const shapes = {
  avatar: [200, 200, 'pink'],
  course: [400, 280, 'blue'],
  book: [300, 400, 'pink'],
  goods: [400, 400, 'orange'],
  banner: [700, 220, 'blue'],
  teacher: [300, 300, 'green'],
  medal: [200, 200, 'gold'],
  upright: [360, 640, 'violet'],
  stage: [750, 440, 'red'],
  // Pages lay a play button on the right of this picture, so `drawPicture` moves its text to the left.
  film: [700, 220, 'orange'],
} as const satisfies Record<string, [number, number, Tint]>

type Shape = keyof typeof shapes

/** The address at which the server draws a placeholder picture. "\n" in the text starts a new line. */
export const picture = (shape: Shape, text: string, tint?: Tint) =>
  `/files/drawn/${shape}${tint ? `-${tint}` : ''}/${encodeURIComponent(text)}.svg`

/**
 * Whether a picture comes with the app's build. This is so for the pictures in `files/static` and `files/campaign`,
 * because the app's own code names them. The app learns the paths of all other pictures from the server.
 */
export const comesWithBuild = (path: string) => /^files\/(static|campaign)\//.test(path)

/**
 * The picture of a prize. It shows the number in the prize's name, like 7 for "会员7天". If there is no number, it shows
 * the name's first character.
 */
export const prizePicture = (name: string) => picture('medal', name.match(/\d+/)?.[0] ?? name[0]!)

/** The text on a placeholder picture, read from the picture's address. */
export const wordsIn = (address: string) => decodeURIComponent(address.replace(/.*\/|\.svg$/g, ''))

const font = 'font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-weight="600"'

const drawMedal = (
  text: string,
) => `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200" viewBox="0 0 200 200">
<defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="${tints.gold[0]}"/><stop offset="1" stop-color="${tints.gold[1]}"/></linearGradient></defs>
<path d="M60 120l-22 68 34-8 22 18 10-60zM140 120l22 68-34-8-22 18-10-60z" fill="#ff83a8"/>
<circle cx="100" cy="88" r="80" fill="url(#g)"/><circle cx="100" cy="88" r="64" fill="none" stroke="#fff" stroke-width="4" opacity=".7"/>
${letter([text], { x: 100, y: 88, width: 108, height: 100, largest: 72, colour: tints.gold[2] })}</svg>`

interface Box {
  /** `x` and `y` are the middle of the text, `width` and `height` the room that it may fill. */
  x: number
  y: number
  width: number
  height: number
  largest: number
  colour: string
}

/** Returns the SVG markup for the text on a placeholder picture. The text is as large as its box allows. */
function letter(paragraphs: string[], { x, y, colour, ...box }: Box): string {
  const { lines, size } = layOut(paragraphs, box)
  return `<g fill="${colour}" ${font} font-size="${size}" text-anchor="middle">${lines
    .map(
      (line, i) =>
        `<text x="${x}" y="${y + (i - (lines.length - 1) / 2) * size * 1.35}" dominant-baseline="central">${escapeMarkup(line)}</text>`,
    )
    .join('')}</g>`
}

/**
 * Draws a placeholder. `kind` is its shape, like "goods". A tint can follow, like "goods-red", and replaces the usual
 * tint of the shape.
 */
export function drawPicture(kind: string, text: string): string {
  const [shape, chosen] = kind.split('-') as [Shape, Tint?]
  if (shape === 'medal') return drawMedal(text)
  const [width, height, usual] = shapes[shape]
  const [from, to, colour] = tints[chosen ?? usual]
  // Pages cut off the sides of wide pictures, and crop all other pictures to a square. The text stays within the part
  // that remains visible.
  const square = Math.min(width, height)
  const isWide = width > 1.5 * height
  // In the app's lists, a badge hides the lower edge of a cover, so the text on the cover stands above the middle.
  const middle = { course: 0.41, goods: 0.45, book: 0.45 }[shape as string] ?? 0.5
  const isFilm = shape === 'film'
  const words = letter(text.split(isWide ? '\n' : /[\n ]/), {
    x: width * (isFilm ? 0.4 : 0.5),
    y: height * middle,
    width: isWide ? width * (isFilm ? 0.64 : 0.72) : square * 0.82,
    height: square * (shape === 'course' ? 0.6 : 0.7),
    largest: square * (text.length > 2 ? 0.22 : 0.42),
    colour,
  })
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
<defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs>
<rect width="100%" height="100%" fill="url(#g)"/>
<circle cx="${width * 0.86}" cy="${height}" r="${height * 0.45}" fill="#fff" opacity=".14"/>
${words}</svg>`
}

/** The address of a picture with a QR code that contains the text. */
export const qrPicture = (text: string) => `/files/qr/${encodeURIComponent(text)}.svg`

export const drawQr = (text: string) => codes.toString(text, { type: 'svg', margin: 1 })

/** Draws a QR code as a PNG, because photo albums take no SVG. */
export const paintQr = async (text: string) =>
  new Uint8Array(await codes.toBuffer(text, { width: 600, margin: 1 }))
