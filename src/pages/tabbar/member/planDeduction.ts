import { computed, ref } from 'vue'
import { judgeAmount, refusalTexts } from '@/modules/checkout/deduction'
import { msg } from '@/runtime/feedback'
import { type Amount, fixedSubtract } from '@/utils/money'

const leastPayment = '0.01'

/**
 * The part of a membership's price that the user pays from the balance: whole yuan, but never the whole price. It is
 * checked again whenever the user chooses another plan.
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
