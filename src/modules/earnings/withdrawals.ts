import { readonly, ref } from 'vue'
import { $quiet, apis, recordOf } from '@/request/api'
import { postOrFind } from '@/request/certain'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import { briefly, now } from '@/utils/clock'
import { fixedSubtract } from '@/utils/money'

/** One application at a time in the whole app, from the tap to its answer. */
const { busy, alone } = oneAtATime()
export const applying = readonly(busy)

/** Rises when an application was accepted, or may have been: the balance has changed. */
const sent = ref(0)
export const withdrawals = readonly(sent)

interface Application {
  money: string
  /** What there was before it. */
  balance: number
  sentAt: number
}

/** The last one, if its answer was lost. */
let unheard: Application | undefined

/** ms after which a new application is one of its own. */
const lasts = 30 * 60_000

/** The balance tells: exactly this is missing. */
async function findAccepted({ money, balance }: Application) {
  const answer = recordOf(await $quiet<{ info?: { amount: string } }>(apis.commissionIndex))
  const left = answer?.info?.amount
  return left !== undefined && Number(fixedSubtract(balance, left)) === Number(money) ? answer : undefined
}

/** The same was sent a moment ago, and its user hasn't seen what became of it. */
const wasAccepted = async ({ money, balance }: Application) =>
  unheard?.money === money &&
  unheard.balance === balance &&
  now() - unheard.sentAt < lasts &&
  !!(await briefly(findAccepted(unheard!)))

/**
 * Applies for whole yuan of the `balance` to be paid out; tells whether that was accepted, and nothing if that isn't known.
 */
export const withdraw = (money: string, balance: number): Promise<boolean | undefined> =>
  alone(async () => {
    const application = { money, balance, sentAt: now() }
    let accepted: boolean | undefined = await wasAccepted(application)
    if (!accepted) {
      const options = { showLoading: true }
      const res = await postOrFind<unknown>(
        apis.commissionCashAction,
        { money },
        () => findAccepted(application),
        options,
      )
      accepted = res && res.code === 1
    }
    unheard = accepted === undefined ? application : undefined
    if (accepted) msg('申请提现成功,审核中请稍候!')
    if (accepted !== false) sent.value++
    return accepted
  })
