import { computed, ref } from 'vue'
import { judgeAmount, refusalTexts } from '@/modules/checkout/deduction'
import { msg } from '@/runtime/feedback'
import { type Amount, fixedSubtract } from '@/utils/money'

const leastPayment = '0.01'

/**
 * Lets the user pay a part of a membership's price from their balance, in whole yuan. At least 0.01 yuan is left to pay
 * in money. If the user then chooses another plan, the amount is checked against the new price.
 */
export function usePlanDeduction(balance: () => Amount) {
  const price = ref('')
  const balanceOn = ref(false)
  const typedAmount = ref<string | number>('')

  const toPay = computed(() => {
    if (!typedAmount.value) return price.value
    const left = fixedSubtract(price.value, typedAmount.value)
    return Number(left) > 0 ? left : leastPayment
  })

  function enterAmount(text: string) {
    const { amount, refusal = 'price' } = judgeAmount(text, price.value, balance())
    typedAmount.value = amount || ''
    if (!amount) msg(refusalTexts[refusal])
  }

  function switchBalance(on: boolean) {
    balanceOn.value = on
    if (!on) typedAmount.value = ''
  }

  function choosePlan(planPrice: string | number) {
    price.value = String(planPrice)
    if (typedAmount.value) enterAmount(String(typedAmount.value))
  }

  return { balanceOn, typedAmount, toPay, enterAmount, switchBalance, choosePlan }
}
