import { insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { msg } from '@/runtime/feedback'
import { download } from './files'
import { phoneHost } from './host'
import { postToHost } from './webView'
import { inWechat } from './wechat'

/**
 * Saves a picture in the phone's album; a browser downloads it. Returns whether that worked, or nothing in two cases:
 * for a web page inside the app, the app saves the picture and tells the user itself, and in WeChat's browser, the user
 * is asked to long-press the picture.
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
    // The phone itself downloads the picture, and it can't read files in the app's package. So it gets the picture's
    // address on the web edition's public site.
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

/** Saves pictures one after the other, and tells the user whether that worked. */
export async function savePictures(addresses: string[]) {
  const outcomes: (boolean | undefined)[] = []
  for (const address of addresses) outcomes.push(await savePicture(address))
  if (outcomes.includes(false)) msg('图片保存失败')
  else if (outcomes.includes(true)) msg('图片已保存')
}
