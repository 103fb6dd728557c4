/** A "<" before a letter, with no ">" to close it. */
const loneSign = /<(?=\/?[a-z](?:[^<>"']|"[^"]*"|'[^']*')*(?:<|$))/gi

/** Read as a tag, the sign in "PaO2<PaCO2" would swallow what follows. */
export const keepSigns = (markup: string) => markup.replace(loneSign, '&lt;')

/** Marks each occurrence of a word in the texts below a node, also where it runs through several elements. */
export function markText(root: Node, word: string) {
  const walker = document.createTreeWalker(root, NodeFilter.SHOW_TEXT)
  const texts: Text[] = []
  while (walker.nextNode()) texts.push(walker.currentNode as Text)

  const whole = texts.map(({ data }) => data).join('')
  const found: number[] = []
  for (let at = whole.indexOf(word); at >= 0; at = whole.indexOf(word, at + word.length)) found.push(at)

  let start = 0
  for (const text of texts) {
    const { data } = text
    const parts: (string | Node)[] = []
    let done = 0
    for (const at of found) {
      const from = Math.max(at - start, 0)
      const to = Math.min(at - start + word.length, data.length)
      if (from >= to) continue
      const mark = document.createElement('mark')
      mark.textContent = data.slice(from, to)
      parts.push(data.slice(done, from), mark)
      done = to
    }
    if (parts.length) text.replaceWith(...parts, data.slice(done))
    start += data.length
  }
}
