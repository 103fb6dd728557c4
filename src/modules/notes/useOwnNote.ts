import { reactive } from 'vue'
import { $http } from '@/request/api'
import type { Fields } from '@/request/core'
import { type NoteKind, noteKinds } from './notes'

interface Options<About> {
  /** Runs after a note was sent: pages with a notes list load it anew. */
  sent?: (about: About) => void
  doneText?: string
  kind?: NoteKind
  noun?: string
}

/** The candidate's own note on a question or lesson, which `ids` names to the server. `OwnNoteSheet` shows it. */
export function useOwnNote<About>(
  ids: (about: About) => Fields,
  { sent, doneText = '提交成功', kind = 'question', noun = noteKinds[kind].noun }: Options<About> = {},
) {
  let about: About

  function open(subject: About) {
    about = subject
    note.shown = true
  }

  async function submit(content: string) {
    const subject = about
    const res = await $http(noteKinds[kind].writing, { ...ids(subject), content }, { type: 'post' })
    if (res?.code !== 1) return false
    sent?.(subject)
    return true
  }

  const note = reactive({ shown: false, doneText, noun, open, submit })
  return note
}

export type OwnNote = Omit<ReturnType<typeof useOwnNote>, 'open'>
