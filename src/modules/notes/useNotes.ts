import { markRaw, reactive, watch } from 'vue'
import { newerThan, usePagedList } from '@/modules/lists/usePagedList'
import { storedUser } from '@/modules/session/user'
import { $http, apis, recordOf } from '@/request/api'
import { makeCertain, postOrFind } from '@/request/certain'
import { type Fields, withdrawFailure } from '@/request/core'
import { confirm, msg } from '@/runtime/feedback'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'
import {
  isOwn,
  isOwnText,
  type NoteKind,
  noteKinds,
  readNotes,
  type WrittenNote,
  type WrittenReply,
} from './notes'

interface Options {
  kind?: NoteKind
  /** The field `type` of the request that sends a reply. Default: the `type` that is also sent with likes */
  replyType?: 1 | 2 | 3
  /** false: the number of replies beside a note stays as loaded, even when replies are written or deleted. */
  countsReplies?: boolean
  replyLength?: number
  /** The text of the button that sends a reply. */
  replyButton?: string
  /** true: a tap beside the sheet for writing a reply closes the sheet. */
  maskClosesReply?: boolean
  /** Notes with more characters than this are folded at first. Default: the `foldLength` in `noteKinds` */
  foldLength?: number
  /** true: the user can report notes and replies to the app's staff ("举报"). */
  canReport?: boolean
  /** true: a tap on a note's author opens the author's home page. */
  linksAuthor?: boolean
  /** true: the notes are only an extra on their page, so `list.next` shows no message if it fails. */
  aside?: boolean
  /** Called each time a page of notes is requested. */
  onRead?: () => void
  /**
   * Called with each request that deletes a note or reply. If the page lists the questions that have notes by the user,
   * the deletion may also remove a question from that list.
   */
  onDelete?: (request: Promise<unknown>) => void
}

export const isNote = (item: WrittenNote | WrittenReply): item is WrittenNote => 'replies' in item

/**
 * The notes that users wrote on a question, a lesson or news, loaded page by page. `ids` returns the ids that tell the
 * server which question, lesson or news it is. `NotesList` shows the notes, `NoteActions` the sheets that they open.
 */
