import { readonly, ref } from 'vue'
import { $http, $quiet, apis, recordOf } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { briefly, now } from '@/utils/clock'
import { fixedSubtract } from '@/utils/money'

/** Lets only one application for a withdrawal run in the whole app, from the tap to the server's answer. */
const { busy, alone } = oneAtATime()
export const applying = readonly(busy)

/** Rises when an application for a withdrawal was accepted, or may have been: the balance may be lower now. */
const sent = ref(0)
export const withdrawals = readonly(sent)

/**
 * The last application, if its answer was lost. `balance`: the balance before it. If the next known balance is lower by
 * `money`, the application was accepted.
 */
let unheard: { money: string; balance: number; sentAt: number } | undefined

/** For how long after a lost answer a lower balance means that the application was accepted, in ms. */
const lasts = 30 * 60_000

function tellAccepted() {
  withdrawFailure()
  msg('申请提现成功,审核中请稍候!')
}

/**
 * Called with each new balance. If it is lower by exactly the sum of the application whose answer was lost, that
 * application was accepted: gives the sum.
 */
export function hearBalance(left: string | number): string | undefined {
  const last = unheard
  unheard = undefined
  if (!last || now() - last.sentAt >= lasts) return undefined
  if (Number(fixedSubtract(last.balance, left)) !== Number(last.money)) return undefined
  tellAccepted()
  return last.money
}

/** Asks for the balance to find out whether the lost application was accepted. Undefined: no answer came. */
async function askBalance(): Promise<boolean | undefined> {
  const answer = await briefly($quiet<{ info?: { amount: string } }>(apis.commissionIndex))
  const left = recordOf(answer)?.info?.amount
  return left === undefined ? undefined : !!hearBalance(left)
}

/**
 * Applies for `money`, in whole yuan, to be paid out from the `balance`. Gives whether that was accepted. Undefined:
 * that isn't known.
 */
export const withdraw = (money: string, balance: number): Promise<boolean | undefined> =>
  alone(async () => {
    let accepted = unheard?.money === money && (await askBalance())
    if (!accepted) {
      const res = await $http(apis.commissionCashAction, { money }, { type: 'post', showLoading: true })
      const isHeard = res?.code !== undefined
      unheard = isHeard ? undefined : { money, balance, sentAt: now() }
      accepted = isHeard ? res.code === 1 : await askBalance()
      if (isHeard && accepted) tellAccepted()
    }
    if (accepted !== false) sent.value++
    return accepted
  })
