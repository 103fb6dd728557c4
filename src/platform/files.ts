import { edition, insideApp } from '@/config/edition'
import { msg } from '@/runtime/feedback'
import { after } from '@/utils/clock'
import { copyLink } from './browser'
import { phoneHost } from './host'
import { openAddress, postFile } from './webView'
import { inWechat } from './wechat'

export function download(name: string, file: Blob) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // Some browsers read the file only some time after the click. The file's address must still work then.
  after(40_000, () => URL.revokeObjectURL(link.href))
}

/**
 * Gives the user a file to keep. The phone app stores it and says whether that worked; browsers download it. WeChat's
 * browser can't download: it shows the file, and the user can send it on from the menu.
 */
export async function saveFile(name: string, file: Blob) {
  const safeName = name.replace(/[\\/:*?"<>|\p{Cc}]/gu, '_')
  if (insideApp()) return postFile(safeName, file)
  if (inWechat()) return location.assign(URL.createObjectURL(file))
  if (edition() === 'web') return download(safeName, file)
  const host = phoneHost()
  if (!host.saveFile) return msg('当前设备无法保存文件')
  const saved = await host.saveFile(safeName, file).catch(() => false)
  msg(saved ? '保存成功' : '文件保存失败')
}

/**
 * Like `saveFile`, but for a file that is still on a server. The phone app fetches the file first. A browser opens the
 * file's address, which starts the download. In WeChat's browser, the address is copied, so that the user can paste it
 * into another browser.
 */
export async function saveFrom(address: string, name: string) {
  if (inWechat()) return copyLink(address)
  if (edition() === 'web' && !insideApp()) return openAddress(address)
  try {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`Status ${answer.status}`)
    const file = await answer.blob()
    // Not awaited: the caller's button is disabled only until the file has been fetched, as storing it may take the
    // phone a while.
    saveFile(name, file)
  } catch {
    msg('文件保存失败')
  }
}
