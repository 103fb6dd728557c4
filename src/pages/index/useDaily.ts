import { reactive, ref } from 'vue'
import type { CheckinMonth } from '@/modules/checkin/month'
import type { ProductItem } from '@/modules/courses/productCard'
import { $http, $quiet, apis, type Http, recordOf } from '@/request/api'
import { onShow } from '@/runtime/page'
import { today } from '@/utils/clock'
import { formatDate } from '@/utils/time'
import { useSection } from './useSection'

export interface DailyInfo {
  /** Days practised in a row. `done_day` counts all practised days. */
  continua_day: number
  done_day: number
  done_num: number
  /** Percentage of questions answered correctly. */
  correct_rate: number
  /** Background picture and QR code of the check-in poster. */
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

/** Data of the section "每日一练" (daily practice). */
export function useDaily() {
  const daily = ref<DailyAnswer>({})
  const isFolded = ref(false)

  /** The month that the calendar shows, "YYYY-MM". */
  const month = ref(thisMonth())
  /**
   * `doneDays`: the days on which the user practised, by month. `rules`: the rules for checking in, which the server
   * sends together with the days of a month.
   */
  const doneDays = reactive<Record<string, string[]>>({})
  const rules = ref<CheckinMonth['info']>()
  /**
   * `freshMonth`: the month whose practised days are up to date. It is emptied when the user comes back to the page,
   * because they may have practised meanwhile. `awaitedMonth`: the month whose days are being loaded.
   */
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

  /**
   * Loads the data of the daily practice, but not the practised days in the calendar. Gives undefined if the request
   * failed, or if a newer request was sent before the answer came.
   */
  async function askDaily(request: Http) {
    const mine = ++asked
    const answer = recordOf(await request<DailyAnswer>(apis.homeEvery))
    return mine === asked ? answer : undefined
  }

  /**
   * Loads the days of a month on which the user practised. Returns false if the request failed, or if its answer is out
   * of date. That is so if, before the answer came, the user made up for a missed day or came back to the page, or a
   * newer request was sent.
   */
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
    // The calendar's last row also shows the first days of the next month, so they are loaded, too.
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

  /** The calendar always opens with the current month. */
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
