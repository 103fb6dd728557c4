import { confirm, msg } from './feedback'

/**
 * The `<link>` and `<script>` elements whose files failed to load. The script in start.html collects them from the
 * page's first moment on.
 */
declare const lostFiles: Set<HTMLLinkElement | HTMLScriptElement>
/** Reloads the whole document and the files in `lostFiles`. Fails while the phone is offline. */
declare const startAnew: () => Promise<void>

/**
 * Thrown when code can't load until the whole document is reloaded: either the server has a newer version of the app,
 * or the browser remembers that a file failed and doesn't ask for it again.
 */
export class NeedsNewStart extends Error {
  constructor(message = '页面加载失败') {
    super(message)
  }

  begin() {
    return startAnew()
  }
}

const newVersion = '应用已更新，请重新加载'
const lostText = '加载失败，请重试'

async function fetchAnew(file: HTMLLinkElement | HTMLScriptElement) {
  const response = await fetch('href' in file ? file.href : file.src, { cache: 'reload' })
  const isPage = response.headers.get('Content-Type')?.includes('html')
  if (response.status === 404 || (response.ok && isPage)) throw new NeedsNewStart(newVersion)
  if (!response.ok) throw new Error(response.statusText)
  lostFiles.delete(file)
}

/**
 * Whether a style sheet has really loaded. Even if its file couldn't be loaded, the browser may create a style sheet,
 * but reading its rules then throws an error.
 */
function isReadable(sheet: CSSStyleSheet | null) {
  try {
    return !!sheet?.cssRules
  } catch {
    return false
  }
}

/**
 * Waits until a `<link>` element has loaded its styles. If that has failed, the element never asks for its file again.
 * So a copy replaces the element, and the browser asks for the file once more.
 */
function styled(link: HTMLLinkElement) {
  const isLost = lostFiles.delete(link) || !!link.sheet
  if (isReadable(link.sheet)) return undefined
  const asking = isLost ? (link.cloneNode() as HTMLLinkElement) : link
  const loaded = new Promise((resolve, reject) => {
    asking.onload = resolve
    asking.onerror = reject
  })
  if (isLost) link.replaceWith(asking)
  return loaded
}

/** Waits for the style sheets that the app's HTML file names. Without them, the app would start but be unreadable. */
export const startStyles = () =>
  fetchCode(() =>
    Promise.all(Array.from(document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]'), styled)),
  )

/**
 * Loads code by calling `load`. If that fails, fetches all files in `lostFiles` again, past the browser's cache, and
 * calls `load` once more.
 */
export async function fetchCode<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await load()
  } catch (error) {
    if (typeof lostFiles === 'undefined' || !lostFiles.size) throw error
    const fetched = await Promise.allSettled([...lostFiles].map(fetchAnew))
    const reasons = fetched.flatMap(result => (result.status === 'rejected' ? [result.reason] : []))
    return load().catch(() => {
      throw reasons.find(reason => reason instanceof NeedsNewStart) ?? reasons[0] ?? new NeedsNewStart()
    })
  }
}

async function offerNewStart(reason: NeedsNewStart) {
  const reply = await confirm({ text: reason.message, confirmText: '重新加载' })
  if (reply === 'ok') reason.begin().catch(() => msg(lostText))
}

/**
 * Use this for all code that isn't loaded at the start, like `loadCode(() => import('./Part.vue'))`. If only a reload
 * of the document helps, a dialog offers that. Pages use `fetchCode` instead: if a page can't load, the error and a
 * button to reload appear in its place.
 */
export async function loadCode<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await fetchCode(load)
  } catch (error) {
    if (error instanceof NeedsNewStart) offerNewStart(error)
    throw error
  }
}

/** Loads code that a tap needs. If that fails, it tells the user and returns nothing. */
export async function codeForTap<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await loadCode(load)
  } catch (error) {
    console.error(error)
    if (!(error instanceof NeedsNewStart)) msg(lostText)
    return undefined
  }
}
