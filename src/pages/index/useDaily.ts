import { reactive, ref } from 'vue'
import type { CheckinMonth } from '@/modules/checkin/month'
import type { ProductItem } from '@/modules/courses/productCard'
import { $http, $quiet, apis, type Http, recordOf } from '@/request/api'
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

function monthAfter(month: string) {
  const [year, monthOfYear] = month.split('-').map(Number)
  return formatDate(new Date(year!, monthOfYear!, 1), 'yyyy-MM')
}

/** "每日一练" */
export function useDaily() {
  const daily = ref<DailyAnswer>({})
  const isFolded = ref(false)

  /** The month that the calendar shows, "YYYY-MM". */
  const month = ref(thisMonth())
  /** The days done by month, as far as they have arrived, and the rules that came with them. */
  const doneDays = reactive<Record<string, string[]>>({})
  const rules = ref<CheckinMonth['info']>()
  /** The month whose days came last, unless a practice may have been done since; those of `awaitedMonth` are on their way. */
  let freshMonth = ''
  let awaitedMonth = ''
  let latest = 0

  function dropAnswer() {
    latest++
    awaitedMonth = ''
  }

  onShow(() => {
    dropAnswer()
    freshMonth = ''
  })

  let asked = 0

  /** Nothing either if it was asked for anew meanwhile. */
  async function askDaily(request: Http) {
    const mine = ++asked
    const answer = recordOf(await request<DailyAnswer>(apis.homeEvery))
    return mine === asked ? answer : undefined
  }

  /** Gives whether its days came, and nothing was done or asked for meanwhile. */
  async function loadMonth(wanted: string, request: Http) {
    const mine = latest
    const [year, monthOfYear] = wanted.split('-')
    const answer = recordOf(await request<CheckinMonth>(apis.everyCalendar, { year, month: monthOfYear }))
    if (mine !== latest || !answer) return false
    doneDays[wanted] = answer.lists ?? []
    if (wanted === month.value) rules.value = answer.info
    return true
  }

  async function loadMarks(request = $http) {
    const mine = ++latest
    const wanted = month.value
    awaitedMonth = wanted
    // The calendar's last row reaches into the next month.
    const next = monthAfter(wanted)
    if (next <= thisMonth() && next !== freshMonth) loadMonth(next, $quiet)
    freshMonth = ''
    const hasCome = await loadMonth(wanted, request)
    if (mine !== latest) return
    awaitedMonth = ''
    if (hasCome) freshMonth = wanted
  }

  function renewMarks() {
    if (freshMonth !== month.value && awaitedMonth !== month.value) loadMarks()
  }

  function madeUp(day: string) {
    dropAnswer()
    doneDays[day.slice(0, 7)]?.push(day)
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
    doneDays,
    rules,
    ...section,
    changeMonth,
    calendarOpened,
    renewMarks,
    madeUp,
  })
}

export type Daily = ReturnType<typeof useDaily>
