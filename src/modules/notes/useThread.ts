import { $quiet } from '@/request/api'
import { useNotes } from './useNotes'
import { useOwnNote } from './useOwnNote'

/** The value of `order` that lists the users' answers to a community question with the newest first. */
export const newest = 2

interface Options {
  order?: () => number
  /** Called after the user has written a comment, to show it in the list. By default, the list is loaded again. */
  showNewest?: () => void
}

/**
 * The comments on a news article, or the answers to a question of the community, for the component `Thread`. `id`: the
 * id of the article or question.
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
