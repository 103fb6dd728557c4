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

/** At the start, and each time the app comes back to the foreground. */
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

/** The server's signature for this page, by which WeChat accepts it. */
const signPage = async (url: string) =>
  recordOf(await $quiet<SignPackage>(apis.getSignPackage, { url }), 'appId', 'nonceStr', 'signature')

/** The app may have ended while its user paid. The code for that comes when it is needed. */
async function followPayments() {
  if (!leftover<unknown[]>('open_payments', Array.isArray).read()?.length) return
  const { resumePayments } = await loadCode(() => import('./modules/checkout/openPayments'))
  resumePayments()
}

/** What the app does beside its pages. The result ends it. */
export function launch(): () => void {
  if (edition() === 'app') {
    checkForUpdate()
    planNextCheck()
  }
  becomeActive()
  followPayments().catch(console.error)
  const stopListening = onForeground(becomeActive)
  const stopFollowing = followPages()
  // Each page tries again what was lost or refused before.
  const stopJoining = watch(topPage, () => joinWechat(signPage), { immediate: true })
  return () => {
    stopJoining()
    stopFollowing()
    stopListening()
    cancelCheck()
  }
}
