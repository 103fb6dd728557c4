import { isWebAddress } from '@/platform/webView'

/** A "<" before a letter, with no ">" to close it. */
const loneSign = /<(?=\/?[a-z](?:[^<>"']|"[^"]*"|'[^']*')*(?:<|$))/gi

/** Read as a tag, the sign in "PaO2<PaCO2" would swallow what follows. */
export const keepSigns = (markup: string) => markup.replace(loneSign, '&lt;')

/** Of a picture or frame. Where scripts load what comes into sight, a tiny picture stands in its place until then. */
function addressOf(element: Element): string {
  const [shown = '', ...later] = ['src', 'data-src', 'data-original', 'data-actualsrc'].map(name =>
    element.getAttribute(name)?.trim(),
  )
  const address = shown && !shown.startsWith('data:') ? shown : later.find(Boolean) || shown
  // Phones may show the app by a protocol of their own.
  return address.replace(/^\/\//, 'https://')
}

/** Markup as its pictures show it. In the place of frames, in which strangers could do as they like, a link leads there. */
export function readMarkup(markup: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(keepSigns(markup), 'text/html')
  for (const code of body.querySelectorAll('style, script')) code.remove()
  for (const picture of body.querySelectorAll('img')) {
    const address = addressOf(picture)
    picture.setAttribute('src', address)
    // A picture without one has stayed on the computer where the text was written.
    if (!address || address.startsWith('file:')) picture.remove()
  }
  // iPhones would let them fill the screen.
  for (const video of body.querySelectorAll('video')) video.setAttribute('playsinline', '')
  for (const frame of body.querySelectorAll<HTMLElement>('iframe, embed')) {
    const address = addressOf(frame)
    if (!isWebAddress(address)) continue
    // The box around it kept room of its shape.
    if (frame.style.position === 'absolute') frame.parentElement!.removeAttribute('style')
    const link = body.ownerDocument.createElement('a')
    link.href = address
    link.textContent = '观看视频'
    frame.replaceWith(link)
  }
  return body
}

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
