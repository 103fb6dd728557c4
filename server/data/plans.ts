import { remembered } from '../respond'
import type { User } from '../users'
import { dayText } from './dates'
import type { Topic } from './questionBank'

/** The subjects from which the daily practice takes its questions. */
export const planSubjects = [
  { id: 1, name: '基础护理学', exam_num: 620 },
  { id: 2, name: '内科护理学', exam_num: 860 },
  { id: 3, name: '外科护理学', exam_num: 540 },
  { id: 4, name: '妇产科护理学', exam_num: 320 },
  { id: 5, name: '儿科护理学', exam_num: 280 },
]

/** Where the bank keeps the questions of each subject. */
const topics: Record<number, Topic[]> = {
  1: ['基础'],
  2: ['循环', '呼吸', '消化', '综合'],
  3: ['外科'],
  4: ['妇产'],
  5: ['儿科'],
}

/** How many people practise today. */
export const practisingToday = 3068

export const allSubjects = () => planSubjects.map(({ id }) => id)

/** A user's choices of subjects, each with the first day on which it applies. */
const choices = (user: User) => remembered(user, 'practice plan', () => [{ from: '', subjects: [1, 2] }])

export const chosenSubjects = (user: User) => choices(user).at(-1)!.subjects

/** Changes the subjects from tomorrow on, so that today's questions stay the same. */
export const chooseSubjects = (user: User, subjects: number[]) =>
  choices(user).push({ from: dayText(new Date(), 1), subjects })

/** The topics that a user practises on a day. */
export const topicsOn = (user: User, day: string): Topic[] =>
  choices(user)
    .filter(({ from }) => from <= day)
    .at(-1)!
    .subjects.flatMap(subject => topics[subject]!)
