import { msg } from '@/runtime/feedback'
import { copyText } from './clipboard'
import { fromPhone } from './host'

/** Leaves the user to open an address that can't be shown here. To be called in a tap. */
export async function copyLink(address: string) {
  if (await copyText(address)) msg('链接已复制，请在浏览器中打开', 2500)
  else msg('复制失败')
}

/** Shows a web address outside the app. */
export async function openBrowser(address: string) {
  if (!(await fromPhone(phone => phone.openBrowser?.(address)))) await copyLink(address)
}
