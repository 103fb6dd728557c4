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
    /** Goes back unchanged with the answers. */
    may?: string | number
    course_id: number
    index_name?: string
    index_url?: string
  }
  lists: DailyQuestion[]
}

/** The server keeps no answers of a daily set before they are handed in: the device does, by the set's name. */
const answersLeft = leftover('dailyAnswers', mapOf(mapOf(isText)))

/** Without `answers`: the set is handed in. Of those that were left for good, the last few stay. */
function keepAnswers(set: string, answers?: Record<string, string>) {
  const { [set]: _, ...others } = answersLeft.read() ?? {}
  const kept = Object.entries(others).slice(-5)
  answersLeft.store(Object.fromEntries(answers ? [...kept, [set, answers]] : kept))
}

/** A day's questions from their loading to their result. */
export function useDailySet(pager: Pager<QuestionItem>) {
  const page = usePage()
  /** `id`: a practice that was handed in. Without any of them, today's is meant. */
  const { id, date, type = date ? undefined : '0' } = page.query
  /** "重做一遍" begins anew with each visit, but goes on after a reload. */
  const visit = type === '1' ? page.keep(now) : ''
  const info = shallowRef<DailySet['info']>()
  let name = ''
  const isBegun = () => pager.list.some(answerText)

  /** Tells one set from another, also from another one of the same day. */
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
        // A set that was begun stays, and counts for its own day.
        { once: true, renews: () => !isBegun() },
      )

  watch(
    () => pager.list.map(question => [question.id, answerText(question)]),
    (answers, before) => {
      if ([...answers, ...before].some(([, text]) => text)) keepAnswers(name, Object.fromEntries(answers))
    },
  )

  const day = () => info.value?.day || date || 0

  /** In the quiz' place. The app shows it itself, in that of the whole web page, so only where nothing lies below. */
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
