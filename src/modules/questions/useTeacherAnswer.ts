import { reactive, ref } from 'vue'
import { $http, $quiet, apis, recordOf } from '@/request/api'
import { makeCertain } from '@/request/certain'
import { usePage } from '@/runtime/page'
import type { QuestionItem } from './questions'

export interface DoubtInfo {
  /** What the user asked about the question. */
  dl?: { question?: string }
  info?: { explain?: string; explain_image?: string; explain_video?: string }
}

/**
 * A teacher's answer about the question on screen, and a way for the user to ask for one. `ids` returns the ids of the
 * set that the question belongs to.
 */
export function useTeacherAnswer(ids: () => { course_id?: number | string; node_id?: number | string }) {
  const page = usePage()
  const question = ref<QuestionItem>()
  const doubt = ref<DoubtInfo>()
  const askShown = ref(false)

  async function load(about: QuestionItem) {
    if (question.value !== about) doubt.value = undefined
    question.value = about
    const res = await $quiet<DoubtInfo>(apis.doubt_exam, { exam_id: about.id, node_id: ids().node_id })
    if (question.value === about) doubt.value = recordOf(res) ?? doubt.value ?? {}
  }

  const answerOn = (about: QuestionItem) => (question.value === about ? doubt.value : undefined)
  const isAsked = (about: QuestionItem) => !!answerOn(about)?.dl?.question
  const certain = makeCertain((_, about: QuestionItem) => answerOn(about) && load(about), isAsked)

  async function ask(text: string) {
    const about = question.value!
    const fields = { ...ids(), exam_id: about.id, question: text }
    const res = await certain($http(apis.doubt_question, fields, { type: 'post' }), about)
    // If the server's response got lost, the user's question may have arrived all the same. `certain` has
    // looked for it on the server, so `isAsked` tells whether it is there.
    if (res?.code !== 1) return isAsked(about)
    if (question.value === about) doubt.value = { ...doubt.value, dl: { question: text } }
    page.later(1500, () => question.value === about && load(about))
    return true
  }

  return reactive({
    askShown,
    /**
     * Returns a teacher's answer about a question, and what the user has asked about it. `undefined` while this loads,
     * and for all questions but the one on screen.
     */
    of: answerOn,
    load,
    ask,
  })
}
