import codes from 'qrcode'

const tints = {
  avatar: ['#ffb3c8', '#ff83a8'],
  course: ['#8fb9ff', '#6c8cff'],
  book: ['#ffc2d3', '#ff83a8'],
  goods: ['#ffd59e', '#ffb07a'],
  banner: ['#9cc4ff', '#7b86ff'],
  teacher: ['#b9e6d6', '#62c3a4'],
  medal: ['#ffe09a', '#f3ad45'],
  upright: ['#c3b1ff', '#7b86ff'],
  campaign: ['#ff9d5c', '#e5232b'],
  stage: ['#ff9d5c', '#e5232b'],
  eleven: ['#b45cff', '#5b1fd0'],
  winter: ['#4fb98a', '#14573c'],
  newYear: ['#ff8a5c', '#c21f1f'],
  harvest: ['#f0b45c', '#a8541a'],
  spring: ['#ffb9cf', '#dc5788'],
  lantern: ['#ffbe4d', '#d9442b'],
} as const

export type PictureKind = keyof typeof tints

const sizes: Record<PictureKind, [number, number]> = {
  avatar: [200, 200],
  course: [400, 280],
  book: [300, 400],
  goods: [400, 400],
  banner: [700, 220],
  teacher: [300, 300],
  medal: [200, 200],
  upright: [360, 640],
  campaign: [700, 220],
  stage: [750, 440],
  eleven: [400, 400],
  winter: [400, 400],
  newYear: [400, 400],
  harvest: [400, 400],
  spring: [400, 400],
  lantern: [400, 400],
}

/** The address of a drawn placeholder; "\n" in the text starts a new line. */
export const picture = (kind: PictureKind, text: string) =>
  `/files/drawn/${kind}/${encodeURIComponent(text)}.svg`

const escapeMarkup = (text: string) => text.replace(/[<>&"]/g, char => `&#${char.charCodeAt(0)};`)

const drawMedal = (
  text: string,
) => `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200" viewBox="0 0 200 200">
<defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="${tints.medal[0]}"/><stop offset="1" stop-color="${tints.medal[1]}"/></linearGradient></defs>
<path d="M60 120l-22 68 34-8 22 18 10-60zM140 120l22 68-34-8-22 18-10-60z" fill="#ff83a8"/>
<circle cx="100" cy="88" r="80" fill="url(#g)"/><circle cx="100" cy="88" r="64" fill="none" stroke="#fff" stroke-width="4" opacity=".7"/>
<text x="100" y="90" fill="#fff" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-weight="600" font-size="72" text-anchor="middle" dominant-baseline="central">${escapeMarkup(text)}</text></svg>`

export function drawPicture(kind: PictureKind, text: string): string {
  if (kind === 'medal') return drawMedal(text)
  const [width, height] = sizes[kind]
  const [from, to] = tints[kind]
  const lines = text.split('\n')
  const centred = kind === 'avatar' || kind === 'teacher'
  const size = centred
    ? width * 0.42
    : Math.min(height / 5, (width * 0.86) / Math.max(...lines.map(line => line.length)))
  const x = centred ? width / 2 : width * 0.08
  const y = centred ? height / 2 : height * 0.24
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">
<defs><linearGradient id="g" x2="1" y2="1"><stop stop-color="${from}"/><stop offset="1" stop-color="${to}"/></linearGradient></defs>
<rect width="100%" height="100%" fill="url(#g)"/>
<circle cx="${width * 0.86}" cy="${height}" r="${height * 0.45}" fill="#fff" opacity=".18"/>
<g fill="#fff" font-family="PingFang SC,Noto Sans CJK SC,sans-serif" font-weight="600" font-size="${size}" ${centred ? 'text-anchor="middle"' : ''}>
${lines.map((line, i) => `<text x="${x}" y="${y + i * size * 1.35}" dominant-baseline="central">${escapeMarkup(line)}</text>`).join('')}
</g></svg>`
}

/** The address of a QR picture that can be scanned. */
export const qrPicture = (text: string) => `/files/qr/${encodeURIComponent(text)}.svg`

export const drawQr = (text: string) => codes.toString(text, { type: 'svg', margin: 1 })
