import { readonly, ref } from 'vue'
import { $http, apis, recordOf } from '@/request/api'
import { makeOnce } from '@/request/certain'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'

/** One application at a time in the whole app, from the tap to its answer. */
const { busy, alone } = oneAtATime()
export const applying = readonly(busy)

/** Rises when an application was accepted, or may have been: the balance has changed. */
const sent = ref(0)
export const withdrawals = readonly(sent)

const post = makeOnce()

/**
 * Applies for whole yuan of the `balance` to be paid out; tells whether that was accepted, and nothing if that isn't known.
 */
export const withdraw = (money: string, balance: number): Promise<boolean | undefined> =>
  alone(async () => {
    const res = await post<unknown>(
      apis.commissionCashAction,
      { money },
      async () => {
        const answer = recordOf(await $http<{ info?: { amount: string } }>(apis.commissionIndex))
        return answer?.info && (Number(answer.info.amount) < balance ? answer : null)
      },
      { showLoading: true },
    )
    const accepted = res && res.code === 1
    if (accepted) msg('申请提现成功,审核中请稍候!')
    if (accepted !== false) sent.value++
    return accepted
  })
