import { apis } from '@/request/api'

const picture = (name: string) => `${apis.imgBase1}/national/${name}.png`

/** The picture on shared links to the national mock exams. */
export const campaignPicture = picture('share')

/**
 * For exams that are held for a group: the subject of the exam, and the picture on shared links to it, by the
 * `basic_type` of the exam.
 */
export const groupSubjects: Record<number, { name: string; picture: string } | undefined> = {
  3: { name: '初级护师', picture: picture('junior') },
  4: { name: '主管护师', picture: picture('senior') },
}
