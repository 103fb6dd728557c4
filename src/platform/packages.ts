import { type DownloadOptions, fromPhone, phoneHost } from './host'

/** Downloads the package of an update. Returns nothing if the download can't start or breaks off. */
export const downloadPackage = (url: string, onState?: DownloadOptions['onState']) =>
  fromPhone(phone => phone.download?.(url, { onState }))

export const installPackage = async (file: string) =>
  !!(await fromPhone(phone => phone.installPackage?.(file)))

/** Replaces the app's pages and scripts with those in a downloaded file, and restarts the app. */
export async function installResources(file: string) {
  try {
    if (await phoneHost().installResources?.(file)) phoneHost().restart?.()
  } catch (error) {
    console.warn('resources not installed', error)
  }
}
