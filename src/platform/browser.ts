import { msg } from '@/runtime/feedback'
import { copyText } from './clipboard'
import { fromPhone } from './host'

/**
 * Copies the address of a page or file that can't be opened here, and asks the user to open it in a browser. Call this
 * during a tap, or copying may be refused.
 */
export async function copyLink(address: string) {
  if (await copyText(address)) msg('链接已复制，请在浏览器中打开', 2500)
  else msg('复制失败')
}

/** Opens a web address in the phone's browser. If the app can't do that, it copies the address for the user. */
export async function openBrowser(address: string) {
  if (!(await fromPhone(phone => phone.openBrowser?.(address)))) await copyLink(address)
}
