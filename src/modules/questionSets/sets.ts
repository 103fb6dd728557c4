import { pageByLength } from '@/modules/lists/usePagedList'
import { recordOf, type ServerAnswer } from '@/request/api'

/** A question as lists show it: the `id` is the entry's own. */
export interface ListedQuestion {
  id: number
  name: string
  /** The question banks that hold it. */
  names: string[]
}

/** Questions that a user put together. */
export interface ComposedSet {
  id: number
  name: string
  exam_num: number
}

/** A page of a list, with the answer that it came in. */
export function pageIn<Row, More = unknown>(res: ServerAnswer<{ lists?: Row[] } & More>) {
  const info = recordOf(res, ['names', 'alias'])
  return info && pageByLength(info.lists, info)
}
