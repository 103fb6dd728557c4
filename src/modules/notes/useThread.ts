import { apis } from '@/request/api'
import { useNotes } from './useNotes'
import { useOwnNote } from './useOwnNote'

/** What people write in the community, by what they write about. */
const kinds = {
  news: { type: 1, noun: '留言', path: apis.talkInformation, writing: apis.talkInformationAction },
  question: {
    type: 3,
    noun: '回答',
    path: apis.talkQuestion,
    writing: apis.talkQuestionAction,
    foldLength: Number.POSITIVE_INFINITY,
  },
} as const

/** Comments on news or answers to a question, whose `id` the page knows by its query. `Thread` shows them. */
export function useThread(kind: keyof typeof kinds, id: () => string | undefined, order?: () => number) {
  const { writing, ...options } = kinds[kind]
  const notes = useNotes(() => ({ id: id(), type: order?.() }), {
    ...options,
    replyType: 3,
    replyButton: '提交',
    countsReplies: false,
  })
  const own = useOwnNote<void>(() => ({ id: id() }), {
    noun: '留言',
    path: writing,
    sent: () => notes.list.reset({ keep: true }),
  })
  return { notes, own }
}

export type Thread = ReturnType<typeof useThread>
