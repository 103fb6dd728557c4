import { edition, insideApp } from '@/config/edition'
import { msg } from '@/runtime/feedback'
import { after } from '@/utils/clock'
import { copyLink } from './browser'
import { phoneHost } from './host'
import { openAddress, postFile } from './webView'
import { inWechat } from './wechat'

/** Lets the browser download a file. */
export function download(name: string, file: Blob) {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // Some browsers read it only later.
  after(40_000, () => URL.revokeObjectURL(link.href))
}

/**
 * Gives the user a file to keep. The phone does it its own way, and the user is told how it went. WeChat's browser
 * downloads nothing: it shows the file, and its menu passes it on.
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

/** The same for a file of the web. The phone app fetches it; browsers download by themselves, in WeChat only another one. */
export async function saveFrom(address: string, name: string) {
  if (inWechat()) return copyLink(address)
  if (edition() === 'web' && !insideApp()) return openAddress(address)
  try {
    const answer = await fetch(address)
    if (!answer.ok) throw new Error(`Status ${answer.status}`)
    const file = await answer.blob()
    // It is here: the phone may take its time with it.
    saveFile(name, file)
  } catch {
    msg('文件保存失败')
  }
}
