import { readonly, ref } from 'vue'
import { storedUser } from '@/modules/session/user'
import { coinStore } from '@/platform/coinStore'
import { onReturnWithout } from '@/platform/device'
import type { CoinStore, StoreTransaction } from '@/platform/host'
import { $http, apis } from '@/request/api'
import { storedToken } from '@/request/session'
import { confirm, msg, toast } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { after, briefly, now } from '@/utils/clock'

/** While the app waits for a purchase of coins, the user can't begin another one on any page. */
const { busy, alone } = oneAtATime()
export const toppingUp = readonly(busy)

/** Rises each time the server has credited coins, or may have. Pages then load the number of coins again. */
const credits = ref(0)
export const coinCredits = readonly(credits)

const userId = () => storedUser()?.id

/** Purchases that may have been paid, but that our server hasn't confirmed, each with the id of its buyer. */
const open = new Map<unknown, number | undefined>()
const hasOpen = () => [...open.values()].includes(userId())

/**
 * The storage key under which the phone keeps the id of a purchase's buyer until the purchase is finished. `username`:
 * not a user, but the name that the app has given the purchase in the store.
 */
const buyerKey = (username?: string) => `coin_buyer.${username}`

/**
 * Whether another user of this phone made the purchase. It then stays open in the store until that user signs in again,
 * as only they may get the coins.
 */
function isOthers({ payment }: StoreTransaction) {
  const buyer = storage.get(buyerKey(payment?.username))
  return buyer !== undefined && buyer !== userId()
}

/** The phone's app store, if it can be reached. `onMissing` is called if the phone has none. */
async function openStore(onMissing = () => {}): Promise<CoinStore | undefined> {
  const store = coinStore()
  try {
    const channels = (await store?.channels()) ?? []
    if (channels.some(({ id }) => id === 'appleiap')) return store
    onMissing()
  } catch (error) {
    const reason = error instanceof Error ? error.message : String(error)
    confirm({ title: '支付错误', text: `获取iap支付通道失败：${reason}`, cancel: false })
  }
  return undefined
}

async function finish(store: CoinStore, transaction: StoreTransaction) {
  try {
    await store.finish(transaction)
    storage.remove(buyerKey(transaction.payment?.username))
  } catch (error) {
    console.error(error)
  }
}

async function productOf(store: CoinStore, pack_id: string) {
  try {
    return (await store.products([pack_id]))[0]?.productid
  } catch {
    return undefined
  }
}

async function buy(store: CoinStore, pack_id: string): Promise<StoreTransaction | undefined> {
  const productid = await productOf(store, pack_id)
  if (!productid) {
    toast('获取订单信息失败', { icon: 'fail' })
    return undefined
  }
  const username = `ORDERID${now()}`
  storage.set(buyerKey(username), userId())
  try {
    return await store.buy({ productid, username, manualFinishTransaction: true })
  } catch {
    // Nothing was bought. The phone's app store has already told the user why.
    storage.remove(buyerKey(username))
    return undefined
  }
}

/** Tells our server of a purchase. If that fails, the purchase stays open in the store and is sent again later. */
async function handIn(store: CoinStore, bought: StoreTransaction) {
  if (isOthers(bought)) return
  open.set(bought, userId())
  const { payment, transactionReceipt, transactionState } = bought
  const receipt = { payment, transactionReceipt, transactionState }
  const endWait = after(5000, () => msg('已支付，正在确认，请稍候'))
  const res = await $http(apis.recharge_pay_action, receipt, { type: 'post' })
  endWait()
  if (res?.code !== 1) return
  open.delete(bought)
  credits.value++
  await finish(store, bought)
}

/**
 * Settles a purchase that the store still lists as unfinished. If it was paid, our server is told, so that it credits
 * the coins. Returns the `code` of the server's answer, if one came.
 */
async function recover(store: CoinStore, transaction: StoreTransaction): Promise<number | undefined> {
  let code: number | undefined
  if (Number(transaction.transactionState) === 1) {
    if (isOthers(transaction)) return undefined
    open.set(transaction, userId())
    const options = { type: 'post' as const, knownOffline: true }
    code = (await $http(apis.recharge_recovery_action, { trans_data: [transaction] }, options))?.code
    // Until our server has answered, the purchase must stay open in the phone's app store. Once it is finished there,
    // the app can't report it to our server any more, and the user would never get the coins.
    if (code !== 1 && code !== 0) return undefined
    open.delete(transaction)
    credits.value++
  }
  await finish(store, transaction)
  return code
}

async function recoverAll(store: CoinStore) {
  const known = [...open.keys()]
  try {
    const unfinished = await store.restore()
    // The store has just listed all unfinished purchases, so those noted earlier are removed from `open`. `recover`
    // then adds the paid ones again.
    for (const purchase of known) open.delete(purchase)
    return await Promise.all(unfinished.map(transaction => recover(store, transaction)))
  } catch (error) {
    console.error(error)
    return []
  }
}

let recovery: ReturnType<typeof recoverAll> | undefined

/** Tells our server of all purchases of coins that were paid but never credited, so that the user gets the coins. */
function recoverOpen(store: CoinStore) {
  recovery ??= recoverAll(store).finally(() => {
    recovery = undefined
  })
  return recovery
}

export async function recoverTopUps() {
  if (!storedToken() || busy.value) return
  const store = await openStore()
  if (store) await recoverOpen(store)
}

/**
 * Called before the user buys coins: tells our server of earlier purchases that were paid but never credited. If the
 * server settles one of them now, nothing new is bought, as the user has probably just got the coins that they wanted.
 */
async function isStillWanted(store: CoinStore): Promise<boolean> {
  const page = topPage()
  const answers = (await briefly(recoverOpen(store))) ?? []
  if (page !== topPage()) return false
  if (hasOpen()) {
    const reply = await confirm({
      title: '上次充值还未到账',
      text: '如已付款，无需再次购买：网络恢复后重新打开本页，医学币会自动到账。仍要再充值一次吗？',
      confirmText: '再充一次',
    })
    return reply === 'ok'
  }
  if (answers.includes(1)) msg('上次充值已到账')
  return answers.every(code => code === undefined)
}

async function purchase(store: CoinStore, pack_id: string) {
  const hideLoading = topPage()?.showLoading('正在支付...')
  const sale = buy(store, pack_id)
  const handedIn = sale.then(bought => {
    hideLoading?.()
    return bought && briefly(handIn(store, bought))
  })
  // If the user returns to the app before the phone's app store has answered, they can start another purchase. If the
  // store answers later, the first purchase still counts.
  const returned = new Promise<void>(resolve => onReturnWithout(sale, resolve)).then(() =>
    open.set(sale, userId()),
  )
  await Promise.race([handedIn, returned])
  hideLoading?.()
}

/** Buys a pack of coins. Once the purchase has begun, it goes on even if the user leaves the page. */
export const topUp = (pack_id: string) =>
  alone(async () => {
    const store = await openStore(() => msg('支付环境异常，请稍后再试！'))
    if (store && (!hasOpen() || (await isStillWanted(store)))) await purchase(store, pack_id)
  })
