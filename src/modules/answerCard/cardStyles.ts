import { isWrong } from '@/modules/questions/answers'
import type { QuestionItem } from '@/modules/questions/questions'

export type CardMark = 'answered' | 'current' | 'open' | 'right' | 'wrong'

/**
 * An answer card shows each question of a set as a coloured number. A style chooses the colours and says what they
 * mean.
 */
export interface CardStyle {
  legend: [CardMark, string][]
  mark: (question: QuestionItem, isCurrent: boolean) => CardMark
}

export const answeringCard: CardStyle = {
  legend: [
    ['answered', '已答'],
    ['current', '在答'],
    ['open', '未答'],
  ],
  mark: ({ userAnswer }, isCurrent) => (isCurrent ? 'current' : userAnswer.length ? 'answered' : 'open'),
}

export const resultCard: CardStyle = {
  legend: [
    ['right', '正确'],
    ['wrong', '错误'],
  ],
  mark: question => (isWrong(question) ? 'wrong' : 'right'),
}

/**
 * For pages that only show the right answers. All question numbers have the same colour, as there are no answers of the
 * user to judge.
 */
export const keyCard: CardStyle = { legend: [], mark: () => 'right' }
