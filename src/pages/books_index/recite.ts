/**
 * Covers the words that a document marks with `color`, by giving them a background of the same colour. `color` must be
 * written exactly as in the document's `style` attributes. Only these are searched, as the text itself may contain the
 * same letters.
 */
export function coverWords(html: string, color: string): string {
  if (!color) return html
  const literal = color.replace(/[.*+?^${}()|[\]\\]/g, '\\$&')
  // Matches whole colours only: not "#f00" in "#f00a2b", nor "red" in "darkred".
  const whole = new RegExp(`(^|[^\\w#-])(${literal})(?![\\w-])`, 'g')
  return html.replace(/<[^>]+>/g, tag =>
    tag.replace(/\sstyle\s*=\s*("[^"]*"|'[^']*')/gi, style =>
      style.replace(whole, '$1$2;background:$2 !important'),
    ),
  )
}