export function useNotes(
  ids: () => Fields,
  {
    kind = 'question',
    replyType = noteKinds[kind].type,
    countsReplies = true,
    replyLength = 500,
    replyButton = '发送',
    maskClosesReply = false,
    foldLength = noteKinds[kind].foldLength,
    canReport = false,
    linksAuthor = true,
    aside,
    onRead,
    onDelete,
  }: Options = {},
) {
  const { type, noun } = noteKinds[kind]
  /** Notes and replies whose deletion the user is asked to confirm, or which the server is deleting. */
  const deleting = new Set<WrittenNote | WrittenReply>()
  /** Notes whose like is being sent. A second request would take the like back, because each request toggles it. */
  const liking = new Set<WrittenNote>()
  /**
   * Replies that the user has written on this page, with the ids of their notes. If the list was requested before a
   * reply was sent, the server's answer may lack the reply, so it is added to the list.
   */
  let written: { note: number; reply: WrittenReply }[] = []

  const list = usePagedList<WrittenNote, { total: number }>(
    (page, request) => {
      onRead?.()
      return readNotes(kind, { ...ids(), page }, request)
    },
    { aside },
  )

  watch(list.info, info => {
    if (info) notes.total = info.total
  })
  watch(list.items, () => written.forEach(placeReply))

  async function like(note: WrittenNote) {
    if (liking.has(note)) return
    liking.add(note)
    const res = await $http<{ status: number }>(apis.talkLikeAction, { id: note.id, type }, { type: 'post' })
    // If the server's answer was lost, the note is loaded again, to see whether the server has counted the like.
    const status = res?.code === undefined ? (await list.lookUp(note))?.like_status : recordOf(res)?.status
    liking.delete(note)
    if (status === undefined || !status === !note.like_status) return
    if (res?.code === undefined) withdrawFailure()
    note.like_num += status ? 1 : -1
    note.like_status = status
  }

  function openReply(note: WrittenNote) {
    notes.chosen = note
    notes.actionsShown = false
    notes.replyShown = true
  }

  function openActions(item: WrittenNote | WrittenReply) {
    notes.chosen = item
    notes.actionsShown = true
  }

  async function reply(content: string) {
    const note = notes.chosen as WrittenNote
    const isNew = newerThan(note.replies)
    const res = await postOrFind<{ id: number }>(
      apis.talkReplyAction,
      { id: note.id, content, type: replyType },
      async () => (await list.lookUp(note))?.replies.find(reply => isNew(reply) && isOwnText(content)(reply)),
    )
    const id = recordOf(res)?.id
    if (!id) return res?.code === 1
    const { id: member_id = 0, nickname = '' } = storedUser() ?? {}
    written.push({ note: note.id, reply: { id, content, member_id, nickname } })
    placeReply(written.at(-1)!)
    return true
  }

  /** Puts a reply first under its note, unless the list already contains it. */
  function placeReply({ note: id, reply }: (typeof written)[number]) {
    const note = list.items.value.find(note => note.id === id)
    if (!note || note.replies.some(({ id }) => id === reply.id)) return
    note.replies.unshift(reply)
    if (countsReplies) note.reply_num++
  }

  const isGone = (item: WrittenNote | WrittenReply) =>
    isNote(item)
      ? list.lacks(item)
      : list.items.value.every(({ replies }) => replies.every(({ id }) => id !== item.id))
  const certain = makeCertain<[item: WrittenNote | WrittenReply]>(list.renew, isGone)

  async function remove(item: WrittenNote | WrittenReply) {
    if (deleting.has(item)) return
    deleting.add(item)
    const what = isNote(item) ? noun : '回复'
    const isWanted = (await confirm({ title: `删除${what}`, text: `确定删除该${what}吗？` })) === 'ok'
    const isDeleted = isWanted && (await requestDeletion(item))
    deleting.delete(item)
    // The deletion has failed: the action sheet stays open, so that the user can try again.
    if (isWanted && !isDeleted && !isGone(item)) return
    if (notes.chosen === item) notes.actionsShown = false
    if (!isDeleted) return
    msg('删除成功')
    drop(item)
  }

  async function requestDeletion(item: WrittenNote | WrittenReply): Promise<boolean> {
    const path = isNote(item) ? apis.talkCommentDel : apis.talkReplyDel
    const request = $http(path, { id: item.id, type }, { type: 'post' })
    onDelete?.(request)
    if (isNote(item)) list.shrink(request)
    else written = written.filter(({ reply }) => reply.id !== item.id)
    return (await certain(request, item))?.code === 1
  }

  function drop(item: WrittenNote | WrittenReply) {
    if (isNote(item)) {
      list.drop(item)
      notes.total--
      return
    }
    for (const note of list.items.value) {
      const left = note.replies.filter(({ id }) => id !== item.id)
      if (countsReplies) note.reply_num -= note.replies.length - left.length
      note.replies = left
    }
  }

  const openAuthor = ({ member_id }: WrittenNote) =>
    linksAuthor && push(buildUrl('/pages/personal/personal', { id: member_id }))

  function report() {
    const item = notes.chosen!
    notes.actionsShown = false
    push(buildUrl('/pages/vip-subject/report', { type: isNote(item) ? 1 : 0, id: item.id }))
  }

  const notes = reactive({
    list: markRaw(list),
    total: 0,
    /** The note or reply that the open sheet is about. */
    chosen: undefined as WrittenNote | WrittenReply | undefined,
    actionsShown: false,
    replyShown: false,
    replyLength,
    replyButton,
    maskClosesReply,
    canReport,
    noun,
    isOwn,
    isLong: (note: WrittenNote) => note.content.length > foldLength,
    like,
    openReply,
    openActions,
    reply,
    remove,
    openAuthor,
    report,
  })
  return notes
}

export type Notes = ReturnType<typeof useNotes>
