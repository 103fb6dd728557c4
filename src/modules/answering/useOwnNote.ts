import { reactive } from 'vue'
import { $http, apis } from '@/request/api'
import type { IdsOf } from './ids'
import type { QuestionItem } from './records'

interface Options {
  /** Runs after a note was sent: pages with a notes list load it anew. */
  sent?: (question: QuestionItem) => void
  doneText?: string
}

/** The candidate's own note on a question; `ids` gives `course_id`, `chapter_id` and `exam_id`. `OwnNoteSheet` shows it. */
export function useOwnNote(ids: IdsOf, { sent, doneText = '提交成功' }: Options = {}) {
  let question: QuestionItem

  function editNote(about: QuestionItem) {
    question = about
    note.shown = true
  }

  async function submitNote(content: string) {
    const res = await $http(apis.talkCommentAction, { ...ids(question), content }, { type: 'post' })
    if (res?.code !== 1) return false
    sent?.(question)
    return true
  }

  const note = reactive({ shown: false, doneText, editNote, submitNote })
  return note
}

export type OwnNote = ReturnType<typeof useOwnNote>
