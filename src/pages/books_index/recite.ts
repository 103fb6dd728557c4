/**
 * Hides the words that the user wants to recite. In the document, these words have the colour `color`. A background of
 * the same colour makes them unreadable. `color` must be written exactly as in the document's `style` attributes.
 * Nothing else is searched, because a colour's name, like "red", may also be a word of the text.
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
