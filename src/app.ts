import { watch } from 'vue'
import { edition } from '@/config/edition'
import { checkForUpdate } from '@/modules/updates/updateCheck'
import { followPages } from '@/modules/webpages/offerShare'
import { keepAwake, onForeground } from '@/platform/device'
import { joinWechat, type SignPackage } from '@/platform/wechat'
import { $quiet, apis, recordOf } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { loadCode } from '@/runtime/code'
import { topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { after, now } from '@/utils/clock'

const week = 604_800_000

const planNextCheck = () => storage.set('appCheckUpload', now() + week)

let cancelCheck = () => {}

/**
 * Runs at the start and each time the app comes back to the foreground: keeps the screen from turning off, and looks
 * for an update if the last check was a week ago.
 */
function becomeActive() {
  keepAwake()
  cancelCheck()
  cancelCheck = after(200, () => {
    const due = storage.get<number>('appCheckUpload')
    if (!due || due >= now()) return
    planNextCheck()
    checkForUpdate()
  })
}

/** Gets the server's signature for the address of this page. WeChat opens its services only to signed pages. */
const signPage = async (url: string) =>
  recordOf(await $quiet<SignPackage>(apis.getSignPackage, { url }), 'appId', 'nonceStr', 'signature')

/**
 * Asks the server about payments that weren't confirmed yet when the app last ended. The code for this is loaded only
 * if there are such payments.
 */
async function followPayments() {
  if (!leftover<unknown[]>('open_payments', Array.isArray).read()?.length) return
  const { resumePayments } = await loadCode(() => import('./modules/checkout/openPayments'))
  resumePayments()
}

/** Starts what the app does besides showing pages, like looking for updates. Returns a function that stops all this. */
export function launch(): () => void {
  if (edition() === 'app') {
    checkForUpdate()
    planNextCheck()
  }
  becomeActive()
  followPayments().catch(console.error)
  const stopListening = onForeground(becomeActive)
  const stopFollowing = followPages()
  // WeChat opens its services, like sharing, only to pages with a signature from our server. The last signature may
  // have been lost or refused, so the app tries again whenever another page opens.
  const stopJoining = watch(topPage, () => joinWechat(signPage), { immediate: true })
  return () => {
    stopJoining()
    stopFollowing()
    stopListening()
    cancelCheck()
  }
}
