import type { PageOfList } from '@/modules/lists/usePagedList'
import { storedUser } from '@/modules/session/user'
import { apis, type Http, recordOf, type ServerAnswer } from '@/request/api'
import type { Fields } from '@/request/core'
import { $second, type SecondAnswer, secondApis } from '@/request/secondApi'

/**
 * The kinds of notes, by what a note is about. The server expects `type` when the user likes or deletes a note. Notes
 * with more than `foldLength` characters are folded at first.
 */
export const noteKinds = {
  question: {
    type: 1,
    noun: '笔记',
    foldLength: 100,
    reading: apis.talkComment,
    writing: apis.talkCommentAction,
  },
  lesson: {
    type: 2,
    noun: '心得',
    foldLength: 50,
    reading: apis.talkHeart,
    writing: apis.talkHeartAction,
  },
  news: {
    type: 1,
    noun: '留言',
    foldLength: 100,
    reading: apis.talkInformation,
    writing: apis.talkInformationAction,
  },
  community: {
    type: 3,
    noun: '回答',
    foldLength: Number.POSITIVE_INFINITY,
    reading: apis.talkQuestion,
    writing: apis.talkQuestionAction,
  },
} as const

export type NoteKind = keyof typeof noteKinds

export interface NoteReply {
  /** The reply's id. New replies from `TextSheet` have the id of their note, as the sheet doesn't know their own id. */
  id?: number
  nickname: string
  content: string
}

export interface QuestionNote {
  id: number
  avatar: string
  nickname: string
  content: string
  /** above 0: liked by the user */
  like_status: number
  like_num: number
  replies: NoteReply[]
}

export interface WrittenReply extends NoteReply {
  id: number
  member_id: number
}

export interface WrittenNote extends QuestionNote {
  /** The author's id. */
  member_id: number
  unit_school?: string
  reply_num: number
  replies: WrittenReply[]
}

interface NotesPage {
  total: number
  /** The number of pages. Some lists come without it, and only `more` tells whether another page follows. */
  total_page?: number
  more?: number
  lists: WrittenNote[]
}

function pageOfNotes(res: ServerAnswer<NotesPage>, page: number): PageOfList<WrittenNote, { total: number }> {
  const answer = recordOf(res, 'unit_school', 'avatar')
  if (!answer) return undefined
  const { lists, total, total_page, more } = answer
  return {
    // Without these defaults, a single note without a text would keep the whole list from being drawn.
    items: (lists ?? []).map(note => ({ ...note, content: note.content ?? '', replies: note.replies ?? [] })),
    last: total_page === undefined ? !more : page >= total_page,
    info: { total },
  }
}

export const readNotes = async (kind: NoteKind, fields: Fields & { page: number }, request: Http) =>
  pageOfNotes(await request<NotesPage>(noteKinds[kind].reading, fields), fields.page)

/**
 * Loads the notes that `QuestionNotes` shows. They are on a second, older server, to which `likeNote` and
 * `replyToNote` send their requests, too.
 */
export async function readQuestionNotes(fields: Fields & { page: number }) {
  const data = await $second<NotesPage>(secondApis.talkComment, fields, {
    showLoading: true,
    loadingTitle: '加载中...',
  })
  return pageOfNotes(data && !data.isRefusal ? { code: 1, msg: '', data } : undefined, fields.page)
}

export const isOwn = ({ member_id }: { member_id: number }) => member_id === Number(storedUser()?.id)

/**
 * Returns a function that tells whether a note or reply was written by the user and has this text. If the server's
 * answer to a new note is lost, this function finds the note in the server's list.
 */
export const isOwnText =
  (text: string) =>
  (written: WrittenNote | WrittenReply): boolean =>
    isOwn(written) && written.content.trim() === text.trim()

const worked = (answer: SecondAnswer<unknown>) => answer !== undefined && !answer.isRefusal

export const likeNote = async ({ id }: Pick<QuestionNote, 'id'>) =>
  worked(await $second(secondApis.talkLikeAction, { id, type: 1 }, { type: 'post' }))

export const replyToNote = async (id: number | undefined, content: string) =>
  worked(await $second(secondApis.talkReplyAction, { id, content, type: 3 }, { type: 'post' }))
