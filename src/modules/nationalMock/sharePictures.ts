import { apis } from '@/request/api'

const picture = (name: string) => `${apis.imgBase1}/national/${name}.png`

/** The picture on shared links to the national mock exams. */
export const campaignPicture = picture('share')

/**
 * The subjects of exams that are held for a group, by `basic_type`. `picture`: the picture on links to such an exam.
 */
export const groupSubjects: Record<number, { name: string; picture: string } | undefined> = {
  3: { name: '初级护师', picture: picture('junior') },
  4: { name: '主管护师', picture: picture('senior') },
}
