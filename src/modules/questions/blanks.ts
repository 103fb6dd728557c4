const tagOrBlanks = /<\/?[a-z][^<>]*>|(\S)( +(?= [^\s)）])| {2,}(?=[)）]))/gi

/**
 * Browsers show several spaces in a row as a single one. This keeps them between words, in a text or in HTML. Lines can
 * still break between words, but not inside the gap for an answer, "(    )".
 */
export const withBlanks = (text?: string) =>
  String(text ?? '').replace(tagOrBlanks, (part, before?: string, blanks = '') =>
    before ? before + '\u00a0'.repeat(blanks.length) : part,
  )
