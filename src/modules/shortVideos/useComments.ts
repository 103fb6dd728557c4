import { markRaw, type Ref, reactive, ref, watch } from 'vue'
import { newerThan, type PageOfList, usePagedList } from '@/modules/lists/usePagedList'
import { storedUser } from '@/modules/session/user'
import { $quiet, apis, type Http, recordOf } from '@/request/api'
import { postOrFind } from '@/request/certain'
import { pageSize } from '@/request/core'
import { msg } from '@/runtime/feedback'
import { oneAtATime } from '@/runtime/oneAtATime'
import type { ShortVideo } from './video'

export interface VideoReply {
  id: number
  avatar: string
  nickname: string
  content: string
  /** When the comment or reply was published, in seconds since 1970. */
  create_time: number
  like_status: number
  like_num: number
}

interface SentComment extends VideoReply {
  reply_num: number
}

export interface VideoComment extends SentComment {
  replies: Thread<VideoReply>
  showsReplies: boolean
}

interface Texts<Text> {
  lists?: Text[]
  more?: number
}

type Thread<Text extends { id: number }> = ReturnType<typeof threadOf<Text>>

/**
 * The comments on a video, or the replies to a comment: `list` loads them page by page, and `own` holds those that the
 * user has just written, which stand above the list.
 */
function threadOf<Text extends { id: number }>(
  ask: (page: number, request: Http) => Promise<Texts<Text> | undefined>,
) {
  const own = ref([]) as Ref<Text[]>
  /**
   * How many of the server's pages were skipped because all their comments were loaded already. This happens because
   * each comment that the user writes moves the older ones down in the server's list.
   */
  let skipped = 0

  async function read(page: number, request: Http): Promise<PageOfList<Text>> {
    const answer = await ask(page + skipped, request)
    if (!answer) return undefined
    const known = new Set([...own.value, ...list.items.value].map(({ id }) => id))
    const items = (answer.lists ?? []).filter(({ id }) => !known.has(id))
    if (items.length || !answer.more) return { items, last: !answer.more }
    skipped++
    return read(page, request)
  }

  const list = usePagedList<Text>(read, { renews: false })

  /** Shows a comment or reply that the user has just written, unless the list has loaded it already. */
  function add(text: Text) {
    if (!all().some(({ id }) => id === text.id)) own.value.unshift(text)
  }
  const all = () => [...own.value, ...list.items.value]
  return markRaw({ list, own, all, add })
}

function commentOf(comment: SentComment): VideoComment {
  const replies = threadOf<VideoReply>(async (page, request) => {
    const answer = recordOf(
      await request<Texts<VideoReply>>(apis.vod_reply, { comment_id: comment.id, page }),
    )
    return answer && { ...answer, more: answer.more ?? Number(comment.reply_num > page * pageSize) }
  })
  return { ...comment, replies, showsReplies: false }
}

/** The comments on a video. Their replies are loaded at once, but hidden at first. */
const commentsOn = ({ id }: ShortVideo) =>
  threadOf<VideoComment>(async (page, request) => {
    const answer = recordOf(await request<Texts<SentComment>>(apis.vod_comment, { id, page }))
    const lists = answer?.lists?.map(commentOf)
    for (const { reply_num, replies } of lists ?? []) if (reply_num) replies.list.next($quiet)
    return answer && { lists, more: answer.more }
  })

/** What the user replies to: a comment, or another reply below it. */
interface Target {
  comment: VideoComment
  reply?: VideoReply
}

/** The comments on the current video, and the comment or reply that the user is writing. */
export function useComments(current: () => ShortVideo | undefined) {
  const { busy: sending, alone } = oneAtATime()

  watch(current, () => {
    comments.thread = comments.target = undefined
  })

  function open() {
    comments.shown = true
    comments.target = undefined
    const video = current()
    const { list, all } = comments.thread ?? {}
    const known = all?.() ?? []
    // The replies to some comments may have failed to load. This tries again.
    for (const { replies } of known) if (replies.list.state.value === 'failed') replies.list.next($quiet)
    if (!video || known.length || list?.state.value === 'loading') return
    comments.thread = commentsOn(video)
    comments.thread.list.next()
  }

  /** Empties the text field, so that the user can write a reply to `target` or, without `target`, a new comment. */
  function beginText(target?: Target) {
    comments.text = ''
    comments.target = target
  }

  /**
   * Publishes a comment or reply, and returns it as the server has stored it. If the server's answer is lost, this
   * loads the list at `listPath`. If the same text stands there and is newer than all in `thread`, it was published.
   */
  async function write<Text extends VideoReply>(
    [path, listPath]: [string, string],
    ids: Record<string, number>,
    content: string,
    thread?: Thread<any>,
  ) {
    const isNew = newerThan(thread?.list.started.value ? thread.all() : undefined)
    const isWritten = (text: Text) =>
      isNew(text) && text.nickname === storedUser()?.nickname && text.content.trim() === content.trim()
    const res = await postOrFind<{ result?: Text }>(path, { ...ids, content }, async request => {
      const answer = recordOf(await request<Texts<Text>>(listPath, { ...ids, page: 1 }))
      const result = answer?.lists?.find(isWritten)
      return result && { result }
    })
    return { isSent: res?.code === 1, text: recordOf(res)?.result }
  }

  async function reply({ comment, reply }: Target, typed: string) {
    const content = reply ? `@${reply.nickname}：${typed}` : typed
    const paths: [string, string] = [apis.vod_reply_action, apis.vod_reply]
    const { isSent, text } = await write(paths, { comment_id: comment.id }, content, comment.replies)
    if (text) {
      comment.replies.add(text)
      comment.showsReplies = true
    }
    return isSent
  }

  async function comment({ id }: ShortVideo, content: string, thread = comments.thread) {
    const paths: [string, string] = [apis.vod_comment_action, apis.vod_comment]
    const { isSent, text } = await write<SentComment>(paths, { id }, content, thread)
    if (text) thread?.add(commentOf(text))
    return isSent
  }

  async function send() {
    const { text, target } = comments
    const video = current()
    if (!video) return
    if (!text.trim()) return msg('请输入')
    if (!(await (target ? reply(target, text) : comment(video, text)))) return
    msg(target ? '回复成功' : '评论成功')
    video.comment_num++
    // The text field is emptied only if it still holds the published comment: the user may have begun the next one.
    if (comments.text === text && comments.target === target) beginText()
  }

  const comments = reactive({
    shown: false,
    thread: undefined as Thread<VideoComment> | undefined,
    text: '',
    sending,
    target: undefined as Target | undefined,
    open,
    beginText,
    send: () => alone(send),
  })
  return comments
}

export type Comments = ReturnType<typeof useComments>
