import { useNotes } from './useNotes'
import { useOwnNote } from './useOwnNote'

/** Comments on news or answers to a question of the community, whose `id` the page got. `Thread` shows them. */
export function useThread(kind: 'news' | 'community', id: string | undefined, order?: () => number) {
  const notes = useNotes(() => ({ id, type: order?.() }), {
    kind,
    replyType: 3,
    replyButton: '提交',
    countsReplies: false,
  })
  const own = useOwnNote<void>(() => ({ id }), {
    kind,
    noun: '留言',
    sent: () => notes.list.reset({ keep: true }),
  })
  return { notes, own }
}

export type Thread = ReturnType<typeof useThread>
