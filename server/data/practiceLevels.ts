import { picture } from '../pictures'
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { practiceFigures } from './doneQuestions'

/** Each level begins at a number of right answers. */
const levels = [
  { name: '见习', from: 0 },
  { name: '青铜', from: 100 },
  { name: '白银', from: 500 },
  { name: '黄金', from: 1000 },
  { name: '王者', from: 3000 },
].map(level => ({ ...level, icon: picture('medal', level.name[0]!) }))

export const levelScore = 50

const levelsBefore: Record<number, number> = { [sampleUser.id]: 2, 10005: 4 }

/**
 * The level that a user has reached. Right answers alone don't raise it: the user must also open the next level's
 * chest.
 */
const reached = (user: User) =>
  remembered(user, 'practice level', () => ({ level: levelsBefore[user.id] ?? 0 }))

/**
 * `status` 0: the highest level is reached, 1: the user is on the way to the next level, 2: its chest can be opened.
 */
export function practiceLevel(user: User) {
  const { done_num, correct_num, correct_rate } = practiceFigures(user)
  const { icon } = levels[reached(user).level]!
  const next = levels[reached(user).level + 1]
  const need_num = Math.max(0, (next?.from ?? 0) - correct_num)
  return {
    status: !next ? 0 : need_num ? 1 : 2,
    icon,
    done_num,
    correct_rate,
    need_num,
    correct_num,
    next_num: next?.from ?? 0,
    next_level: next?.name ?? '',
    next_icon: next?.icon ?? '',
    percentage: next ? Math.min(100, Math.floor((100 * correct_num) / next.from)) : 100,
  }
}

export const levelUp = (user: User) => reached(user).level++
