import type { ServerAnswer } from '@/request/api'
import { postOrFind } from '@/request/certain'
import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { briefly } from '@/utils/clock'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { lastExam } from './lastExam'

/**
 * An exam that the phone has sent to the server. The phone remembers it until the saved answers are deleted: as long as
 * they exist, the user may hand in the same answers again, and they must not count as a second exam.
 */
interface Posted {
  paper: string
  answers: string
  /** Id of the previous exam that the user handed in for the same paper. 0: there was none */
  before: number
}

const posted = leftover(
  'posted_exams',
  listOf(recordWith<Posted>({ paper: isText, answers: isText, before: isNumeric })),
)

/** Hands in the exam that the page's address (`query`) names, and makes sure that the same answers count only once. */
export function useExamPost(query: Query) {
  const { id, type, gid, tid } = query
  const paper = [id, type, gid, tid].join('/')
  const isOwn = (one: Posted) => one.paper === paper
  const others = () => (posted.read() ?? []).filter(one => !isOwn(one))
  /** Id of the previous exam that the user handed in for the same paper. Undefined until the server has told it. */
  let before: number | undefined

  async function learnBefore() {
    const last = await lastExam(query)
    before ??= last
  }

  /** Finds out whether the server has received the exam: if so, the id of the user's last exam there has changed. */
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
    // The user has already handed in other answers to this paper, but the server's reply may have been lost. If the
    // server received them, they count as an earlier exam. `before` must then hold the id of that exam. Otherwise,
    // `find` would take it for the exam that is handed in now.
    else if (earlier) before = await briefly(lastExam(query))
    posted.store(before === undefined ? others() : [...others(), { paper, answers, before }])
    return postOrFind(path, sheet, find)
  }

  return { learnBefore, post, forget: () => posted.store(others()) }
}
