import type { QuestionItem, QuestionOption } from './questions'

type Mark = 'chosen' | 'right' | 'wrong' | undefined

/** How a page marks the options of a question. */
export type MarkOf = (question: QuestionItem) => (option: QuestionOption) => Mark

/** Until the question is answered: what was chosen. */
export const markChosen: MarkOf =
  ({ userAnswer }) =>
  ({ value }) =>
    userAnswer.includes(value) ? 'chosen' : undefined

/** Once the answer is revealed: whether what was chosen is right. */
export const markRevealed: MarkOf = ({ userAnswer, answer }) => {
  const right = answer.split(',')
  return ({ value }) => (!userAnswer.includes(value) ? undefined : right.includes(value) ? 'right' : 'wrong')
}

/** After a hand-in: whether what was handed in is right. Its answers hold the options' names. */
export const markHandedIn: MarkOf =
  ({ check_answer, answer }) =>
  ({ name }) =>
    !check_answer?.includes(name) ? undefined : answer.includes(name) ? 'right' : 'wrong'

/** The right options alone. */
export const markKey: MarkOf = ({ answer }) => {
  const right = answer.split(',')
  return ({ value }) => (right.includes(value) ? 'right' : undefined)
}
