import { picture } from '../pictures'
import { atStart, remembered } from '../respond'
import { type User, users } from '../users'
import { checkinsOf } from './checkins'
import { pastTime, today } from './dates'
import { doneThisWeek, doneToday, practiceFigures } from './doneQuestions'
import { rewardTask } from './pointsTasks'
import { placeNameOf } from './profiles'

interface Group {
  name: string
  signature: string
  /** Ids of the members. Only the first member may change the group's name and signature. */
  members: number[]
  /**
   * The days on which the group won its medals. The sample groups in `firstGroups` begin without this list, so
   * `medalDaysOf` invents the days.
   */
  medalDays?: string[]
}

/**
 * The groups that exist when the server starts, with two, three and five members. The sample user is in none of them.
 */
const firstGroups: Group[] = [
  { name: '上岸加油站', signature: '每天十道题，一起去上岸', members: [10003, 10006] },
  { name: '夜班小分队', signature: '下了夜班也要打卡', members: [10004, 10011, 10012] },
  { name: '', signature: '', members: [10005, 10013, 10014, 10015, 10016] },
]
const groups: Group[] = []
atStart(() => {
  groups.splice(0, groups.length, ...structuredClone(firstGroups))
  groups.forEach(medalDaysOf)
})

/** How many members a group needs for each level. */
const levels = [2, 3, 5, 10, 20]

export const levelOf = (members: number) => Math.max(1, levels.filter(least => members >= least).length)

export const groupOf = (user: User) => groups.find(({ members }) => members.includes(user.id))

export const membersOf = ({ members }: Group) => members.map(id => users.find(user => user.id === id)!)

/** The members who haven't done today's practice yet. */
export const openMembers = (group: Group) =>
  membersOf(group).filter(user => !checkinsOf(user).days.has(today()))

/** Whether a group's members were reminded today. `remembered` needs a user, so this is kept with the first member. */
export const remindersOf = (group: Group) =>
  remembered(membersOf(group)[0]!, `group reminder ${today()}`, () => ({ sent: false }))

/** When a user joined their group. For members of the `firstGroups`, it is 36 days ago. */
const joined = (user: User) => remembered(user, 'joined group', () => ({ at: Date.now() - 36 * 86_400_000 }))

export const daysInGroup = (user: User) => Math.floor((Date.now() - joined(user).at) / 86_400_000)

/**
 * Puts a user who has opened a friend's invitation into the friend's group. If the friend has no group, the two form a
 * new one. A user who already has a group stays there.
 */
export function joinFriend(user: User, friendId: number) {
  const friend = users.find(({ id }) => id === friendId)
  if (!friend || friend === user || groupOf(user)) return
  const group = groupOf(friend)
  if (group) group.members.push(user.id)
  else {
    groups.push({ name: '', signature: '', members: [friend.id, user.id], medalDays: [] })
    joined(friend).at = Date.now()
  }
  joined(user).at = Date.now()
  rewardTask(friend, 'group')
}

/** Takes a user out of a group. If only one member is left, the group is dissolved. */
export function leaveGroup(user: User, group: Group) {
  group.members.splice(group.members.indexOf(user.id), 1)
  if (group.members.length < 2) groups.splice(groups.indexOf(group), 1)
}

export function groupRecord(user: User, group: Group) {
  const members = membersOf(group)
  const num = members.length
  const level = levelOf(num)
  const next = levels[level] ?? 0
  return {
    name: group.name,
    signature: group.signature,
    edit_status: group.members[0] === user.id ? 1 : 0,
    avatars: members.map(({ avatar }) => avatar),
    level,
    num,
    next_level_num: next,
    next_level_gap: Math.max(0, next - num),
    total_done_num: totalOf(group),
    day_rate: Math.round(100 * (1 - openMembers(group).length / num)),
    undone_num: openMembers(group).length,
    remind_status: remindersOf(group).sent ? 1 : 0,
    medal_num: medalsWon(group),
    group_desc:
      '<p>每日一练按小组统计，组员越多，等级越高。</p><p>2人组队，3人升到2级，5人升到3级，10人升到4级。</p>',
  }
}

const medalNames = [
  '初露锋芒',
  '千题同行',
  '渐入佳境',
  '两千题斩',
  '勤学小队',
  '三千题王',
  '势如破竹',
  '四千题营',
  '稳如磐石',
]

/** How many questions the group's members have done in all. */
const totalOf = (group: Group) => memberRows(group).reduce((sum, { done_num }) => sum + done_num, 0)

