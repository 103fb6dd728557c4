import { onBeforeUnmount, shallowRef } from 'vue'
import { usePage } from '@/runtime/page'
import { now } from '@/utils/clock'
import { dayText } from './month'

/** Today, also for a page that stays open past midnight. */
export function useToday() {
  const today = shallowRef(new Date(now()))
  const stop = usePage().every(60_000, () => {
    const date = new Date(now())
    if (dayText(date) !== dayText(today.value)) today.value = date
  })
  onBeforeUnmount(stop)
  return today
}
