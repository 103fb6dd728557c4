import { leftover } from '@/request/leftovers'
import type { Query } from '@/runtime/url'
import { isNumeric, isText, recordWith } from '@/utils/shapes'
import { lastExam } from './lastExam'

/** A hand-in that hasn't led to a result yet: its answer can get lost, or the app end meanwhile. */
interface Posted {
  paper: string
  /** The exam of this paper that was handed in last before. */
  before: number
}

const posted = leftover('posted_exam', recordWith<Posted>({ paper: isText, before: isNumeric }))

/** Finds the exam of a room that was handed in though no answer came. */
export function useUnheardExam(query: Query) {
  const { id, type, gid, tid } = query
  const paper = [id, type, gid, tid].join('/')
  let before: number | undefined
  let found: { exam_id: number } | undefined

  const read = () => {
    const last = posted.read()
    return last?.paper === paper ? last : undefined
  }

  return {
    /** What was handed in before this exam. */
    async learnBefore() {
      if (before === undefined) before = await lastExam(query)
    },

    /** This exam is being handed in. */
    leave() {
      const known = read()?.before ?? before
      if (known !== undefined) posted.leave({ paper, before: known })
    },

    /** Its result is shown. */
    forget: posted.forget,

    /** An answer that came too late for one call counts for the next. */
    async find() {
      const earlier = read()
      if (earlier && !found) {
        const exam_id = await lastExam(query)
        if (exam_id && exam_id !== earlier.before) found = { exam_id }
      }
      return read() && found
    },
  }
}
