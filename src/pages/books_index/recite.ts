/**
 * Covers the words that a document marks with a colour: their styles get it as background, too, whatever background
 * they have. The colour is matched as it is written, and in styles alone: the text may hold the same letters.
 */
export function coverWords(html: string, color: string): string {
  if (!color) return html
  const literal = color.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
  // "#f00" is no part of "#f00a2b", nor "red" of "darkred".
  const whole = new RegExp(`(^|[^\\w#-])(${literal})(?![\\w-])`, 'g')
  return html.replace(/<[^>]+>/g, tag =>
    tag.replace(/\sstyle\s*=\s*("[^"]*"|'[^']*')/gi, style =>
      style.replace(whole, '$1$2;background:$2 !important'),
    ),
  )
}
