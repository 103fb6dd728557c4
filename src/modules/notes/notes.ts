import { $cm, api, type OlderAnswer } from '@/request/interface'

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

const worked = (answer: OlderAnswer<unknown>) => answer !== undefined && !answer.requestFail

export const likeNote = async ({ id }: Pick<QuestionNote, 'id'>) =>
  worked(await $cm(api.talkLikeAction, { id, type: 1 }, { type: 'post' }))

export const replyToNote = async (id: number | undefined, content: string) =>
  worked(await $cm(api.talkReplyAction, { id, content, type: 3 }, { type: 'post' }))
