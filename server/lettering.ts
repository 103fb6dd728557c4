/** Breaks text into lines of a given width, for the pictures and PDF documents that the sample server makes. */

/**
 * Splits text into words. Node has `Segmenter`, but TypeScript doesn't know it here: the project's settings leave out
 * what older web views lack.
 */
const { Segmenter } = Intl as unknown as {
  Segmenter: new (
    language: string,
    options: { granularity: 'word' },
  ) => { segment: (text: string) => Iterable<{ segment: string }> }
}
const segmenter = new Segmenter('zh', { granularity: 'word' })

export const escapeMarkup = (text: string) => text.replace(/[<>&"]/g, char => `&#${char.charCodeAt(0)};`)

/** The width of a text, counted in Chinese characters. Other characters are about half as wide. */
export const widthOf = (text: string) =>
  [...text].reduce((sum, char) => sum + (char < '\u2000' ? (char === ' ' ? 0.3 : 0.62) : 1), 0)

/** Words that `Segmenter` doesn't know and would tear apart. */
const terms =
  /(精讲课|冲刺课|纸质卷|返现券|纪念章|三十天|电解质|密卷|题库|口诀|随堂|掌中宝|口袋书|手账本|打卡本|冲刺班|精讲班|备考班)/

/** Splits a short text where lines may break. Numbers stay with their units, and punctuation with its word. */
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
      // Endings that belong to the word before them, like "学" in "护理学".
      (/^[学课卷卡尺册班表营券]$/.test(segment) && /^\p{Script=Han}{2,3}$/u.test(last ?? ''))
    if (last && belongs) pieces[pieces.length - 1] += segment
    else pieces.push(segment)
  }
  return pieces
}

/** Splits a long text after each character, but keeps punctuation with the character before it. */
const lettersOf = (text: string) => text.match(/.[，。；：、）”]*/gsu) ?? []

/**
 * Breaks a text into lines of at most `width` Chinese characters. Lines end between words, or with `anywhere` after any
 * character.
 */
export function wrap(text: string, width: number, { anywhere = false } = {}): string[] {
  const lines = ['']
  for (const piece of anywhere ? lettersOf(text) : piecesOf(text)) {
    const line = lines.at(-1)! + piece
    if (!lines.at(-1) || widthOf(line.trimEnd()) <= width) lines[lines.length - 1] = line
    else lines.push(piece)
  }
  return lines.map(line => line.trim())
}

/** Breaks paragraphs into lines, in the largest type that fits the box. */
export function layOut(
  paragraphs: string[],
  { width, height, largest }: { width: number; height: number; largest: number },
) {
  let best = { lines: paragraphs, size: 0 }
  let most = 0
  for (let letters = 2; letters <= Math.max(2, ...paragraphs.map(widthOf)) + 1; letters++) {
    const lines = paragraphs.flatMap(paragraph => wrap(paragraph, letters))
    const size = Math.min(largest, width / Math.max(1, ...lines.map(widthOf)), height / (1.35 * lines.length))
    // Fewer lines in smaller type read better than many in large type.
    const worth = size * 0.8 ** lines.length
    if (worth > most) [best, most] = [{ lines, size }, worth]
  }
  return best
}
