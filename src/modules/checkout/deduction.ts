import { computed, ref, shallowRef } from 'vue'
import { msg } from '@/runtime/feedback'
import { after } from '@/utils/clock'
import type { Amount } from '@/utils/money'

type Refusal = 'balance' | 'price'

export const refusalTexts: Record<Refusal, string> = {
  balance: '抵扣金额不能大于可用余额',
  price: '抵扣金额必须大于等于1并且不能大于商品金额',
}

/**
 * Reads from the typed text how many whole yuan the user wants to pay from their balance. The amount is 0 if nothing
 * was typed, or if it is refused because it exceeds the balance or the `limit`.
 */
export function judgeAmount(
  text: string,
  limit: Amount,
  balance: Amount,
): { amount: number; refusal?: Refusal } {
  const amount = Number(text.replace(/\D/g, ''))
  if (amount > Number(balance)) return { amount: 0, refusal: 'balance' }
  if (amount && amount > Number(limit)) return { amount: 0, refusal: 'price' }
  return { amount }
}

const inCents = (amount: Amount) => Math.round(100 * Number(amount)) || 0
const inYuan = (cents: number) => (cents / 100).toFixed(2)

interface Deductible {
  /** The price before points and balance are deducted. */
  price: Amount
  /** What the points are worth, in yuan. */
  points: Amount
  balance: Amount
  /** The part of the price that can't be paid from the user's balance, like freight. */
  reserved?: Amount
  /** What the user saves on the order by other means than points and balance, like coupons. */
  saved?: Amount
}

/**
 * Lets the user deduct points and balance from a price. Points pay as much of the price as they can. Of the balance,
 * the user types how many whole yuan to use. Prices are kept in cents, to avoid rounding errors.
 */
export function useDeduction() {
  const preview = shallowRef({ price: 0, points: 0, balance: 0, reserved: 0, saved: 0 })
  const pointsOn = ref(false)
  const balanceOn = ref(false)
  /**
   * What stands in the field where the user types how much of their balance to use: the accepted amount or, for a
   * moment, an amount that was refused.
   */
  const typedAmount = ref<string | number>('')
  const accepted = ref(0)
  /** Cancels the timer that clears a refused amount from the field. */
  let keepField = () => {}

  const byPoints = computed(() => (pointsOn.value ? Math.min(preview.value.points, preview.value.price) : 0))
  const afterPoints = computed(() => preview.value.price - byPoints.value)
  const due = computed(() => afterPoints.value - 100 * accepted.value)
  const pointsPayAll = computed(() => pointsOn.value && afterPoints.value === 0)

  function setAmount(amount: number, shown: string | number = amount || '') {
    keepField()
    accepted.value = amount
    typedAmount.value = shown
  }

  /**
   * Called when the server has told the price. `keep`: the points and balance that the user has chosen to spend stay
   * chosen, as far as the new price allows.
   */
  function load({ price, points, balance, reserved, saved }: Deductible, { keep = false } = {}) {
    preview.value = {
      price: inCents(price),
      points: inCents(points),
      balance: inCents(balance),
      reserved: inCents(reserved),
      saved: inCents(saved),
    }
    pointsOn.value &&= keep
    balanceOn.value &&= keep && !pointsPayAll.value
    setAmount(balanceOn.value ? judge(String(accepted.value)).amount : 0)
  }

  function judge(text: string) {
    const { balance, reserved } = preview.value
    return judgeAmount(text, (afterPoints.value - reserved) / 100, balance / 100)
  }

  function switchPoints(on: boolean) {
    if (on && balanceOn.value && due.value === 0) return msg('已使用余额抵扣全部金额')
    pointsOn.value = on
    enterAmount(String(typedAmount.value))
    if (!pointsPayAll.value) return
    balanceOn.value = false
    setAmount(0)
  }

  function switchBalance(on: boolean) {
    if (on && pointsPayAll.value) return msg('已使用积分抵扣全部金额')
    balanceOn.value = on
    if (!on) setAmount(0)
  }

  function enterAmount(text: string) {
    const { amount, refusal } = judge(text)
    setAmount(amount, amount || text.replace(/\D/g, ''))
    if (!refusal) return
    msg(refusalTexts[refusal])
    keepField = after(200, () => setAmount(0))
  }

  return {
    load,
    pointsOn,
    balanceOn,
    typedAmount,
    toPay: computed(() => inYuan(due.value)),
    saved: computed(() => inYuan(preview.value.saved + byPoints.value + 100 * accepted.value)),
    switchPoints,
    switchBalance,
    enterAmount,
    /** The chosen points and balance, in the fields in which the server expects them in an order. */
    fields: () => ({
      type: pointsOn.value ? 1 : 0,
      coin_num: pointsPayAll.value ? 0 : accepted.value || '',
    }),
  }
}

export type Deduction = ReturnType<typeof useDeduction>

/** The fields that `DeductionRows` needs on pages where users can pay with their balance, but not with points. */
export type BalanceDeduction = Pick<Deduction, 'balanceOn' | 'typedAmount' | 'switchBalance' | 'enterAmount'>
