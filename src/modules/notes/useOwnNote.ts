import { reactive } from 'vue'
import type { PagedList } from '@/modules/lists/usePagedList'
import { postOrFind } from '@/request/certain'
import type { Fields } from '@/request/core'
import { isOwnText, type NoteKind, noteKinds, type WrittenNote } from './notes'

interface Options<About> {
  /** Called after a note was sent. Pages that show a list of notes use this to load the list again. */
  sent?: (about: About) => void
  doneText?: string
  kind?: NoteKind
  noun?: string
  /**
   * The list to which the new note belongs. If the server's answer is lost, this list is requested again, to see
   * whether the server has stored the note.
   */
  listOf?: (about: About) => PagedList<WrittenNote> | undefined
}

/**
 * Lets the user write a note, for example on a question. `ids` returns the ids that tell the server which question it
 * is. `OwnNoteSheet` shows the form.
 */
export function useOwnNote<About>(
  ids: (about: About) => Fields,
  {
    sent,
    doneText = '提交成功',
    kind = 'question',
    noun = noteKinds[kind].noun,
    listOf,
  }: Options<About> = {},
) {
  let about: About

  function open(subject: About) {
    about = subject
    note.shown = true
  }

  async function submit(content: string) {
    const subject = about
    const fields = { ...ids(subject), content }
    const res = await postOrFind<unknown>(
      noteKinds[kind].writing,
      fields,
      listOf?.(subject)?.newRow(isOwnText(content)),
    )
    if (res?.code !== 1) return false
    sent?.(subject)
    return true
  }

  const note = reactive({ shown: false, doneText, noun, open, submit })
  return note
}

export type OwnNote = Omit<ReturnType<typeof useOwnNote>, 'open'>
