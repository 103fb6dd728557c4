import { ref } from 'vue'
import { anyReturnedCode, visitorCode } from '@/platform/signIn'
import { $http, apis, recordOf } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { isText } from '@/utils/shapes'

export const bookingRoute = '/pages/live/index'

const keptOpenid = leftover('live_openid', isText, { forNext: () => true })

/** The visitor who books a lesson. The official account knows them by an openid, which the browser keeps. */
export function useVisitor() {
  const page = usePage()
  const openid = ref(keptOpenid.read() ?? '')

  async function identify(code: string) {
    // A code works only once but stays in the link, so the server may refuse it. A visitor who is already known needn't
    // see that.
    const options = { type: 'post' as const, quiet: !!openid.value }
    const res = await $http<{ openid: string }>(apis.live_authorize, { code }, options, '/api/')
    const given = recordOf(res, 'openid')?.openid
    if (!given) return
    openid.value = given
    keptOpenid.store(given)
  }

  /**
   * Identifies the visitor through WeChat. If WeChat refuses, gives WeChat's reason. If the browser leaves for WeChat's
   * page, the promise never resolves.
   */
  async function askWechat() {
    const answer = await visitorCode(bookingRoute)
    if (!answer) return new Promise<never>(() => {})
    if ('error' in answer) return answer.error
    await identify(answer.code)
  }

  /**
   * Identifies the visitor by a code from WeChat or the link, otherwise by the stored openid. Only a visitor without
   * either is sent to WeChat.
   */
  async function recognise() {
    const returned = anyReturnedCode()
    const code = returned ?? page.query.code
    if (code) await identify(code)
    else if (returned === undefined && !openid.value) await askWechat()
  }

  /** Called when an unknown visitor taps the form. */
  async function askAgain() {
    const error = await askWechat()
    if (error) msg(error)
    else if (openid.value) msg('授权成功，请输入密码')
  }

  return { openid, recognise, askAgain }
}
