import { watchEffect } from 'vue'
import { appConfig } from '@/config/appConfig'
import { edition } from '@/config/edition'
import { keepAwake, onForeground } from '@/platform/device'
import type { ShareResult } from '@/platform/host'
import { redirectLink } from '@/platform/share'
import { joinWechat, type SignPackage, setPageShare } from '@/platform/wechat'
import { $quiet, apis, recordOf } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { loadCode } from '@/runtime/code'
import type { Page } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { ownAddress } from '@/runtime/url'
import { after, now } from '@/utils/clock'
import { checkForUpdate } from './updateCheck'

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

/** What each page has told the WeChat page menu to share. */
const shares = new WeakMap<Page, () => void>()

/** For a page that hasn't told anything: itself, or the home tab in place of what is its user's alone. */
function sharePlainly({ config, title, url }: Page) {
  const [name, route] = config.personal
    ? [appConfig.window.title, appConfig.entryPage]
    : [title.value || appConfig.window.title, url]
  setPageShare({ title: name, desc: '', link: redirectLink(route), imgUrl: '' })
}

/** The menu never shares a page that was left, nor tells it of a share. */
const followPages = () =>
  watchEffect(() => {
    const page = topPage()
    if (!page) return
    const offer = shares.get(page)
    if (offer) offer()
    else sharePlainly(page)
  })

/** The app may have ended while its user paid. The code for that comes when it is needed. */
async function followPayments() {
  if (!leftover<unknown[]>('open_payments', Array.isArray).read()?.length) return
  const { resumePayments } = await loadCode(() => import('./modules/checkout/openPayments'))
  resumePayments()
}

/** The App object: what it does at launch, and what every page may ask of it. */
export const app = {
  /** The result ends what it starts. */
  launch(): () => void {
    if (edition() === 'app') {
      checkForUpdate()
      planNextCheck()
    } else joinWechat(signPage)
    becomeActive()
    followPayments().catch(console.error)
    const stopListening = onForeground(becomeActive)
    const stopFollowing = followPages()
    return () => {
      stopFollowing()
      stopListening()
      cancelCheck()
    }
  },

  /**
   * Web edition: what the WeChat page menu shares while `page` is on screen. The callback hears of each share that the
   * user makes or gives up.
   */
  share(
    title: string,
    summary = '',
    picture = '',
    link = '',
    callback?: (result: ShareResult) => void,
    page = topPage(),
  ) {
    if (edition() !== 'web') return
    const offer = () =>
      setPageShare({ title, desc: summary, link: link || ownAddress(), imgUrl: picture }, callback)
    if (page) shares.set(page, offer)
    if (page === topPage()) offer()
  },

  /** Reports a tapped advert, by its slot. */
  reportAdvert(type: number) {
    $quiet(apis.advert_advert_view, { type }, { type: 'post' })
  },

  checkForUpdate,
}
