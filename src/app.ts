import { watch } from 'vue'
import { edition } from '@/config/edition'
import { keepAwake, onForeground } from '@/platform/device'
import { joinWechat, type SignPackage, setPageShare } from '@/platform/wechat'
import { $http, apis, recordOf } from '@/request/api'
import { indexLogin } from '@/request/session'
import { toast } from '@/runtime/feedback'
import type { Page } from '@/runtime/page'
import { topPage } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { ownAddress } from '@/runtime/url'
import { after, now } from '@/utils/clock'
import { update } from './updateCheck'

const week = 604_800_000

const planCheck = () => storage.set('appCheckUpload', now() + week)

let forgetCheck = () => {}

function onShow() {
  keepAwake()
  forgetCheck()
  forgetCheck = after(200, () => {
    const due = storage.get<number>('appCheckUpload')
    if (!due || due >= now()) return
    planCheck()
    update()
  })
}

/** What the server says for this page to WeChat. */
const signPage = async (url: string) =>
  recordOf(
    await $http<SignPackage>(apis.getSignPackage, { url }, { quiet: true }),
    'appId',
    'nonceStr',
    'signature',
  )

/** What each page has told the WeChat page menu to share. */
const shares = new WeakMap<Page, () => void>()

const followPages = () => watch(topPage, page => page && shares.get(page)?.())

/** The App object: what it does at launch, and what every page may ask of it. */
export const app = {
  /** Runs the launch and show hooks; the result ends them. */
  launch(): () => void {
    if (edition() === 'app') {
      update()
      planCheck()
    } else joinWechat(signPage)
    onShow()
    const stopListening = onForeground(onShow)
    const stopFollowing = followPages()
    return () => {
      stopFollowing()
      stopListening()
      forgetCheck()
    }
  },

  msg: (text: string, mask = false, duration = 1500) => toast(text, { mask, duration }),

  /** Web edition: what the WeChat page menu shares while this page is on screen. The callback hears 1 (shared) or 2 (cancelled). */
  share(title: string, summary = '', picture = '', link = '', callback?: (result: 1 | 2) => void) {
    if (edition() !== 'web') return
    const offer = () =>
      setPageShare({ title, desc: summary, link: link || ownAddress(), imgUrl: picture }, callback)
    const page = topPage()
    if (page) shares.set(page, offer)
    offer()
  },

  /** Reports a tapped advert, by its slot. */
  advertView(type: number) {
    $http(apis.advert_advert_view, { type }, { type: 'post' })
  },

  indexLogin,
  update,
}
