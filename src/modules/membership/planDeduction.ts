import { computed, ref } from 'vue'
import { judgeAmount, refusalTexts } from '@/modules/checkout/deduction'
import { msg } from '@/runtime/feedback'
import { type Amount, fixedDecrease } from '@/utils/money'

/** The balance deduction of a membership: whole yuan, judged again by each plan, and never the whole price. */
export function usePlanDeduction(balance: () => Amount) {
  const price = ref('')
  const offOn = ref(false)
  const deductionAmount = ref<string | number>('')

  const toPay = computed(() => {
    if (!deductionAmount.value) return price.value
    const left = fixedDecrease(price.value, deductionAmount.value)
    return Number(left) > 0 ? left : '0.01'
  })

  /** Something was typed into the balance field. */
  function computeMoney(text: string) {
    const { amount, refusal = 'price' } = judgeAmount(text, price.value, balance())
    deductionAmount.value = amount || ''
    if (!amount) msg(refusalTexts[refusal])
  }

  /** The balance switch was turned. */
  function switchChange(on: boolean) {
    offOn.value = on
    if (!on) deductionAmount.value = ''
  }

  function choosePlan(planPrice: string | number) {
    price.value = String(planPrice)
    if (deductionAmount.value) computeMoney(String(deductionAmount.value))
  }

  return { offOn, deductionAmount, toPay, computeMoney, switchChange, choosePlan }
}
