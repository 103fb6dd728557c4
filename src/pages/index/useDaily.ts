import { computed, reactive, ref } from 'vue'
import type { CheckinMonth } from '@/modules/checkin/month'
import type { ProductItem } from '@/modules/courses/productCard'
import { $http, apis, type Http, recordOf } from '@/request/api'
import { onShow } from '@/runtime/page'
import { today } from '@/utils/clock'
import { formatDate } from '@/utils/time'
import { useSection } from './useSection'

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

const thisMonth = () => formatDate(today(), 'yyyy-MM')

/** "每日一练" */
export function useDaily() {
  const daily = ref<DailyAnswer>({})
  const isFolded = ref(false)

  /** The month that the calendar shows, "YYYY-MM". */
  const month = ref(thisMonth())
  /** The days done in `marksMonth`; those of `awaitedMonth` are on their way. */
  const marks = ref<CheckinMonth>()
  const marksMonth = ref('')
  let awaitedMonth = ''
  const shownMarks = computed(() => (marksMonth.value === month.value ? marks.value : undefined))
  let latest = 0
  /** A practice may have been done since the marks came. */
  let mayBeOld = false

  function dropAnswer() {
    latest++
    awaitedMonth = ''
  }

  onShow(() => {
    dropAnswer()
    mayBeOld = true
  })

  let asked = 0

  /** Nothing either if it was asked for anew meanwhile. */
  async function askDaily(request: Http) {
    const mine = ++asked
    const answer = recordOf(await request<DailyAnswer>(apis.homeEvery))
    return mine === asked ? answer : undefined
  }

  async function loadMarks(request = $http) {
    const mine = ++latest
    const wanted = month.value
    awaitedMonth = wanted
    const [year, monthOfYear] = wanted.split('-')
    const answer = recordOf(await request<CheckinMonth>(apis.everyCalendar, { year, month: monthOfYear }))
    if (mine !== latest) return
    awaitedMonth = ''
    if (!answer) return
    marks.value = answer
    marksMonth.value = wanted
    mayBeOld = false
  }

  function renewMarks() {
    if ((mayBeOld || !shownMarks.value) && awaitedMonth !== month.value) loadMarks()
  }

  function madeUp(day: string) {
    dropAnswer()
    marks.value?.lists?.push(day)
  }

  function changeMonth(shown: string) {
    month.value = shown
    loadMarks()
  }

  /** The calendar always opens on this month. */
  function calendarOpened() {
    month.value = thisMonth()
    renewMarks()
  }

  const section = useSection(
    () => !!daily.value.info,
    async request => {
      if (awaitedMonth !== month.value) loadMarks(request)
      const answer = await askDaily(request)
      if (answer) daily.value = answer
      return !!answer?.info
    },
    async request => {
      const answer = await askDaily(request)
      if (!answer?.info) return undefined
      return () => {
        daily.value = answer
      }
    },
  )

  return reactive({
    daily,
    isFolded,
    shownMarks,
    ...section,
    changeMonth,
    calendarOpened,
    renewMarks,
    madeUp,
  })
}

export type Daily = ReturnType<typeof useDaily>
