import { confirm, msg } from './feedback'

/** Links and scripts whose files were lost on their way: the entry page notes them from its first moment on. */
declare const lostFiles: Set<HTMLLinkElement | HTMLScriptElement>
/** Loads the document anew, with its lost files; fails as long as there is no line. */
declare const startAnew: () => Promise<void>

/** This document can't get the code any more: the server has a newer version, or the browser insists on a failure. */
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

/** A file that was lost gives a sheet, too, which nobody may read. */
function isReadable(sheet: CSSStyleSheet | null) {
  try {
    return !!sheet?.cssRules
  } catch {
    return false
  }
}

/** An element whose file was lost stays without it: a copy asks again. */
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

/** The styles of the entry page. Without them the app would be there, but unreadable. */
export const startStyles = () =>
  fetchCode(() =>
    Promise.all(Array.from(document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]'), styled)),
  )

/** After a failure, it fetches what was lost and tries once more; each further call does the same. */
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
 * All code that isn't there from the start comes through here, like `loadCode(() => import('./Part.vue'))`. Pages
 * themselves say in their place what `fetchCode` couldn't get.
 */
export async function loadCode<T>(load: () => Promise<T>): Promise<T> {
  try {
    return await fetchCode(load)
  } catch (error) {
    if (error instanceof NeedsNewStart) offerNewStart(error)
    throw error
  }
}

/** For a tap that needs code: nothing after a failure, of which the user is told. */
export async function codeForTap<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await loadCode(load)
  } catch (error) {
    console.error(error)
    if (!(error instanceof NeedsNewStart)) msg(lostText)
    return undefined
  }
}
