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
    /** A value of the server's own, which is sent back with the answers. */
    may?: string | number
    course_id: number
    index_name?: string
    index_url?: string
  }
  lists: DailyQuestion[]
}

/** Answers that aren't handed in yet, by the name of their set. The server doesn't keep them, so the device does. */
const answersLeft = leftover('dailyAnswers', mapOf(mapOf(isText)))

/**
 * Stores the answers to a set or, without `answers`, removes them after the hand-in. Of the other sets, which the user
 * may never finish, only the last few are kept.
 */
function keepAnswers(set: string, answers?: Record<string, string>) {
  const { [set]: _, ...others } = answersLeft.read() ?? {}
  const kept = Object.entries(others).slice(-5)
  answersLeft.store(Object.fromEntries(answers ? [...kept, [set, answers]] : kept))
}

/** The daily practice, from loading its questions to showing its result. */
export function useDailySet(pager: Pager<QuestionItem>) {
  const page = usePage()
  /** `id`: a practice that is handed in already. With an empty query, today's practice is meant. */
  const { id, date, type = date ? undefined : '0' } = page.query
  /** With "重做一遍", each visit starts without answers; only a reload keeps them. */
  const visit = type === '1' ? page.keep(now) : ''
  const info = shallowRef<DailySet['info']>()
  let name = ''
  const isBegun = () => pager.list.some(answerText)

  /** The name of a set. It differs from the names of all other sets, even of the same day. */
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
        // A set that the user has begun isn't replaced by a newer one, and counts for its own day.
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
   * Shows the result in place of the quiz. Inside the app, the app itself can show the result, but then closes all web
   * pages. So the app is asked only if no other web page lies below the quiz: the user couldn't go back there.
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
