import type { QuestionItem, QuestionOption } from './questions'

type Mark = 'chosen' | 'right' | 'wrong' | undefined

/** A rule by which a page marks the options of a question, for example as right or wrong. */
export type MarkOf = (question: QuestionItem) => (option: QuestionOption) => Mark

/** While the user answers: marks the chosen options. */
export const markChosen: MarkOf =
  ({ userAnswer }) =>
  ({ value }) =>
    userAnswer.includes(value) ? 'chosen' : undefined

/** Once the answer is revealed: marks each chosen option as right or wrong. */
export const markRevealed: MarkOf = ({ userAnswer, answer }) => {
  const right = answer.split(',')
  return ({ value }) => (!userAnswer.includes(value) ? undefined : right.includes(value) ? 'right' : 'wrong')
}

/**
 * For the analysis after a hand-in: marks each option that the user chose as right or wrong. There, the answers hold
 * the options' names, not their values.
 */
export const markHandedIn: MarkOf =
  ({ check_answer, answer }) =>
  ({ name }) =>
    !check_answer?.includes(name) ? undefined : answer.includes(name) ? 'right' : 'wrong'

/** Marks only the right options, like an answer key. */
export const markKey: MarkOf = ({ answer }) => {
  const right = answer.split(',')
  return ({ value }) => (right.includes(value) ? 'right' : undefined)
}
