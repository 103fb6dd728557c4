import { ref } from 'vue'
import { anyReturnedCode, visitorCode } from '@/platform/signIn'
import { $http, apis, recordOf } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { isText } from '@/utils/shapes'

export const bookingRoute = '/pages/live/index'

const keptOpenid = leftover('live_openid', isText, { forNext: () => true })

/**
 * The visitor who books a lesson. WeChat identifies them by an id, the openid, which the browser stores for the next
 * visit.
 */
export function useVisitor() {
  const page = usePage()
  const openid = ref(keptOpenid.read() ?? '')

  async function identify(code: string) {
    // The code in the link works only once, so the server refuses it when the page is opened again. A visitor whose
    // openid is already known needn't see this error.
    const options = { type: 'post' as const, quiet: !!openid.value }
    const res = await $http<{ openid: string }>(apis.live_authorize, { code }, options, '/api/')
    const given = recordOf(res, 'openid')?.openid
    if (!given) return
    openid.value = given
    keptOpenid.store(given)
  }

  /**
   * Identifies the visitor through WeChat. If WeChat can't be asked, returns an error message. If the browser leaves
   * for WeChat's page, the promise never resolves, so `askAgain` shows no message.
   */
  async function askWechat() {
    const answer = await visitorCode(bookingRoute)
    if (!answer) return new Promise<never>(() => {})
    if ('error' in answer) return answer.error
    await identify(answer.code)
  }

  /**
   * Identifies the visitor by the code that WeChat or the link has brought, otherwise by the openid that the browser
   * has stored. A visitor with neither of them is sent to WeChat, unless they have just come back from there.
   */
  async function recognise() {
    const returned = anyReturnedCode()
    const code = returned ?? page.query.code
    if (code) await identify(code)
    else if (returned === undefined && !openid.value) await askWechat()
  }

  /** Called when a visitor taps the booking form before WeChat has identified them. It asks WeChat to do so. */
  async function askAgain() {
    const error = await askWechat()
    if (error) msg(error)
    else if (openid.value) msg('授权成功，请输入密码')
  }

  return { openid, recognise, askAgain }
}
