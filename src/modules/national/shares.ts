import { apis } from '@/request/api'

const picture = (name: string) => `${apis.imgBase1}/national/${name}.png`

/** What shared links of the campaign are shown with. */
export const campaignPicture = picture('share')

/** Of the subjects that a group may sit, by `basic_type`. */
export const groupSubjects: Record<number, { name: string; picture: string } | undefined> = {
  3: { name: '初级护师', picture: picture('junior') },
  4: { name: '主管护师', picture: picture('senior') },
}
