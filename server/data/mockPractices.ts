import { remembered } from '../respond'
import type { User } from '../users'
import { mayUse } from './courses'
import type { MockPaper } from './mockPapers'
import { chapterOf, openQuestions } from './questions'
import type { HandedIn } from './results'

/** A mock paper that was done as practice, without a time limit. */
interface MockPractice extends HandedIn {
  id: number
  paper: MockPaper
  submit_time: string
}

export const mockPractices = (user: User) => remembered(user, 'mock practices', (): MockPractice[] => [])

/**
 * Those questions of a paper that a user may practise. If the paper is a chapter of a question bank, everybody may
 * practise at least its first questions.
 */
export function practisable(user: User, { id, course_id, questions }: MockPaper) {
  const chapter = chapterOf(id)
  if (chapter) return openQuestions(user, chapter)
  return course_id && mayUse(user, course_id) ? questions : []
}
