import { msg } from './feedback'

/** Links and scripts whose files were lost on their way: the entry page notes them from its first moment on. */
declare const lostFiles: Set<HTMLLinkElement | HTMLScriptElement>
/** Loads the document anew, with its lost files. */
declare const startAnew: () => void

/** This document can't get the code any more: the server has a newer version, or the browser insists on a failure. */
export class NeedsNewStart extends Error {
  begin() {
    startAnew()
  }
}

const newVersion = '应用已更新，请重新加载'

async function fetchAnew(file: HTMLLinkElement | HTMLScriptElement) {
  const response = await fetch('href' in file ? file.href : file.src, { cache: 'reload' })
  const isPage = response.headers.get('Content-Type')?.includes('html')
  if (response.status === 404 || (response.ok && isPage)) throw new NeedsNewStart(newVersion)
  if (!response.ok) throw new Error(response.statusText)
  lostFiles.delete(file)
}

/** An element whose file was lost stays without it: a copy asks again. */
function styled(link: HTMLLinkElement) {
  const isLost = lostFiles.delete(link)
  if (link.sheet && !isLost) return undefined
  const asking = isLost ? (link.cloneNode() as HTMLLinkElement) : link
  const loaded = new Promise((resolve, reject) => {
    asking.onload = resolve
    asking.onerror = reject
  })
  if (isLost) link.replaceWith(asking)
  return loaded
}

/** Those of the entry page. Without them the app would be there, but unreadable. */
export const startStyles = () =>
  loadCode(() =>
    Promise.all(Array.from(document.querySelectorAll<HTMLLinkElement>('link[rel=stylesheet]'), styled)),
  )

/**
 * All code that isn't there from the start comes through here, like `loadCode(() => import('./Part.vue'))`. After a
 * failure, it fetches what was lost and tries once more; each further call does the same.
 */
export async function loadCode<T>(load: () => Promise<T>): Promise<T> {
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

/** For a tap that needs code: nothing after a failure, of which the user is told. */
export async function codeForTap<T>(load: () => Promise<T>): Promise<T | undefined> {
  try {
    return await loadCode(load)
  } catch (error) {
    console.error(error)
    msg((error instanceof NeedsNewStart && error.message) || '加载失败，请重试')
    return undefined
  }
}
