import { type DownloadOptions, phoneHost } from './host'

/** Nothing when the download can't start or breaks off. */
export async function downloadPackage(url: string, onState?: DownloadOptions['onState']) {
  try {
    return await phoneHost().download?.(url, { onState })
  } catch {
    return undefined
  }
}

export async function installPackage(file: string): Promise<boolean> {
  try {
    return (await phoneHost().installPackage?.(file)) ?? false
  } catch {
    return false
  }
}

/** Puts new resources into the app and starts it anew. */
export async function installResources(file: string) {
  try {
    if (await phoneHost().installResources?.(file)) phoneHost().restart?.()
  } catch (error) {
    console.warn('resources not installed', error)
  }
}
