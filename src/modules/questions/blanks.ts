const tagOrBlanks = /<\/?[a-z][^<>]*>|(\S) {2,}(?=\S)/gi

/**
 * A text, or markup, that shows as many blanks between two words or brackets as were written. They stay together: the
 * place for an answer, "(    )", would be torn where a line ends.
 */
export const withBlanks = (text?: string) =>
  String(text ?? '').replace(tagOrBlanks, (part, before?: string) =>
    before ? before + '\u00a0'.repeat(part.length - 1) : part,
  )
