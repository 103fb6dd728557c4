import { apis } from '@/request/api'
import { $second, type SecondAnswer, secondApis } from '@/request/secondApi'

/** What candidates write, by what it is about. `type` goes with likes and deletions; longer notes arrive folded. */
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
  /** Of a reply just written: the id of its note. */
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

const worked = (answer: SecondAnswer<unknown>) => answer !== undefined && !answer.isRefusal

export const likeNote = async ({ id }: Pick<QuestionNote, 'id'>) =>
  worked(await $second(secondApis.talkLikeAction, { id, type: 1 }, { type: 'post' }))

export const replyToNote = async (id: number | undefined, content: string) =>
  worked(await $second(secondApis.talkReplyAction, { id, content, type: 3 }, { type: 'post' }))
