import { ref } from 'vue'
import { anyReturnedCode, visitorCode } from '@/platform/signIn'
import { $http, apis, recordOf } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { storage } from '@/runtime/storage'

export const booking = '/pages/live/index'

/** Who books a lesson: the visitor as the official account knows them, by an openid that stays in the browser. */
export function useVisitor() {
  const page = usePage()
  const openid = ref(storage.get<string>('live_openid') ?? '')

  async function identify(code: string) {
    // A link keeps its code, which counts once: known visitors hear nothing of that.
    const options = { type: 'post', quiet: !!openid.value }
    const res = await $http<{ openid: string }>(apis.live_authorize, { code }, options, '/api/')
    const given = recordOf(res, 'openid')?.openid
    if (!given) return
    openid.value = given
    storage.set('live_openid', given)
  }

  /** Why there is no answer of WeChat, if it says so. Never done when the browser has left for it. */
  async function askWechat() {
    const answer = await visitorCode(booking)
    if (!answer) return new Promise<never>(() => {})
    if ('error' in answer) return answer.error
    await identify(answer.code)
  }

  /** By the code of a way back from WeChat or of the link, else as stored; only who comes without all that is sent to WeChat. */
  async function recognise() {
    const returned = anyReturnedCode()
    // Links from the app carry its session by the same name.
    const linked = page.query.code?.startsWith('qadu') ? undefined : page.query.code
    const code = returned ?? linked
    if (code) await identify(code)
    else if (returned === undefined && !openid.value) await askWechat()
  }

  /** After a tap. */
  async function askAgain() {
    const error = await askWechat()
    if (error) msg(error)
    else if (openid.value) msg('授权成功，请输入密码')
  }

  return { openid, recognise, askAgain }
}
