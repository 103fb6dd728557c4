import { settings } from '@/config/settings'
import { courseOffer, type Offer, ownedOf } from '@/modules/checkout/offers'
import { wechatPay } from '@/modules/checkout/payMethods'
import { afterPayment, pay } from '@/modules/checkout/payment'
import { openOffer } from '@/modules/sale/products'
import type { ShareResult } from '@/platform/host'
import { savePicture } from '@/platform/media'
import { publicRoute } from '@/platform/share'
import { $http, apis, refused } from '@/request/api'
import { msg, toast } from '@/runtime/feedback'
import { push, renewTab, replace, switchTab, topPage } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import { renewScreen } from '@/runtime/visits'
import { openShareMenu } from './shareMenu'

export interface BridgeMessage {
  title: string
  /** What the message is about: fields written as JSON or, if a picture is to be saved, its address. */
  data: string
}

type Fields = Record<string, any>

function readFields(text: string): Fields | undefined {
  try {
    const fields = JSON.parse(text)
    return typeof fields === 'object' && fields ? fields : undefined
  } catch {
    return undefined
  }
}

/** The endpoints that take orders from campaign pages, besides those whose names end in "buy_action". */
const orderPaths = [
  apis.eleven_discount_action,
  apis.eleven_one_action,
  apis.eleven_vip_action,
  apis.moon_vip_action,
  apis.summer_ms_action,
  apis.women_course_pay,
]

/**
 * Whether a campaign page may send orders to this path. All paths of the form "act/…/buy_action" are allowed, so that
 * new campaigns work without a new version of the app.
 */
const sells = (path: unknown): path is string =>
  typeof path === 'string' && (orderPaths.includes(path) || /^act\/\w+\/buy_action$/.test(path))

/**
 * Does for a web page what only the app can do, like paying. `onShared` gets the outcome of a share that the web page
 * asked for.
 */
export function useBridge(onShared?: (result: ShareResult) => void) {
  async function sell(path: string, fields: Fields, offer: Offer, root = false) {
    const post = async () => {
      const endLoading = topPage()?.showLoading()
      const res = await $http(path, fields, { type: 'post' }, root ? '/' : '/mobile/')
      endLoading?.()
      // The server refuses an order if the user already owns the course, for example, or if the price has changed. So
      // the web page loads its data again to show that.
      if (refused(res)) renewScreen()
      return res
    }
    if (!(await pay({ offer, owned: ownedOf(offer), method: wechatPay, post }))) return
    toast('支付成功！', { mask: true })
    renewTab('/pages/study/study')
    afterPayment(1500, () => switchTab('/pages/study/study'))
  }

  async function save(address: string) {
    const saved = await savePicture(new URL(address, settings.webUrl).href)
    msg(saved ? '保存成功' : '图片保存失败')
  }

  function share({ title = '', summary = '', imageUrl = '', href = '' }: Fields) {
    const link = `${settings.webUrl}/#/${publicRoute(String(href))}`
    openShareMenu({ title, summary, imageUrl, href: link }, onShared)
  }

  function act({ title, data }: BridgeMessage) {
    if (title === '保存相册') return save(data)
    const fields = readFields(data)
    if (title === '购买会员') return push(buildUrl('/pages/tabbar/member/openVip', { sce: fields?.sce }))
    if (!fields) return
    const { id, sce, ms_id, sid, val_id, offer } = fields
    switch (title) {
      case '分享参数':
        return share(fields)
      case '购买课程':
        return openOffer({ id, course: true })
      case '每日一练结果页':
        return replace(buildUrl('/pages/practice/practice_end', { id, date: fields.date }))
      case '单节支付':
        return sell(
          apis.course_single_action,
          { id, chapter_id: fields.chapter_id },
          // In this message, `chapter_id` is the lesson's id. The chapter's own id is missing, so the lesson's id is
          // also passed in its place: the server finds the chapter by it.
          courseOffer(id, fields.chapter_id, fields.chapter_id),
        )
      case '剩余课程支付':
        return sell(apis.course_remaining_action, { id, price: fields.price }, courseOffer(id))
      case '活动内跳转购买':
        return openOffer({ id, course: Number(fields.type) === 1 }, sce)
      case '活动内购买':
        if (sells(fields.api))
          return sell(
            fields.api,
            { id, sce, ms_id, sid, val_id },
            Array.isArray(offer) ? offer : [fields.api, id, val_id],
            fields.root === true,
          )
    }
  }

  return { act }
}
