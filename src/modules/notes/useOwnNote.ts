import { reactive } from 'vue'
import { findRow } from '@/modules/lists/usePagedList'
import { makeOnce } from '@/request/certain'
import type { Fields } from '@/request/core'
import { isOwnText, type NoteKind, noteKinds, readNotes } from './notes'

interface Options<About> {
  /** Runs after a note was sent: pages with a notes list load it anew. */
  sent?: (about: About) => void
  doneText?: string
  kind?: NoteKind
  noun?: string
  /** What the list of all notes wants besides. */
  listIds?: (about: About) => Fields
}

/** The candidate's own note on a question or lesson, which `ids` names to the server. `OwnNoteSheet` shows it. */
export function useOwnNote<About>(
  ids: (about: About) => Fields,
  {
    sent,
    doneText = '提交成功',
    kind = 'question',
    noun = noteKinds[kind].noun,
    listIds,
  }: Options<About> = {},
) {
  const post = makeOnce()
  let about: About

  function open(subject: About) {
    about = subject
    note.shown = true
  }

  async function submit(content: string) {
    const subject = about
    const fields = ids(subject)
    const list = { ...fields, ...listIds?.(subject) }
    const res = await post<unknown>(noteKinds[kind].writing, { ...fields, content }, () =>
      findRow(page => readNotes(kind, { ...list, page }), isOwnText(content)),
    )
    if (res?.code !== 1) return false
    sent?.(subject)
    return true
  }

  const note = reactive({ shown: false, doneText, noun, open, submit })
  return note
}

export type OwnNote = Omit<ReturnType<typeof useOwnNote>, 'open'>
