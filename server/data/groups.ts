import { remembered } from '../answers'
import { picture } from '../pictures'
import { type User, users } from '../users'
import { checkinsOf, dayText } from './checkins'

interface Group {
  name: string
  signature: string
  level: number
  medals: number
  /** Ids of users. */
  members: number[]
}

/** Groups of two, three and five users; the sample user has none. */
const groups: Group[] = [
  { name: '上岸加油站', signature: '每天十道题，一起去上岸', level: 1, medals: 0, members: [10003, 10006] },
  { name: '夜班小分队', signature: '下了夜班也要打卡', level: 2, medals: 3, members: [10004, 10011, 10012] },
  { name: '', signature: '', level: 3, medals: 12, members: [10005, 10013, 10014, 10015, 10016] },
]

export const groupOf = (user: User) => groups.find(({ members }) => members.includes(user.id))

export const membersOf = ({ members }: Group) => members.map(id => users.find(user => user.id === id)!)

/** Who hasn't done today's practice. */
export const openMembers = (group: Group) =>
  membersOf(group).filter(user => !checkinsOf(user).days.has(dayText(new Date())))

/** Whether a group's members were reminded today. It is kept with the first of them. */
export const remindersOf = (group: Group) =>
  remembered(membersOf(group)[0]!, 'group reminder', () => ({ sent: false }))

/** Groups of people whom one meets nowhere else: name, members, questions of a week. */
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
]

const rowOf = (name: string, avatars: string[], medal_num: number, done_num: number) => ({
  name,
  num: avatars.length,
  medal_num,
  avatars: avatars.slice(0, 4),
  done_num,
})

const weekBoard = () =>
  [
    ...groups.map((group, i) =>
      rowOf(
        group.name,
        membersOf(group).map(({ avatar }) => avatar),
        group.medals,
        [700, 1050, 1190][i]!,
      ),
    ),
    ...others.map(([name, members, done]) =>
      rowOf(
        name,
        [...members].map(member => picture('avatar', member)),
        done > 1200 ? 8 : 0,
        done,
      ),
    ),
  ].sort((a, b) => b.done_num - a.done_num)

/** The groups by the questions they did. It is early: few have begun today. Some subjects have no groups yet. */
export function boardOf(user: User, period: 'day' | 'week') {
  if (user.subject === 21) return []
  if (period === 'week') return weekBoard()
  return weekBoard()
    .slice(1, 4)
    .map((row, i) => ({ ...row, done_num: 60 - 20 * i }))
}
