import { apis } from '@/request/api'

const picture = (name: string) => `${apis.imgBase1}/national/${name}.png`

/** The picture on shared links to the national mock exams. */
export const campaignPicture = picture('share')

/**
 * For exams that a group of users sits together: the name of the exam's subject and the picture on shared links to the
 * exam, by its `basic_type`.
 */
export const groupSubjects: Record<number, { name: string; picture: string } | undefined> = {
  3: { name: '初级护师', picture: picture('junior') },
  4: { name: '主管护师', picture: picture('senior') },
}
