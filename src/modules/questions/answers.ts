import type { AnswerEntry, CachedAnswers, QuestionItem } from './questions'

export const isSingleChoice = ({ type }: QuestionItem) => type === 1
export const isMultipleChoice = ({ type }: QuestionItem) => type === 2
export const isTyped = ({ type }: QuestionItem) => type === 4 || type === 5

/** Stores the user's answer in the question. `value`: the option that was tapped, or the text typed so far. */
export function choose(question: QuestionItem, value: string) {
  const { userAnswer } = question
  if (isTyped(question)) question.userAnswer = value.trim() ? [value.trim()] : []
  else if (isSingleChoice(question)) question.userAnswer = [value]
  else if (userAnswer.includes(value)) question.userAnswer = userAnswer.filter(other => other !== value)
  else question.userAnswer = [...userAnswer, value]
}

const valuesOf = (question: QuestionItem, text: string) =>
  !text ? [] : isTyped(question) ? [text] : text.split(',')

/** Resets a question, so that it is unanswered. With `revealed`, its right answer is chosen and shown instead. */
export function renew(question: QuestionItem, { revealed = false } = {}) {
  question.userAnswer = revealed ? valuesOf(question, question.answer) : []
  question.showAnswer = revealed
}

/**
 * Copies of the questions without answers, for a restarted set. They must be copies: a text field that is just closing
 * still saves its old question, unless that question is no longer in the list.
 */
export const emptied = (list: QuestionItem[]): QuestionItem[] =>
  list.map(question => ({ ...question, userAnswer: [], showAnswer: false }))

export const answerText = (question: QuestionItem) => question.userAnswer.join(',')

export const unanswered = <Item extends QuestionItem>(list: Item[]) =>
  list.filter(question => !answerText(question))

/**
 * Fills in the cached answers. Returns the index of the question to go on with: the one after the last answered
 * question.
 */
export function restore(list: QuestionItem[], cached: CachedAnswers | null | undefined): number {
  let next = 0
  list.forEach((question, at) => {
    const text = String(cached?.[question.id] ?? '')
    question.userAnswer = valuesOf(question, text)
    if (text) next = at + 1
  })
  return Math.max(0, Math.min(next, list.length - 1))
}

/** Fills in, for each question, the answer that the user has handed in (`check_answer`). Analysis pages show it. */
export const restoreHandedIn = (list: QuestionItem[]) =>
  restore(list, Object.fromEntries(list.map(({ id, check_answer = null }) => [id, check_answer])))

/** Whether the user handed in a wrong answer or none. */
export const isWrong = ({ answer, check_answer }: QuestionItem) => answer !== check_answer

/** The answers to hand in. The daily quiz also sends the unanswered questions (`withUnanswered`). */
export const answerEntries = (list: QuestionItem[], { withUnanswered = false } = {}): AnswerEntry[] =>
  list
    .map(question => ({ id: question.id, answer: answerText(question) }))
    .filter(({ answer }) => withUnanswered || answer)

/** The longest run of right answers, sent as `right_num`. Unanswered questions neither lengthen nor end a run. */
export function longestRun(list: QuestionItem[]): number {
  let run = 0
  let longest = 0
  for (const question of list) {
    const text = answerText(question)
    if (!text) continue
    run = text === question.answer ? run + 1 : 0
    longest = Math.max(longest, run)
  }
  return longest
}
