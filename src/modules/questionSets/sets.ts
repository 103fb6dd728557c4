import { pageByLength } from '@/modules/lists/usePagedList'
import { recordOf, type ServerAnswer } from '@/request/api'

/** A question in a list. `id` is the id of the list entry, not of the question. */
export interface ListedQuestion {
  id: number
  name: string
  /** The names of the question banks that contain the question. */
  names: string[]
}

/** A set of questions that the user put together. */
export interface ComposedSet {
  id: number
  name: string
  exam_num: number
}

/**
 * Reads one page of a list from the server's answer. The result also has `info`: all data of the answer, which may be
 * more than the rows.
 */
export function pageIn<Row, More = unknown>(res: ServerAnswer<{ lists?: Row[] } & More>) {
  const info = recordOf(res, ['names', 'alias'])
  return info && pageByLength(info.lists, info)
}
