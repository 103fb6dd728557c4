import { computed, ref, shallowRef } from 'vue'
import { emptied, entries, longestRun } from '@/modules/answering/answers'
import { type QuestionItem, questionsIn } from '@/modules/answering/records'
import type { Pager } from '@/modules/answering/usePager'
import { useResultPage } from '@/modules/answering/useResultPage'
import { insideApp, postToHost } from '@/platform/webView'
import { $http, apis, recordOf, refused } from '@/request/api'
import { msg } from '@/runtime/feedback'
import { usePage } from '@/runtime/page'
import { useReload } from '@/runtime/reload'
import { storage } from '@/runtime/storage'
import { buildUrl, type Query } from '@/runtime/url'

interface DailySet {
  info: {
    day: string
    /** Goes back unchanged with the answers. */
    may?: string | number
    course_id: number
    index_name?: string
    index_url?: string
  }
  lists: QuestionItem[]
}

/** The finished practice that a link names. Behind the session it is the user's own id. */
export function practiceIn(query: Query): string | undefined {
  const keys = Object.keys(query)
  return 'code' in query && keys.indexOf('id') > keys.indexOf('code') ? undefined : query.id
}

/** A day's questions from their loading to their result. */
export function useDailySet(pager: Pager<QuestionItem>) {
  const { query } = usePage()
  const { type, date } = query
  const showResult = useResultPage()
  const info = shallowRef<DailySet['info']>()
  const day = computed(() => info.value?.day || date || 0)
  /** Until the result's page takes this one's place. */
  const sending = ref(false)

  const load = useReload(
    async () => {
      const set = questionsIn(
        await $http<DailySet>(apis.everyIndex, { type, date, id: practiceIn(query) }),
        'may',
      )
      return set?.info && set
    },
    set => {
      info.value = set.info
      pager.open(emptied(set.lists))
    },
    { once: true },
  )

  async function submit() {
    if (sending.value) return
    sending.value = true
    const sheet = {
      day: day.value,
      right_num: longestRun(pager.list),
      exams: entries(pager.list, { open: true }),
      may: info.value?.may,
    }
    const res = await $http<{ id: number }>(apis.everySubmitAction, sheet, {
      type: 'post',
      showLoading: true,
    })
    storage.set('subjects', pager.list)
    storage.remove('subjectIndex')
    const id = recordOf(res)?.id
    if (id) return showResult(wayTo(id))
    sending.value = false
    if (refused(res)) msg(res.msg)
    else if (res?.code === 1) msg('没有收到成绩，请重新提交')
  }

  /** The app shows the result itself, in this web page's place. */
  function wayTo(id: number) {
    const result = { id, date: day.value }
    return insideApp() ? () => postToHost('每日一练结果页', result) : buildUrl('./practice_end', result)
  }

  return { info, load, sending, submit }
}
