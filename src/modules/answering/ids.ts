import type { QuestionItem } from './records'

/** How a page names a question to the server: pages take the course and the chapter from different places. */
export type IdsOf = (question: QuestionItem) => Record<string, string | number | undefined>
