import { apis } from '@/request/api'

const picture = (name: string) => `${apis.imgBase1}/national/${name}.png`

/** The picture on shared links to the national mock exams. */
export const campaignPicture = picture('share')

/** The subjects that a group can take, by `basic_type`, each with its picture for shared links. */
export const groupSubjects: Record<number, { name: string; picture: string } | undefined> = {
  3: { name: '初级护师', picture: picture('junior') },
  4: { name: '主管护师', picture: picture('senior') },
}
