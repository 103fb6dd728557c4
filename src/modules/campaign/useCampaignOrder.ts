import { computed, ref } from 'vue'
import { afterPayment, pay, paying, wechatPay } from '@/modules/checkout/payment'
import { insideApp, postToHost } from '@/platform/webView'
import { $http } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'

/** Orders on a campaign page, which stays: `after` shows what was bought, and nothing can be ordered before it has. */
export function useCampaignOrder(after: () => Promise<void>) {
  const page = usePage()
  const settling = ref(false)
  const busy = computed(() => paying.value || settling.value)

  async function post(path: string, fields: Record<string, unknown>) {
    const endLoading = page.showLoading()
    const res = await $http(path, fields, { type: 'post' }, path.startsWith('act/'))
    endLoading()
    return res
  }

  async function order(path: string, fields: Record<string, unknown>) {
    if (busy.value) return
    if (insideApp()) return postToHost('活动内购买', { ...fields, api: path, root: path.startsWith('act/') })
    const paid = await pay({ method: wechatPay, post: () => post(path, fields), cancelled: '取消支付！' })
    if (!paid) return
    settling.value = true
    msg('支付成功！')
    afterPayment(2000, async () => {
      await after()
      settling.value = false
    })
  }

  return { busy, order }
}
