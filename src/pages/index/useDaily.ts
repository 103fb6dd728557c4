import { computed, reactive, ref } from 'vue'
import type { CheckinMonth } from '@/modules/checkin/month'
import type { ProductItem } from '@/modules/courses/products'
import { $http, apis } from '@/request/api'
import { now } from '@/utils/clock'
import { dateFormat } from '@/utils/time'
import { onceLoaded } from './onceLoaded'

export interface DailyInfo {
  /** Days in a row, and in all. */
  continua_day: number
  done_day: number
  done_num: number
  /** percent */
  correct_rate: number
  /** Of the check-in poster. */
  back_img: string
  wx_code: string
}

interface DailyAnswer {
  vip?: (ProductItem & { exam_num: number }) | null
  info?: DailyInfo
}

const thisMonth = () => dateFormat(new Date(now()), 'yyyy-MM')

/** "每日一练" */
export function useDaily() {
  const everyData = ref<DailyAnswer>({})
  const isFold = ref(false)

  /** The month that the calendar shows, "YYYY-MM", and the one that its marks belong to. */
  const month = ref(thisMonth())
  const marked = ref('')
  const marks = ref<CheckinMonth>()
  const calendarData = computed(() => (marked.value === month.value ? marks.value : undefined))
  let asked = 0
  let awaited = ''

  async function getEveryInfo() {
    const res = await $http<DailyAnswer>(apis.homeEvery)
    if (res?.code === 1 && res.data) everyData.value = res.data
  }

  async function getCalendarInfo() {
    const request = ++asked
    const wanted = month.value
    awaited = wanted
    const [year, monthOfYear] = wanted.split('-')
    const res = await $http<CheckinMonth>(apis.everyCalendar, { year, month: monthOfYear })
    if (request !== asked) return
    awaited = ''
    if (res?.code !== 1 || !res.data) return
    marks.value = res.data
    marked.value = wanted
  }

  function changeMonth(shown: string) {
    month.value = shown
    getCalendarInfo()
  }

  /** The calendar always opens on this month. */
  function calendarOpened() {
    month.value = thisMonth()
    if (!calendarData.value && awaited !== month.value) getCalendarInfo()
  }

  const load = onceLoaded(
    () => !!everyData.value.info,
    () => {
      calendarOpened()
      return getEveryInfo()
    },
  )

  return reactive({ everyData, isFold, calendarData, load, changeMonth, calendarOpened, getCalendarInfo })
}

export type Daily = ReturnType<typeof useDaily>
