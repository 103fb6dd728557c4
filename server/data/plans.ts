import { remembered } from '../respond'
import type { User } from '../users'
import { dayText } from './dates'
import type { Topic } from './questionBank'

/** The subjects that users can choose for their daily practice. */
export const planSubjects = [
  { id: 1, name: '基础护理学', exam_num: 620 },
  { id: 2, name: '内科护理学', exam_num: 860 },
  { id: 3, name: '外科护理学', exam_num: 540 },
  { id: 4, name: '妇产科护理学', exam_num: 320 },
  { id: 5, name: '儿科护理学', exam_num: 280 },
]

/** The topics of the question bank that belong to each subject, by the subject's id. */
const topics: Record<number, Topic[]> = {
  1: ['基础'],
  2: ['循环', '呼吸', '消化', '综合'],
  3: ['外科'],
  4: ['妇产'],
  5: ['儿科'],
}

export const practisingToday = 3068

export const allSubjects = () => planSubjects.map(({ id }) => id)

/** The subjects that a user has chosen for the daily practice. `from` is the first day on which a choice applies. */
const choices = (user: User) => remembered(user, 'practice plan', () => [{ from: '', subjects: [1, 2] }])

export const chosenSubjects = (user: User) => choices(user).at(-1)!.subjects

/** Changes the subjects of a user's daily practice from tomorrow on, so that today's questions stay the same. */
export const chooseSubjects = (user: User, subjects: number[]) =>
  choices(user).push({ from: dayText(new Date(), 1), subjects })

/** The topics of a user's daily practice on a certain day. */
export const topicsOn = (user: User, day: string): Topic[] =>
  choices(user)
    .filter(({ from }) => from <= day)
    .at(-1)!
    .subjects.flatMap(subject => topics[subject]!)
