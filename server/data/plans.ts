import { remembered } from '../respond'
import type { User } from '../users'

/** What the daily practice draws its questions from. */
export const planSubjects = [
  { id: 1, name: '基础护理学', exam_num: 620 },
  { id: 2, name: '内科护理学', exam_num: 860 },
  { id: 3, name: '外科护理学', exam_num: 540 },
  { id: 4, name: '妇产科护理学', exam_num: 320 },
  { id: 5, name: '儿科护理学', exam_num: 280 },
  { id: 6, name: '精神科与中医护理', exam_num: 60 },
]

/** How many people practise today. */
export const practisingToday = 3068

export const allSubjects = () => planSubjects.map(({ id }) => id)

/** The subjects that a user practises. */
export const planOf = (user: User) => remembered(user, 'practice plan', () => ({ subjects: [1, 2] }))
