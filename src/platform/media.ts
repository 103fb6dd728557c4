import { insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { msg } from '@/runtime/feedback'
import { download } from './files'
import { phoneHost } from './host'
import { postToHost } from './webView'
import { inWechat } from './wechat'

/**
 * Puts a picture among the phone's own; a browser downloads it. Nothing when the user hears of it in another way: the app
 * around a web page saves it and says how it went, and in WeChat's browser only a long press does.
 */
export async function savePicture(address: string): Promise<boolean | undefined> {
  if (insideApp()) {
    postToHost('保存相册', address)
    return undefined
  }
  if (inWechat()) {
    msg('请长按图片保存')
    return undefined
  }
  const host = phoneHost()
  try {
    // The phone fetches it itself, and doesn't reach the site of the app's package.
    if (host.savePicture) return await host.savePicture(new URL(address, settings.webUrl).href)
    const response = await fetch(address)
    if (!response.ok) return false
    const name = address.startsWith('data:')
      ? 'picture.jpg'
      : decodeURIComponent(new URL(address, location.href).pathname.split('/').at(-1)!)
    download(name, await response.blob())
    return true
  } catch {
    return false
  }
}

/** Saves pictures one after the other, and says how it went. */
export async function savePictures(addresses: string[]) {
  const outcomes: (boolean | undefined)[] = []
  for (const address of addresses) outcomes.push(await savePicture(address))
  if (outcomes.includes(false)) msg('图片保存失败')
  else if (outcomes.includes(true)) msg('图片已保存')
}
