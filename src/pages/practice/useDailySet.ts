import { shallowRef } from 'vue'
import { emptied } from '@/modules/answering/answers'
import { type QuestionItem, questionsIn } from '@/modules/answering/records'
import { useHandIn } from '@/modules/answering/useHandIn'
import type { Pager } from '@/modules/answering/usePager'
import { insideApp, postToHost } from '@/platform/webView'
import { $http, apis } from '@/request/api'
import { usePage } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { storage } from '@/runtime/storage'
import { buildUrl, type Query } from '@/runtime/url'
import { pictureAddress } from '@/utils/pictures'

/** `subject_img`: the stem's picture, maybe without its host. */
type DailyQuestion = QuestionItem & { subject_img?: string }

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

const withPicture = (question: DailyQuestion): QuestionItem =>
  question.subject_img ? { ...question, image: pictureAddress(question.subject_img) } : question

/** The finished practice that a link names by `id`. After `code`, which begins the session, `id` is the user's own. */
function practiceIn(query: Query): string | undefined {
  const keys = Object.keys(query)
  return 'code' in query && keys.indexOf('id') > keys.indexOf('code') ? undefined : query.id
}

/** A day's questions from their loading to their result. */
export function useDailySet(pager: Pager<QuestionItem>) {
  const { query } = usePage()
  const { type, date } = query
  const info = shallowRef<DailySet['info']>()

  const load = useReload(
    async () => {
      const set = questionsIn(
        await $http<DailySet>(apis.everyIndex, { type, date, id: practiceIn(query) }),
        'may',
        'subject_img',
      )
      return set?.info && set
    },
    set => {
      info.value = set.info
      pager.open(emptied(set.lists.map(withPicture)))
    },
    { once: true },
  )

  const day = () => info.value?.day || date || 0

  const { sending, submit } = useHandIn<{ id?: number }>(() => pager.list, {
    withUnanswered: true,
    async handIn(sheet) {
      const fields = { day: day(), ...sheet, may: info.value?.may }
      const res = await $http(apis.everySubmitAction, fields, { type: 'post', showLoading: true })
      storage.set('subjects', pager.list)
      storage.remove('subjectIndex')
      return res
    },
    resultPage({ id }) {
      const result = { id, date: day() }
      if (!id) return
      // The app shows the result itself, in this web page's place.
      return insideApp() ? () => postToHost('每日一练结果页', result) : buildUrl('./practice_end', result)
    },
  })

  return { info, load, sending, submit }
}
