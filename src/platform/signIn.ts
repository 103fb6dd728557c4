import { edition } from '@/config/edition'
import { settings } from '@/config/settings'
import { storage } from '@/runtime/storage'
import { parseQuery } from '@/runtime/url'
import { type AppleIdentity, phoneHost, type ServiceFailure } from './host'
import { insideApp } from './webView'
import { inWechat } from './wechat'

const authorizePage = 'https://open.weixin.qq.com/connect/oauth2/authorize'

/**
 * Leaves for WeChat's authorization, which leads back to `url` of this edition with a code before the "#". "snsapi_base"
 * asks the visitor nothing, so that the way back doesn't lead through it either.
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

const clearAnswer = () => {
  storage.remove('wechat_state')
  history.replaceState(history.state, '', location.pathname + location.hash)
}

/** The code that WeChat sent the visitor back with. It is given once, and only to who had asked for it. */
export function returnedCode(): string | undefined {
  const { code, state } = parseQuery(location.search.slice(1))
  const asked = storage.get('wechat_state')
  if (!code || !asked) return undefined
  clearAnswer()
  return state === asked ? code : undefined
}

/** The same, whoever sent the visitor to WeChat; "" when WeChat gave no code. */
export function anyReturnedCode(): string | undefined {
  const { code, state } = parseQuery(location.search.slice(1))
  if (code === undefined && state === undefined) return undefined
  clearAnswer()
  return code ?? ''
}

/** An authorization code of WeChat; nothing when the browser has left for it and will come back to `url`. */
export async function wechatSignIn(url: string): Promise<{ code: string } | ServiceFailure | undefined> {
  const host = phoneHost()
  if (host.wechatSignIn) return host.wechatSignIn()
  if (edition() === 'app' || !settings.wechatAccount) return { error: '当前环境不支持微信登录' }
  if (!inWechat()) return { error: '请在微信中打开本页面登录' }
  leaveForWechat(url, 'snsapi_userinfo')
  return undefined
}

/** The code by which the official account knows its visitor, who isn't asked; otherwise like `wechatSignIn`. */
export async function visitorCode(url: string): Promise<{ code: string } | ServiceFailure | undefined> {
  if (edition() === 'app' || insideApp()) return { error: '请在微信中打开本页面' }
  const host = phoneHost()
  if (host.wechatSignIn) return host.wechatSignIn()
  if (!settings.wechatAccount) return { error: '当前环境不支持微信授权' }
  leaveForWechat(url, 'snsapi_base')
  return undefined
}

export const appleSignIn = async (): Promise<boolean> => (await phoneHost().appleSignIn?.()) ?? false

export const appleIdentity = async (): Promise<AppleIdentity | undefined> => phoneHost().appleIdentity?.()
