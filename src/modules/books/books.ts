import { recordOf, type ServerAnswer } from '@/request/api'
import { push } from '@/runtime/stack'
import { buildUrl } from '@/runtime/url'

/** A chapter of a book, or a document of a chapter. */
export interface BookEntry {
  id: number
  name: string
  /** 1: a chapter that holds documents; 2: a document */
  node_type: number
  /** Truthy for a document of rich text. Any other document is a PDF. */
  ebook_type?: number | ''
  /** The number of documents in a chapter. */
  node_num?: number
  /** Above 0: open to everybody. */
  try_num: number
  /** 0: locked; another number: unlocked for this user; nothing: it never had a lock */
  lock_status?: number | '' | null
  /** 1: friends who open a shared link unlock it */
  share_status: number
  /** The address of the document's file. */
  ebook_url?: string
}

export interface BookInfo {
  id: number
  title: string
  subtitle: string
  cover_img: string
  /** The number of readers: of a book in `read_num`, of a chapter in `virtual_sale_num`. */
  read_num?: number
  virtual_sale_num?: number
  /** The number of chapters. */
  node_num: number
  /** Until when a buyer may read; empty: for ever. */
  effective_time: string
  buy_status: number
  /** The chapter whose documents are listed. */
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
