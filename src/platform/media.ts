import { msg } from '@/runtime/feedback'
import { download } from './files'
import { phoneHost } from './host'
import { insideApp, postToHost } from './webView'
import { inWechat } from './wechat'

/**
 * Puts a picture among the phone's own; a browser downloads it. Nothing for a web page of the app: the app around it
 * does it, and says how it went. In WeChat's browser only its own menu saves pictures.
 */
export async function savePicture(address: string): Promise<boolean | undefined> {
  if (insideApp()) {
    postToHost('保存相册', address)
    return undefined
  }
  if (inWechat()) return false
  const host = phoneHost()
  try {
    if (host.savePicture) return await host.savePicture(new URL(address, location.href).href)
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
export async function keepPictures(addresses: string[]) {
  const outcomes: (boolean | undefined)[] = []
  for (const address of addresses) outcomes.push(await savePicture(address))
  if (outcomes.includes(false)) msg('图片保存失败')
  else if (outcomes.includes(true)) msg('图片已保存')
}
