import { edition, insideApp } from '@/config/edition'
import { settings } from '@/config/settings'
import { storage } from '@/runtime/storage'
import { parseQuery } from '@/runtime/url'
import { fromPhone, phoneHost, type ServiceFailure } from './host'
import { inWechat } from './wechat'

const authorizePage = 'https://open.weixin.qq.com/connect/oauth2/authorize'

/**
 * Leaves for WeChat's authorization page. WeChat then sends the browser back to `url`, with a code in the address
 * before the "#". With the scope "snsapi_base", WeChat asks the visitor nothing and sends them back at once. So its
 * page gets no entry in the browser's history: otherwise the back button would lead to WeChat and straight back here.
 */
export function leaveForWechat(url: string, scope: 'snsapi_base' | 'snsapi_userinfo') {
  const state = crypto.getRandomValues(new Uint32Array(4)).join('')
  storage.set('wechat_state', state)
  const query = new URLSearchParams({
    appid: settings.wechatAccount,
    redirect_uri: `${location.origin}${location.pathname}#${url}`,
    response_type: 'code',
    scope,
    state,
  })
  const address = `${authorizePage}?${query}#wechat_redirect`
  if (scope === 'snsapi_base') location.replace(address)
  else location.assign(address)
}

/**
 * What WeChat added to our page's address when it sent the browser back. `state` repeats the random number that
 * `leaveForWechat` had sent along.
 */
let answer: { code: string; state: string } | undefined

/**
 * Moves what WeChat has added to our page's address into `answer`. The code in it works only once, so it mustn't be in
 * the address any more when the user reloads the page.
 */
export function takeAnswer() {
  const { code = '', state } = parseQuery(location.search.slice(1))
  if (state === undefined) return
  answer = { code, state }
  history.replaceState(history.state, '', location.pathname + location.hash)
}

/**
 * Returns the code that WeChat has added to our page's address, or "" if WeChat answered without a code. Unlike
 * `returnedCode`, this doesn't check whether this browser has asked for the code. A second call returns nothing.
 */
export function anyReturnedCode(): string | undefined {
  if (!answer) return undefined
  const { code } = answer
  answer = undefined
  storage.remove('wechat_state')
  return code
}

/**
 * Returns the sign-in code that WeChat has added to our page's address, but only if this browser has asked for it. A
 * stranger's link may contain the stranger's own code, which would sign the user in to the stranger's account.
 */
export function returnedCode(): string | undefined {
  const isAsked = answer?.state === storage.get('wechat_state')
  const code = anyReturnedCode()
  return isAsked ? code : undefined
}

const askPhone = () =>
  phoneHost()
    .wechatSignIn?.()
    .catch((): ServiceFailure => ({ error: '微信登录失败' }))

/**
 * Asks WeChat for a code with which our server can sign the user in. The phone app gets the code at once. WeChat's
 * browser first has to leave for WeChat's authorization page. This then returns nothing, and the code comes later, when
 * WeChat sends the browser back to `url`.
 */
export async function wechatSignIn(url: string): Promise<{ code: string } | ServiceFailure | undefined> {
  const byPhone = askPhone()
  if (byPhone) return byPhone
  if (edition() === 'app' || !settings.wechatAccount) return { error: '当前环境不支持微信登录' }
  if (!inWechat()) return { error: '请在微信中打开本页面登录' }
  leaveForWechat(url, 'snsapi_userinfo')
  return undefined
}

/**
 * Like `wechatSignIn`, but for visitors who needn't sign in. The code that WeChat returns tells our server only the id
 * under which our official account on WeChat knows the visitor. So WeChat doesn't ask them for permission.
 */
export async function visitorCode(url: string): Promise<{ code: string } | ServiceFailure | undefined> {
  if (edition() === 'app' || insideApp()) return { error: '请在微信中打开本页面' }
  const byPhone = askPhone()
  if (byPhone) return byPhone
  if (!settings.wechatAccount) return { error: '当前环境不支持微信授权' }
  leaveForWechat(url, 'snsapi_base')
  return undefined
}

export const appleSignIn = async () => !!(await fromPhone(phone => phone.appleSignIn?.()))

export const appleIdentity = () => fromPhone(phone => phone.appleIdentity?.())
