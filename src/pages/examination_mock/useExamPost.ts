import type { ServerAnswer } from '@/request/api'
import { postOrFind } from '@/request/certain'
import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { briefly } from '@/utils/clock'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { lastExam } from './lastExam'

/** A hand-in whose answers the next visit may find again: its own answer, or the deletion after it, can get lost. */
interface Posted {
  paper: string
  answers: string
  /** The exam of this paper that was handed in last before. */
  before: number
}

const posted = leftover(
  'posted_exams',
  listOf(recordWith<Posted>({ paper: isText, answers: isText, before: isNumeric })),
)

/** Hands in the exam of a room, whose query it gets, and the same answers only once. */
export function useExamPost(query: Query) {
  const { id, type, gid, tid } = query
  const paper = [id, type, gid, tid].join('/')
  const isOwn = (one: Posted) => one.paper === paper
  const others = () => (posted.read() ?? []).filter(one => !isOwn(one))
  /** What was handed in last before this exam, once that is known. */
  let before: number | undefined

  async function learnBefore() {
    const last = await lastExam(query)
    before ??= last
  }

  /** This exam, if it has arrived. */
  async function find() {
    const exam_id = await lastExam(query)
    return before !== undefined && exam_id && exam_id !== before ? { exam_id } : undefined
  }

  async function post(
    path: string,
    sheet: { exams: unknown } & Record<string, unknown>,
  ): Promise<ServerAnswer<{ exam_id: number }>> {
    const answers = JSON.stringify(sheet.exams)
    const earlier = posted.read()?.find(isOwn)
    if (earlier?.answers === answers) {
      before = earlier.before
      const data = await briefly(find())
      if (data) return { code: 1, msg: '', data }
    }
    // The answers of the last try may have become an exam of their own.
    else if (earlier) before = await briefly(lastExam(query))
    posted.store(before === undefined ? others() : [...others(), { paper, answers, before }])
    return postOrFind(path, sheet, find)
  }

  return { learnBefore, post, forget: () => posted.store(others()) }
}
