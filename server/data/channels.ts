import { remembered } from '../respond'
import { regulars, type User } from '../users'
import { monday, pastTime, today } from './dates'

/** The message channels with which users begin. `num`: how many messages are unread, `remark`: the newest message. */
const seeds: [name: string, num: number, remark: string, daysAgo: number][] = [
  ['排行榜', 0, '上周排行已公布，快来领取积分奖励', 0],
  ['热点资讯', 2, '2027年护士资格考试时间表', 0],
  ['问答助手', 3, '你关注的问题有了新回答', 1],
  ['做题报告', 0, '', 1],
  ['我的纠错', 1, '你提交的纠错已被采纳', 2],
  ['系统消息', 1, '题库已更新至2027版', 3],
  ['获赞', 4, '阿美 赞了你的内容', 1],
  ['我的粉丝', 1, '有新同学关注了你', 4],
  ['我的好友', 0, '', 6],
  // The app has no page for this channel. This happens when a server adds a channel that the app doesn't know yet.
  ['学习周刊', 0, '本期主题：夜班护士怎么复习', 7],
]

/** Channels about a user's own activity, for example the likes that the user received. They are empty for new users. */
const earned = ['排行榜', '问答助手', '做题报告', '我的纠错', '获赞', '我的粉丝', '我的好友']

/** A user's message channels: one for each kind of message, like news or likes. */
const channelsOf = (user: User) =>
  remembered(user, 'channels', () =>
    seeds.map(([name, num, remark, daysAgo], i) => {
      const isEmpty = earned.includes(name) && !regulars.includes(user)
      return {
        name,
        num: isEmpty ? 0 : num,
        remark: isEmpty ? '' : remark,
        icon: `/files/channels/${i}.svg`,
        day: isEmpty ? '' : pastTime(daysAgo).slice(0, 10),
      }
    }),
  )

/**
 * The user's message channels, as the message list shows them. The channel "排行榜" (ranking) shows Monday's date, because
 * each week's ranking is announced on the Monday after it.
 */
export const channelRows = (user: User) =>
  channelsOf(user).map(({ day, num, ...channel }) => ({
    ...channel,
    // The number of unread messages is sent as text, because real servers do so.
    num: String(num),
    time: timeOf(channel.name === '排行榜' && day ? monday() : day),
  }))

const timeOf = (day: string) => (day === today() ? '今天' : day.slice(5))

export const unreadOf = (user: User) => channelsOf(user).reduce((sum, { num }) => sum + num, 0)

/** Adds an unread message to a channel. */
export function notify(user: User, name: string, remark: string) {
  const channel = channelsOf(user).find(known => known.name === name)!
  Object.assign(channel, { num: channel.num + 1, remark, day: today() })
}

/** Marks a channel as read, or all of them if no name is given. */
export function readChannels(user: User, name?: string) {
  for (const channel of channelsOf(user)) if (!name || channel.name === name) channel.num = 0
}

/** The icon of each channel: its background colour, and its lines as an SVG path in a square of 24 × 24. */
const drawings: [ground: string, path: string][] = [
  ['#ffb35c', 'M8 4h8v5a4 4 0 0 1-8 0zM8 6H5a3 3 0 0 0 3 4M16 6h3a3 3 0 0 1-3 4M12 13v4M8 20h8l-1-3H9z'],
  ['#ff8a7a', 'M12 3c1 4 5 5 5 10a5 5 0 0 1-10 0c0-2 1-3 2-4 0 2 1 3 2 3 1-3-1-5 1-9z'],
  ['#76adff', 'M4 5h16v11h-8l-4 4v-4H4zM9.500 9a2.500 2 0 1 1 2.500 2.300M12 13.300v.1'],
  ['#5cc6b0', 'M4 20h16M7 16v-5M12 16V6M17 16v-8'],
  ['#a58bff', 'M5 19l1-4L16 5l3 3L9 18zM14 7l3 3'],
  ['#ff83a8', 'M6 16V11a6 6 0 0 1 12 0v5l1.500 2h-15zM10 20.500h4'],
  ['#ff9dba', 'M12 19C5 14 4 11 4 9a4 4 0 0 1 8-1 4 4 0 0 1 8 1c0 2-1 5-8 10z'],
  ['#6cc4e8', 'M9 11a3.500 3.500 0 1 0 0-7 3.500 3.500 0 0 0 0 7zM3 20a6 6 0 0 1 12 0M18 8v6M15 11h6'],
  [
    '#8fb96a',
    'M8 11a3 3 0 1 0 0-6 3 3 0 0 0 0 6zM2.500 19a5.500 5.500 0 0 1 11 0M16 11a2.500 2.500 0 1 0 0-5M16 14a5 5 0 0 1 5.500 5',
  ],
  ['#c59760', 'M4 5c3 0 6 0 8 2 2-2 5-2 8-2v13c-3 0-6 0-8 2-2-2-5-2-8-2zM12 7v13'],
]

/** The icons of the message channels, as SVG. Each key is the path at which the server offers the icon. */
export const channelPictures = Object.fromEntries(
  drawings.map(([ground, path], i) => [
    `files/channels/${i}.svg`,
    `<svg xmlns="http://www.w3.org/2000/svg" width="96" height="96" viewBox="0 0 48 48">
<rect width="48" height="48" rx="14" fill="${ground}"/><path transform="translate(9 9) scale(1.25)" d="${path}" fill="none" stroke="#fff" stroke-width="1.700" stroke-linecap="round" stroke-linejoin="round"/></svg>`,
  ]),
)
