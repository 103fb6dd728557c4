import { shallowRef, watch } from 'vue'
import { insideApp } from '@/config/edition'
import { useHandIn } from '@/modules/answering/useHandIn'
import type { Pager } from '@/modules/answering/usePager'
import { answerText, emptied, restore } from '@/modules/questions/answers'
import { type QuestionItem, questionsIn } from '@/modules/questions/questions'
import { postToHost } from '@/platform/webView'
import { $http, apis } from '@/request/api'
import { leftover } from '@/request/leftovers'
import { useReload } from '@/request/reload'
import { onShow, usePage } from '@/runtime/page'
import { pages, replace } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { buildUrl } from '@/runtime/url'
import { now } from '@/utils/clock'
import { isText, mapOf } from '@/utils/shapes'
import { type DailyQuestion, withPicture } from './dailyQuestion'

interface DailySet {
  info: {
    day: string
    /** Only the server knows what this value means. The app sends it back together with the answers. */
    may?: string | number
    course_id: number
    index_name?: string
    index_url?: string
  }
  lists: DailyQuestion[]
}

/**
 * The user's answers to each set of questions, until they are handed in. The server doesn't store such answers, so the
 * device does.
 */
const answersLeft = leftover('dailyAnswers', mapOf(mapOf(isText)))

/**
 * Stores the answers to a set of questions on the device. Without `answers`, deletes them, as after the hand-in. Users
 * may leave many sets unfinished, so only the last five other sets stay stored.
 */
function keepAnswers(set: string, answers?: Record<string, string>) {
  const { [set]: _, ...others } = answersLeft.read() ?? {}
  const kept = Object.entries(others).slice(-5)
  answersLeft.store(Object.fromEntries(answers ? [...kept, [set, answers]] : kept))
}

/** The daily practice, from loading its questions to showing its result. */
export function useDailySet(pager: Pager<QuestionItem>) {
  const page = usePage()
  /**
   * If the address contains the `id` of a practice, that practice is handed in already, and the page shows its result.
   * Without any parameters, the page loads today's practice.
   */
  const { id, date, type = date ? undefined : '0' } = page.query
  /**
   * If the user repeats a practice ("重做一遍"), the time at which this page opened. It becomes part of the set's name, so
   * that answers from an earlier attempt don't reappear. A reload keeps the time, and so the answers.
   */
  const visit = type === '1' ? page.keep(now) : ''
  const info = shallowRef<DailySet['info']>()
  let name = ''
  const isBegun = () => pager.list.some(answerText)

  /** The name under which the device stores the user's answers to a set of questions. Each set has its own name. */
  const nameOf = ({ info, lists }: DailySet) =>
    [visit, info.day, info.may, ...lists.map(question => question.id)].join()

  const load = id
    ? undefined
    : useReload(
        async request => {
          const set = questionsIn(
            await request<DailySet>(apis.everyIndex, { type, date }),
            'may',
            'subject_img',
          )
          return set?.info && set
        },
        (set, isRenewal) => {
          if (isRenewal && (isBegun() || nameOf(set) === name)) return
          info.value = set.info
          name = nameOf(set)
          const list = emptied(set.lists.map(withPicture))
          pager.open(list, restore(list, answersLeft.read()?.[name]))
        },
        // Once the user has begun a set of questions, no newer set replaces it, even after midnight. The answers then
        // count for the day of the set.
        { once: true, renews: () => !isBegun() },
      )

  watch(
    () => pager.list.map(question => [question.id, answerText(question)]),
    (answers, before) => {
      if ([...answers, ...before].some(([, text]) => text)) keepAnswers(name, Object.fromEntries(answers))
    },
  )

  const day = () => info.value?.day || date || 0

  /**
   * Shows the result in place of the quiz. If this web page runs inside the app, the app can show the result itself,
   * but then closes all web pages. So the app does this only if there is no other web page for the user to go back to.
   */
  function showResult(id: number | string) {
    const result = { id, date: day() }
    if (insideApp() && pages()[0] === page) postToHost('每日一练结果页', result)
    else replace(buildUrl('./practice_end', result))
  }
  if (id) onShow(() => showResult(id))

  const { sending, submit } = useHandIn<{ id?: number }>(() => pager.list, {
    withUnanswered: true,
    async handIn(sheet) {
      const fields = { day: day(), ...sheet, may: info.value?.may }
      const res = await $http(apis.everySubmitAction, fields, { type: 'post', showLoading: true })
      storage.set('subjects', pager.list)
      storage.remove('subjectIndex')
      if (res?.code === 1) keepAnswers(name)
      return res
    },
    resultPage: ({ id }) => (id ? () => showResult(id) : undefined),
  })

  return { info, load, sending, submit }
}
