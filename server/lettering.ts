/** Text in drawings and on printed pages, in lines that fit. */

/** Missing in older web views, so the compiler doesn't know it; Node has it. */
const { Segmenter } = Intl as unknown as {
  Segmenter: new (
    language: string,
    options: { granularity: 'word' },
  ) => { segment: (text: string) => Iterable<{ segment: string }> }
}
const segmenter = new Segmenter('zh', { granularity: 'word' })

export const escapeMarkup = (text: string) => text.replace(/[<>&"]/g, char => `&#${char.charCodeAt(0)};`)

/** In Chinese letters: others are about half as wide. */
export const widthOf = (text: string) =>
  [...text].reduce((sum, char) => sum + (char < '\u2000' ? (char === ' ' ? 0.3 : 0.62) : 1), 0)

/** Words of ours that no dictionary has. */
const terms =
  /(精讲课|冲刺课|纸质卷|返现券|纪念章|三十天|电解质|密卷|题库|口诀|随堂|掌中宝|口袋书|手账本|打卡本|冲刺班|精讲班|备考班)/

/** What may not be torn apart in a few words: words, numbers with what they count, and the marks that belong to them. */
function piecesOf(text: string): string[] {
  const pieces: string[] = []
  const words = text
    .split(terms)
    .flatMap(part =>
      terms.test(part) ? part : Array.from(segmenter.segment(part), ({ segment }) => segment),
    )
  for (const segment of words) {
    const last = pieces.at(-1)
    const belongs =
      /^[，。、！？：；）》”…·%元+/ ]/.test(segment) ||
      /[（《“¥+\d]$/.test(last ?? '') ||
      /^[一二三四五六七八九十两]+$/.test(last ?? '') ||
      // As in "护理学".
      (/^[学课卷卡尺册班表营券]$/.test(segment) && /^\p{Script=Han}{2,3}$/u.test(last ?? ''))
    if (last && belongs) pieces[pieces.length - 1] += segment
    else pieces.push(segment)
  }
  return pieces
}

/** Longer texts break after any letter, but for the marks that belong to it. */
const lettersOf = (text: string) => text.match(/.[，。；：、）”]*/gsu) ?? []

/** Lines of at most a width, in letters. They break between words, or `anywhere`. */
export function wrap(text: string, width: number, { anywhere = false } = {}): string[] {
  const lines = ['']
  for (const piece of anywhere ? lettersOf(text) : piecesOf(text)) {
    const line = lines.at(-1)! + piece
    if (!lines.at(-1) || widthOf(line.trimEnd()) <= width) lines[lines.length - 1] = line
    else lines.push(piece)
  }
  return lines.map(line => line.trim())
}

/** Paragraphs in lines, at the largest size that fits a box. */
export function layOut(
  paragraphs: string[],
  { width, height, largest }: { width: number; height: number; largest: number },
) {
  let best = { lines: paragraphs, size: 0 }
  let most = 0
  for (let letters = 2; letters <= Math.max(2, ...paragraphs.map(widthOf)) + 1; letters++) {
    const lines = paragraphs.flatMap(paragraph => wrap(paragraph, letters))
    const size = Math.min(largest, width / Math.max(1, ...lines.map(widthOf)), height / (1.35 * lines.length))
    // Few lines read better than large ones.
    const worth = size * 0.8 ** lines.length
    if (worth > most) [best, most] = [{ lines, size }, worth]
  }
  return best
}
