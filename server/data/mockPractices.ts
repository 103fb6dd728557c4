import { remembered } from '../respond'
import type { User } from '../users'
import { mayUse } from './courses'
import type { MockPaper } from './mockPapers'
import { chapterOf, openQuestions } from './questions'
import type { HandedIn } from './results'

/** A paper done without a clock. */
interface MockPractice extends HandedIn {
  id: number
  paper: MockPaper
  submit_time: string
}

export const mockPractices = (user: User) => remembered(user, 'mock practices', (): MockPractice[] => [])

/** What a user may practise of a paper: papers that stand in a bank can be tried. */
export function practisable(user: User, { id, course_id, questions }: MockPaper) {
  const chapter = chapterOf(id)
  if (chapter) return openQuestions(user, chapter)
  return course_id && mayUse(user, course_id) ? questions : []
}
