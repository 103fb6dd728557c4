import { remembered } from '../respond'
import { type User, users } from '../users'
import { monday } from './dates'
import { doneLastWeek, doneThisWeek } from './doneQuestions'
import { friendsOf } from './follows'
import { changePoints } from './points'
import { hospitals, schoolOf, schools, unitOf } from './profiles'

const tabs = [{ name: '考友榜' }, { name: '医院/学校榜' }, { name: '关注榜' }]

interface Row {
  id: number
  avatar?: string
  nickname?: string
  name?: string
  correct_num: number
}

const ranked = (rows: Row[]) => rows.sort((a, b) => b.correct_num - a.correct_num)

const people = (group: User[], week: typeof doneThisWeek) =>
  ranked(
    group.map(user => ({
      id: user.id,
      avatar: user.avatar,
      nickname: user.nickname,
      correct_num: week(user).correct,
    })),
  )

const places = () =>
  ranked([...hospitals, ...schools].map(({ id, name }) => ({ id, name, correct_num: (id * 7919) % 9000 })))

/**
 * Returns a week's ranking for one of the `tabs` (`type` 1 is the first). `own` is the index of the user's row. In the
 * ranking of hospitals and schools, that is the row of the user's own hospital or school. -1: there is no such row
 */
function standings(user: User, type: number, week = doneThisWeek) {
  const friends = friendsOf(user)
  const group = type === 1 ? users : friends.length ? [user, ...friends] : []
  const rows = type === 2 ? places() : people(group, week)
  const name = unitOf(user) || schoolOf(user)
  const own = rows.findIndex(row => (type === 2 ? row.name === name : row.id === user.id))
  return { rows, name, own }
}

const scoreAt = (place: number) => (place <= 3 ? 50 : place <= 10 ? 30 : 20)

/** A user's reward for last week. `details` holds each ranking's name, the user's place in it and the points. */
const rewardOf = (user: User) =>
  remembered(user, `ranking reward ${monday()}`, () => ({
    // Users who answered no question last week get no reward. For them it counts as taken, so that they can't claim it.
    isTaken: !doneLastWeek(user).done,
    details: tabs.flatMap(({ name }, i) => {
      const num = standings(user, i + 1, doneLastWeek).own + 1
      return num ? [{ name, num, score: scoreAt(num) }] : []
    }),
  }))

const scoreOf = (user: User) => rewardOf(user).details.reduce((sum, { score }) => sum + score, 0)

/** What the ranking page shows: the best thirty, the user's own place, and the reward for last week. */
export function rankingFor(user: User, type: number) {
  const { rows, name, own } = standings(user, type)
  const { isTaken, details } = rewardOf(user)
  const mine = {
    avatar: user.avatar,
    nickname: user.nickname,
    name,
    correct_num: rows[own]?.correct_num ?? 0,
    num: own + 1,
    status: isTaken ? 1 : 0,
    score: scoreOf(user),
  }
  return { rows: rows.slice(0, 30), types: tabs, mine: own < 0 ? [] : mine, details }
}

/** Gives the user the points for last week's rankings. The result is false if there are none left to take. */
export function takeReward(user: User): boolean {
  const reward = rewardOf(user)
  if (reward.isTaken) return false
  reward.isTaken = true
  changePoints(user, scoreOf(user), '上周排行奖励')
  return true
}
