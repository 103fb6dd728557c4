import { readonly, ref } from 'vue'
import { coinStore } from '@/platform/coinStore'
import { onReturnWithout } from '@/platform/device'
import type { CoinStore, StoreTransaction } from '@/platform/host'
import { $http, apis } from '@/request/api'
import { storedToken } from '@/request/session'
import { confirm, msg, toast } from '@/runtime/feedback'
import { topPage } from '@/runtime/stack'
import { now } from '@/utils/clock'

/** One purchase at a time in the whole app, from the tap until the server knows of it. */
const underWay = ref(false)
export const toppingUp = readonly(underWay)

/** Rises each time the server has credited coins. */
const credits = ref(0)
export const coinCredits = readonly(credits)

let recovering = false

/** The store, if it can be reached; `onMissing` is called where there is none. */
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
  try {
    return await store.buy({ productid, username: `ORDERID${now()}`, manualFinishTransaction: true })
  } catch {
    // The store has told its user why.
    return undefined
  }
}

/** Tells our server of a purchase. Without a success it stays open in the store, and is handed in again later. */
async function handIn(store: CoinStore, bought: StoreTransaction) {
  const { payment, transactionReceipt, transactionState } = bought
  const receipt = { payment, transactionReceipt, transactionState }
  const res = await $http(apis.recharge_pay_action, receipt, { type: 'post' })
  if (res?.code !== 1) return
  credits.value++
  await finish(store, bought)
}

/** Buys a pack of coins. It goes on when its page is left. */
export async function topUp(pack_id: string) {
  if (underWay.value) return
  underWay.value = true
  const hideLoading = topPage()?.showLoading('正在支付...')
  let isReleased = false
  const release = () => {
    hideLoading?.()
    if (!isReleased) underWay.value = false
    isReleased = true
  }
  const store = await openStore(() => msg('支付环境异常，请稍后再试！'))
  if (store) {
    const purchase = buy(store, pack_id)
    // Even if the store never answers, the user can buy again. What it has sold is handed in all the same.
    onReturnWithout(purchase, release)
    const bought = await purchase
    hideLoading?.()
    if (bought) await handIn(store, bought)
  }
  release()
}

async function recover(store: CoinStore, transaction: StoreTransaction) {
  if (Number(transaction.transactionState) === 1) {
    const res = await $http(apis.recharge_recovery_action, { trans_data: [transaction] }, { type: 'post' })
    // Once it is finished in the store, it could never be credited any more.
    if (res?.code !== 1 && res?.code !== 0) return
    if (res.code === 1) credits.value++
  }
  await finish(store, transaction)
}

/** Hands in what was paid for and never credited. */
export async function recoverTopUps() {
  if (!storedToken() || recovering || underWay.value) return
  recovering = true
  try {
    const store = await openStore()
    const unfinished = (await store?.restore()) ?? []
    await Promise.all(unfinished.map(transaction => recover(store!, transaction)))
  } catch (error) {
    console.error(error)
  }
  recovering = false
}
