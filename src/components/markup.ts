import { isWebAddress } from '@/platform/webView'

/** A "<" before a letter, with no ">" to close it. */
const loneSign = /<(?=\/?[a-z](?:[^<>"']|"[^"]*"|'[^']*')*(?:<|$))/gi

/**
 * Escapes each "<" that begins no tag. Otherwise the "<" in "PaO2<PaCO2" would be read as the start of a tag, and the
 * text after it would be lost.
 */
export const keepSigns = (markup: string) => markup.replace(loneSign, '&lt;')

/**
 * The address of a picture or frame. On pages that load pictures only when they come into sight, `src` holds a tiny
 * placeholder, and another attribute the real address.
 */
function addressOf(element: Element): string {
  const [shown = '', ...later] = ['src', 'data-src', 'data-original', 'data-actualsrc'].map(name =>
    element.getAttribute(name)?.trim(),
  )
  const address = shown && !shown.startsWith('data:') ? shown : later.find(Boolean) || shown
  // An address like "//a.example/b.png" takes the protocol of the page, which may not be https inside the phone app.
  return address.replace(/^\/\//, 'https://')
}

/**
 * Reads markup and gives its pictures their real addresses. Frames become links, because we can't control what the page
 * in a frame does.
 */
export function readMarkup(markup: string): HTMLElement {
  const { body } = new DOMParser().parseFromString(keepSigns(markup), 'text/html')
  for (const code of body.querySelectorAll('style, script')) code.remove()
  for (const picture of body.querySelectorAll('img')) {
    const address = addressOf(picture)
    picture.setAttribute('src', address)
    // A picture without an address, or with a `file:` address, exists only on the computer where the text was written.
    if (!address || address.startsWith('file:')) picture.remove()
  }
  // Without this, iPhones play videos on the full screen.
  for (const video of body.querySelectorAll('video')) video.setAttribute('playsinline', '')
  for (const frame of body.querySelectorAll<HTMLElement>('iframe, embed')) {
    const address = addressOf(frame)
    if (!isWebAddress(address)) continue
    // A link replaces the frame. If the frame was positioned absolutely, the box around it has a style that reserves
    // space for it. The link doesn't need this space.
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
