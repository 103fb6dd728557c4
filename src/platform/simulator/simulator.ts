import { appConfig } from '@/config/appConfig'
import { settings } from '@/config/settings'
import { loadCode } from '@/runtime/code'
import { now } from '@/utils/clock'
import { download } from '../files'
import type { CoinStore, PaymentOutcome, PaymentService, PhoneHost, Player, StoreTransaction } from '../host'
import type { PageShare, WechatSdk } from '../wechat'
import { choose } from './choose'

/**
 * The ways to agree in the simulated sign-in dialog, each with the code that tells the sample server whom to sign in.
 */
const identities = { 允许: 'sample-user', '允许（未绑定手机号）': 'new-user', '允许（新用户）': 'newcomer' }
const allowed = Object.keys(identities) as (keyof typeof identities)[]
let appleId: string | undefined

let cache = [
  { name: 'pictures', isFolder: true, size: 3_400_000 },
  { name: 'videos', isFolder: true, size: 25_300_000 },
  { name: 'last.log', isFolder: false, size: 1536 },
]

const payments = { wxpay: '微信支付', alipay: '支付宝支付', appleiap: '苹果支付' }
const paymentOutcomes = ['支付成功' as const, '取消支付' as const, '支付失败' as const]
const shareTargets = { friend: '微信好友', moments: '微信朋友圈', copy: '复制', more: '更多' }

const heardLate = '支付成功，服务器30秒后得知'
const unanswered = '支付成功，手机没有回音'

/**
 * Simulates a payment. This also tells the sample server that the order is paid, as a real payment service would: the
 * server never learns that from the app.
 */
async function payOrder(service: PaymentService, prepay: unknown): Promise<PaymentOutcome> {
  const choice = await choose(payments[service], [...paymentOutcomes, heardLate, unanswered])
  if (choice === '取消支付') return 'cancelled'
  if (choice === '支付失败') return 'failed'
  const delay = choice === heardLate ? 30 : undefined
  const response = await fetch(`${settings.apiHost}/mobile/payment/report`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ prepay, delay }),
    // The request goes on even if the app ends in the meantime.
    keepalive: true,
  })
  if ((await response.json()).code !== 1) return 'failed'
  if (choice !== unanswered) return 'paid'
  // Makes the app believe that the user has come back from the payment app, but never tells how the payment ended.
  document.dispatchEvent(new Event('visibilitychange'))
  return new Promise(() => {})
}

/**
 * Purchases that were paid, but for which `finish` wasn't called yet. They are stored, as a real store also remembers
 * them after the app was closed.
 */
const openPurchases = {
  key: 'simulator:purchases',
  read: (): (StoreTransaction & { id: number })[] =>
    JSON.parse(localStorage.getItem(openPurchases.key) ?? '[]'),
  write: (purchases: unknown[]) => localStorage.setItem(openPurchases.key, JSON.stringify(purchases)),
}

const coinStore: CoinStore = {
  async channels() {
    return [{ id: 'appleiap' }]
  },

  async products(ids) {
    return ids.map(productid => ({ productid }))
  },

  async buy({ productid, username }) {
    const choice = await choose(payments.appleiap, paymentOutcomes, productid)
    if (choice !== '支付成功') throw new Error(choice)
    const id = now()
    const purchase = {
      id,
      payment: { productid, username, quantity: '1' },
      transactionState: '1',
      transactionReceipt: `appleiap/${productid}/${id}`,
    }
    openPurchases.write([...openPurchases.read(), purchase])
    return purchase
  },

  async restore() {
    return openPurchases.read()
  },

  async finish(transaction) {
    const { id } = transaction as { id?: number }
    openPurchases.write(openPurchases.read().filter(purchase => purchase.id !== id))
  },
}

