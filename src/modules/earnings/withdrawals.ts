import { readonly, ref } from 'vue'
import { $http, apis } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'

/** One application at a time in the whole app, from the tap to its answer. */
const { busy, alone } = oneAtATime()
export const applying = readonly(busy)

/** Rises when an application was accepted, or may have been: the balance has changed. */
const sent = ref(0)
export const withdrawals = readonly(sent)

/** Applies for whole yuan to be paid out; tells whether that was accepted, and nothing if no answer came. */
export const withdraw = (money: string): Promise<boolean | undefined> =>
  alone(async () => {
    const res = await $http(apis.commissionCashAction, { money }, { type: 'post', showLoading: true })
    const accepted = res && res.code === 1
    if (accepted) msg('申请提现成功,审核中请稍候!')
    if (accepted !== false) sent.value++
    return accepted
  })
