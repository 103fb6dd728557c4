const tagOrBlanks = /<\/?[a-z][^<>]*>|(\S)( +(?= [^\s)）])| {2,}(?=[)）]))/gi

/**
 * Keeps runs of spaces in a text or in HTML, which browsers would show as a single space. Lines can still break between
 * words, but not inside the gap for an answer, "(    )".
 */
export const withBlanks = (text?: string) =>
  String(text ?? '').replace(tagOrBlanks, (part, before?: string, blanks = '') =>
    before ? before + '\u00a0'.repeat(blanks.length) : part,
  )