/** Stand-ins for the phone's services. Many ask the developer for the result, for example whether a payment fails. */
export const simulatedPhone: PhoneHost = {
  async versions() {
    return { app: appConfig.resources, resources: appConfig.resources }
  },

  async download(url, { onState }) {
    onState?.('started', 0)
    const response = await fetch(url)
    onState?.('connected', 0)
    const size = (await response.blob()).size
    onState?.('receiving', size ? 1 : 0)
    onState?.('finished', 1)
    return { status: response.status, file: url }
  },

  async installPackage() {
    return (await choose('安装应用', ['安装', '安装失败'])) === '安装'
  },

  async installResources() {
    return true
  },

  restart: () => location.reload(),

  async cacheSize() {
    return cache.reduce((sum, { size }) => sum + size, 0)
  },

  async clearCache() {
    cache = []
    return true
  },

  async cacheEntries() {
    return cache
  },

  async removeCacheEntry({ name }) {
    cache = cache.filter(entry => entry.name !== name)
    return true
  },

  async wechatSignIn() {
    const choice = await choose('微信授权', [...allowed, '拒绝', '未安装微信'])
    if (choice === '拒绝') return { error: '用户取消', number: -2 }
    if (choice === '未安装微信') return { error: '未安装微信客户端', number: -1002 }
    return { code: identities[choice] }
  },

  async appleSignIn() {
    const choice = await choose('通过 Apple 登录', [...allowed, '拒绝', '无法读取用户信息'])
    appleId = choice in identities ? identities[choice as keyof typeof identities] : undefined
    return choice !== '拒绝'
  },

  async appleIdentity() {
    return appleId ? { openId: appleId } : undefined
  },

  pay: payOrder,

  inAppPurchase: coinStore,

  async share(target, { title, href }) {
    return (await choose(shareTargets[target], ['分享', '取消分享'], `${title}\n${href}`)) === '分享'
  },

  async saveFile(name, file) {
    const isSaved = (await choose('保存文件', ['保存', '取消'], name)) === '保存'
    if (isSaved) download(name, file)
    return isSaved
  },

  openStore(address) {
    choose('应用商店', ['返回'], address)
  },

  async openBrowser(address) {
    const isOpened = (await choose('浏览器', ['打开', '无法打开'], address)) === '打开'
    if (isOpened) window.open(address, '_blank', 'noopener')
    return isOpened
  },

  playProtected(box, { id }, options) {
    const name = document.createElement('small')
    name.textContent = `加密视频 ${id}`
    name.style.cssText = 'position: absolute; z-index: 1; padding: 4px 8px; color: #fff; pointer-events: none'
    box.append(name)
    const film = id.includes('ecg') ? 'ecg' : 'lesson'
    const url = `${settings.apiHost}/files/media/${film}.webm`
    let player: Player | undefined
    let isOver = false
    // The player's code is loaded only when a video is opened, so that the app starts faster. Pages with videos have
    // usually loaded it by then.
    loadCode(() => import('../player')).then(({ createPlayer }) => {
      if (!isOver) player = createPlayer(box, { url }, options)
    })
    return {
      position: () => player?.position() ?? 0,
      definition: () => '',
      pause: () => player?.pause() ?? false,
      end() {
        isOver = true
        name.remove()
        player?.end()
      },
    }
  },
}

let pageShare: PageShare | undefined
let shareMenu: Parameters<WechatSdk['onMenuShareAppMessage']>[0] | undefined

/** Stand-in for the services that WeChat's browser offers to web pages. */
export const simulatedWechat: WechatSdk = {
  ready: fn => fn(),

  updateAppMessageShareData(share) {
    pageShare = share
  },

  updateTimelineShareData() {},

  onMenuShareAppMessage(share) {
    shareMenu = share
  },

  onMenuShareTimeline() {},

  async chooseWXPay({ complete, ...prepay }) {
    // ' cancel' begins with a space because the real WeChat sometimes sends one there. The app has to understand that.
    const result = { paid: 'ok', cancelled: ' cancel', failed: 'fail' }[await payOrder('wxpay', prepay)]
    complete({ errMsg: `chooseWXPay:${result}` })
  },

  async openPageMenu() {
    const share = shareMenu ?? pageShare
    if (!share) return
    const choice = await choose('微信页面菜单', ['分享给朋友', '取消分享'], `${share.title}\n${share.link}`)
    if (choice === '分享给朋友') shareMenu?.success()
    else shareMenu?.cancel()
  },
}
