import { remembered } from '../respond'
import type { User } from '../users'
import { today } from './dates'
import { changePoints } from './points'

interface PointsTask {
  id: number
  name: string
  score: number
  /** Whether the task earns points only once. All other tasks earn points once a day. */
  onlyOnce?: true
}

/** Tasks for which users get points. The daily tap on "签到" earns points, too, but isn't one of these tasks. */
const tasks = {
  follow: { id: 5, name: '关注公众号', score: 50, onlyOnce: true },
  practice: { id: 6, name: '完成每日一练', score: 20 },
  search: { id: 7, name: '搜索考点', score: 10 },
  group: { id: 8, name: '邀请好友加入小组', score: 30 },
  invitation: { id: 9, name: '邀请好友每日一练', score: 10 },
  review: { id: 10, name: '复习一道错题', score: 10 },
} satisfies Record<string, PointsTask>

/** The day on which each task last earned points, by the task's id. */
const lastDone = (user: User) => remembered(user, 'points tasks', () => new Map<number, string>())

const isDone = (user: User, { id, onlyOnce }: PointsTask) => {
  const day = lastDone(user).get(id)
  return onlyOnce ? !!day : day === today()
}

/**
 * Gives a user the points for a task, like inviting a friend, unless the user has already got them today (or ever, if
 * `onlyOnce` is set).
 */
export function rewardTask(user: User, kind: keyof typeof tasks) {
  const task = tasks[kind]
  if (isDone(user, task)) return
  lastDone(user).set(task.id, today())
  changePoints(user, task.score, task.name)
}

export const taskRows = (user: User) =>
  Object.values<PointsTask>(tasks).map(task => {
    const { id, name, score } = task
    return { id, name, score, status: isDone(user, task) ? 1 : 0 }
  })