const perMedal = 500

const medalsWon = (group: Group) => Math.min(medalNames.length, Math.floor(totalOf(group) / perMedal))

/**
 * The days on which a group won its medals. The server looks for new medals only when somebody opens the group's page,
 * so a medal counts as won on that day.
 */
function medalDaysOf(group: Group) {
  const won = medalsWon(group)
  group.medalDays ??= Array.from({ length: won }, (_, i) => pastTime(21 * (won - i)).slice(0, 10))
  while (group.medalDays.length < won) group.medalDays.push(today())
  return group.medalDays
}

/** The medals that a group can win, the won ones first. */
export function medalsOf(group: Group) {
  const days = medalDaysOf(group)
  const won = medalsWon(group)
  return medalNames.map((name, i) => {
    const value = perMedal * (i + 1)
    const isWon = i < won
    const reached = Math.min(value, totalOf(group))
    return {
      id: i + 1,
      icon: picture('medal', name[0]!),
      name,
      remark: `小组累计完成${value}道题`,
      status: isWon ? 1 : 0,
      value,
      un_value: reached,
      un_desc: `${reached}/${value}题`,
      get_time: isWon ? `${days[i]!.replaceAll('-', '.')} 获得` : '',
    }
  })
}

/** The members of a group, those with the most questions done first. */
export const memberRows = (group: Group) =>
  membersOf(group)
    .map(user => ({
      id: user.id,
      avatar: user.avatar,
      nickname: user.nickname,
      unit_school: placeNameOf(user),
      done_num: practiceFigures(user).done_num,
    }))
    .sort((a, b) => b.done_num - a.done_num)

/**
 * Made-up groups, which appear only in the ranking. `members` has one character for each member, which the member's
 * picture shows. `done` is the number of questions done this week.
 */
const others: [name: string, members: string, done: number][] = [
  ['护考冲冲冲', '青竹月晴安然', 1280],
  ['儿科五朵金花', '杨柳桃杏梅', 1120],
  ['三甲医院预备队', '强伟明', 980],
  ['今年一定要把护士资格证拿到手的我们', '多喜乐', 910],
  ['早起背书小组', '晨曦', 760],
  ['内科加油', '静雅', 640],
  ['急诊室的灯', '航', 520],
  ['一起考过', '文', 310],
  ['新手村', '初', 90],
  ...Array.from({ length: 12 }, (_, i): [string, string, number] => [
    `${i + 1}班自习室`,
    '春夏秋冬'.slice(0, 2 + (i % 3)),
    80 - 5 * i,
  ]),
]

const rowOf = (name: string, avatars: string[], medal_num: number, done_num: number) => ({
  name,
  level: levelOf(avatars.length),
  num: avatars.length,
  medal_num,
  avatars: avatars.slice(0, 4),
  done_num,
})

type Period = 'day' | 'week'

/** How many questions a group's members have done today or this week. */
const doneBy = (group: Group, period: Period) =>
  membersOf(group).reduce((sum, user) => sum + (period === 'day' ? doneToday : doneThisWeek)(user).done, 0)

/**
 * All groups, those with the most questions done first. `own` is the group itself if its members are users of this
 * server, and undefined for a made-up group. In the ranking of the day, only a few made-up groups have done any
 * questions.
 */
const ranked = (period: Period) =>
  [
    ...groups.map(group => {
      const avatars = membersOf(group).map(({ avatar }) => avatar)
      const row = rowOf(group.name, avatars, medalsWon(group), doneBy(group, period))
      return { own: group as Group | undefined, row }
    }),
    ...others.map(([name, members, week]) => {
      const avatars = [...members].map(member => picture('avatar', member))
      const done = period === 'week' ? week : 10 * Math.max(0, Math.floor((week - 900) / 100))
      return { own: undefined, row: rowOf(name, avatars, week > 1200 ? 8 : 0, done) }
    }),
  ].sort((a, b) => b.row.done_num - a.row.done_num)

/** The ranking of groups that the user sees. It is empty for exam subject 21, which has no groups yet. */
export const boardOf = (user: User, period: Period) =>
  user.subject === 21
    ? []
    : ranked(period)
        .map(({ row }) => row)
        .filter(({ done_num }) => done_num)

/** A group's place in the ranking, and how many questions the group has done. */
export function placeOf(group: Group, period: Period) {
  const rows = ranked(period)
  const place = rows.findIndex(({ own }) => own === group)
  return { rank_num: place + 1, done_num: rows[place]!.row.done_num }
}
