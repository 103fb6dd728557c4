import { picture } from '../pictures'
import { remembered } from '../respond'
import { sampleUser, type User } from '../users'
import { practiceFigures } from './doneQuestions'

/** The levels that users reach by practising. `from` is the number of right answers that a level takes. */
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
 * The level that a user has reached. It doesn't rise by itself after enough right answers: the user must also open the
 * treasure chest that the app then offers.
 */
const reached = (user: User) =>
  remembered(user, 'practice level', () => ({ level: levelsBefore[user.id] ?? 0 }))

/**
 * A user's level and the way to the next one. `status` 0: there is no higher level, 1: the user needs more right
 * answers, 2: the user has enough, and reaches the next level by opening a treasure chest.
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
