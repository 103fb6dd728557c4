const tagOrBlanks = /<\/?[a-z][^<>]*>|(\S)( +(?= [^\s)）])| {2,}(?=[)）]))/gi

/**
 * A text, or markup, that shows as many blanks between two words or brackets as were written. Lines end between words,
 * and nowhere in the place for an answer, "(    )".
 */
export const withBlanks = (text?: string) =>
  String(text ?? '').replace(tagOrBlanks, (part, before?: string, blanks = '') =>
    before ? before + '\u00a0'.repeat(blanks.length) : part,
  )
