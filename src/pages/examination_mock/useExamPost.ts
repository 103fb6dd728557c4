import type { ServerAnswer } from '@/request/api'
import { postOrFind } from '@/request/certain'
import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { briefly } from '@/utils/clock'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { lastExam } from './lastExam'

/**
 * A hand-in, remembered on the phone until its stored answers are deleted. If the server's reply or the deletion gets
 * lost, the next visit finds these answers again, and must not hand them in as a second exam.
 */
interface Posted {
  paper: string
  answers: string
  /** Id of the exam that was handed in before this one for the same paper. */
  before: number
}

const posted = leftover(
  'posted_exams',
  listOf(recordWith<Posted>({ paper: isText, answers: isText, before: isNumeric })),
)

/** Hands in the exam of a room, given by the room's query, and makes sure that the same answers count only once. */
export function useExamPost(query: Query) {
  const { id, type, gid, tid } = query
  const paper = [id, type, gid, tid].join('/')
  const isOwn = (one: Posted) => one.paper === paper
  const others = () => (posted.read() ?? []).filter(one => !isOwn(one))
  /** Id of the exam that was handed in before this one; empty until the server has told it. */
  let before: number | undefined

  async function learnBefore() {
    const last = await lastExam(query)
    before ??= last
  }

  /** Finds out whether the server has received this exam: if so, the last exam there has a new id. */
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
    // An earlier try with other answers may have arrived. If so, the server counts it as an exam of its own. `before`
    // must have its id, or else `find` would take the earlier exam for this one.
    else if (earlier) before = await briefly(lastExam(query))
    posted.store(before === undefined ? others() : [...others(), { paper, answers, before }])
    return postOrFind(path, sheet, find)
  }

  return { learnBefore, post, forget: () => posted.store(others()) }
}
