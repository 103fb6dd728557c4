import type { QuestionItem } from '@/modules/questions/questions'
import { pictureAddress } from '@/utils/pictures'

/** A question of the daily practice. `subject_img` is the address of its picture, with or without a host. */
export type DailyQuestion = QuestionItem & { subject_img?: string }

export const withPicture = (question: DailyQuestion): QuestionItem =>
  question.subject_img ? { ...question, image: pictureAddress(question.subject_img) } : question
