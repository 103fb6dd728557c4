import { $quiet } from '@/request/api'
import { useNotes } from './useNotes'
import { useOwnNote } from './useOwnNote'

/** The value of `order` that puts the newest answers first. */
export const newest = 2

interface Options {
  order?: () => number
  /** Called after the user has written a comment or answer, to show it in the list. Default: loads the list again */
  showNewest?: () => void
}

/**
 * The comments on news or the answers to a question of the community. `id`: the id of that news or question. `Thread`
 * shows them.
 */
export function useThread(
  kind: 'news' | 'community',
  id: string | undefined,
  { order, showNewest }: Options = {},
) {
  const notes = useNotes(() => ({ id, type: order?.() }), {
    kind,
    replyType: 3,
    replyButton: '提交',
    countsReplies: false,
    aside: true,
  })
  const own = useOwnNote<void>(() => ({ id }), {
    kind,
    noun: '留言',
    listOf: () => notes.list,
    sent: showNewest ?? (() => notes.list.reset({ keep: true, request: $quiet })),
  })
  return { notes, own }
}

export type Thread = ReturnType<typeof useThread>
