import { recordOf, type ServerAnswer } from '@/request/api'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** A chapter or a document in a book. */
export interface BookEntry {
  id: number
  name: string
  /** The kind of entry. 1: a chapter that holds documents; 2: a document */
  node_type: number
  /** The format of a document. 0 or nothing: a PDF; any other number: rich text */
  ebook_type?: number | ''
  /** The number of documents in a chapter. */
  node_num?: number
  /** If this is above 0, everybody can open the chapter or document, even without buying the book. */
  try_num: number
  /**
   * Whether this user has unlocked the chapter or document. 0: not yet; any other number: yes. If the server
   * sends no number, the entry is locked if its `share_status` is 0, and open otherwise.
   */
  lock_status?: number | '' | null
  /** Whether sharing can unlock the chapter or document. 1: yes, as soon as friends open the shared link; 0: no */
  share_status: number
  /** The address of the document's file. */
  ebook_url?: string
}

export interface BookInfo {
  id: number
  title: string
  subtitle: string
  cover_img: string
  /** The number of readers. The server sends it as `read_num` for a book, but as `virtual_sale_num` for a chapter. */
  read_num?: number
  virtual_sale_num?: number
  /** The number of chapters in the book. */
  node_num: number
  /** Until when buyers can read the book. Empty: for ever */
  effective_time: string
  buy_status: number
  /** The name of the chapter whose documents are listed. Missing if the chapters themselves are listed. */
  chapter_name?: string
}

export interface Book {
  info: BookInfo
  lists: BookEntry[]
}

export function bookIn(res: ServerAnswer<Partial<Book>>): Book | undefined {
  const { info, lists } = recordOf(res, 'effective_time') ?? {}
  return info && { info, lists: lists ?? [] }
}

type Access = 'open' | 'locked' | 'shareable'

export function access({ try_num, lock_status, share_status }: BookEntry, bought: boolean): Access {
  const hasLock = typeof lock_status === 'number'
  if (bought || try_num > 0 || (hasLock && lock_status !== 0)) return 'open'
  if (share_status === 0) return 'locked'
  return hasLock ? 'shareable' : 'open'
}

export function openEntry({ id, node_type, ebook_type }: BookEntry, course: number) {
  if (node_type !== 2)
    push(buildUrl('/pages/books_index/books_section', { course_id: course, chapter_id: id }))
  else push(buildUrl(`/pages/books_index/${ebook_type ? 'rich_detail' : 'books_detail'}`, { sid: id }))
}
