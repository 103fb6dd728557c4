import { readonly, ref } from 'vue'
import { $http, $quiet, apis, recordOf } from '@/request/api'
import { withdrawFailure } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { briefly, now } from '@/utils/clock'
import { fixedSubtract } from '@/utils/money'

/** Keeps the user from applying for a second withdrawal, on any page, before the server has answered the first one. */
const { busy, alone } = oneAtATime()
export const applying = readonly(busy)

/**
 * A counter that rises when an application for a withdrawal was accepted, or may have been. Pages that show the balance
 * then load it again.
 */
const sent = ref(0)
export const withdrawals = readonly(sent)

/**
 * The last application for a withdrawal, if the server's answer was lost. `balance`: what the user had before. If the
 * next balance that the server sends is lower by `money`, the application was accepted.
 */
let unheard: { money: string; balance: number; sentAt: number } | undefined

/**
 * If the server's answer to an application for a withdrawal was lost, a lower balance proves that the application was
 * accepted. This holds for so many ms after the application. Later, the balance may have changed for other reasons.
 */
const lasts = 30 * 60_000

function tellAccepted() {
  withdrawFailure()
  msg('申请提现成功,审核中请稍候!')
}

/**
 * Called with each balance that the withdrawal page loads. If the server's answer to an application for a withdrawal
 * was lost, a balance that is lower by exactly the requested sum shows that the application was accepted. A message
 * then tells the user so, and this function returns the requested sum.
 */
export function hearBalance(left: string | number): string | undefined {
  const last = unheard
  unheard = undefined
  if (!last || now() - last.sentAt >= lasts) return undefined
  if (Number(fixedSubtract(last.balance, left)) !== Number(last.money)) return undefined
  tellAccepted()
  return last.money
}

/**
 * Called if the server's response to an application for a withdrawal was lost. Loads the user's balance: if it is lower
 * by the requested sum, the application was accepted. Resolves to undefined if the balance can't be loaded, either.
 */
async function askBalance(): Promise<boolean | undefined> {
  const answer = await briefly($quiet<{ info?: { amount: string } }>(apis.commissionIndex))
  const left = recordOf(answer)?.info?.amount
  return left === undefined ? undefined : !!hearBalance(left)
}

/**
 * Asks the server to pay out `money`, a sum in whole yuan. `balance`: what the user has now. Resolves to whether the
 * server has accepted, or to undefined if that isn't known.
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
