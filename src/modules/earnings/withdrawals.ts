import { readonly, ref } from 'vue'
import { $http, apis } from '@/request/api'
import { msg } from '@/runtime/feedback'

/** One application at a time in the whole app, from the tap to its answer. */
const underWay = ref(false)
export const applying = readonly(underWay)

/** Rises each time an application was accepted. */
const accepted = ref(0)
export const withdrawals = readonly(accepted)

/** Applies for whole yuan to be paid out. False: nobody knows whether the server has heard of it. */
export async function withdraw(money: string): Promise<boolean> {
  if (underWay.value) return true
  underWay.value = true
  const res = await $http(apis.commissionCashAction, { money }, { type: 'post', showLoading: true })
  underWay.value = false
  if (res?.code === 1) {
    accepted.value++
    msg('申请提现成功,审核中请稍候!')
  }
  return !!res
}
