import { atStart } from '../respond'
import { companions, regulars, sampleUser, type User, users } from '../users'
import { pastTime, timeText } from './dates'
import { changeBalance } from './earnings'

export const inviteRules = `<ol><li>好友通过您的链接注册并绑定手机号，即计为邀请成功。</li><li>每邀请1位好友可得1元红包，红包可以叠加，下单时抵扣。</li><li>达到人数后即可领取对应奖励，每份奖励限领一次。</li><li>实物奖励在领取后48小时内发出，包邮到家。</li></ol>`

interface Friend {
  friend: User
  create_time: string
}

/** The friends who signed up by a user's link, the newest first. The key is the id of the user who invited them. */
const friends = new Map<number, Friend[]>()

export const invitedBy = ({ id }: User) => friends.get(id) ?? []

export const friendRows = (user: User) =>
  invitedBy(user).map(({ friend: { avatar, nickname }, create_time }) => ({
    avatar,
    nickname,
    day: create_time.slice(0, 10),
  }))

/**
 * Records that `friend` signed up by another user's link, and rewards that user. Does nothing if `inviter_id` isn't
 * the id of another user.
 */
export function countFriend(inviter_id: unknown, friend: User) {
  const inviter = users.find(({ id }) => id === Number(inviter_id))
  if (!inviter || inviter === friend) return
  add(inviter, friend, timeText())
  changeBalance(inviter, 1, '邀请好友注册')
}

function add(inviter: User, friend: User, create_time: string) {
  friends.set(inviter.id, [{ friend, create_time }, ...invitedBy(inviter)])
}

atStart(() => {
  friends.clear()
  const invite = (inviter: User, people: User[]) => {
    for (const [i, friend] of people.entries()) add(inviter, friend, pastTime(people.length - i))
  }
  // These two friends of the sample user have signed up but bought nothing, unlike the friends in `earnings.ts`.
  invite(sampleUser, companions.slice(-2))
  invite(regulars[1]!, companions.slice(0, 23))
  for (const [i, inviter] of companions.slice(0, 20).entries())
    invite(inviter, companions.slice(23, 24 + ((7 * i) % 18)))
})

/** Everybody who has invited friends to the app, beginning with the user who has invited the most. */
export const inviters = () =>
  users
    .map(user => ({ avatar: user.avatar, nickname: user.nickname, invite_num: invitedBy(user).length }))
    .filter(({ invite_num }) => invite_num)
    .sort((one, other) => other.invite_num - one.invite_num)

const achievements = [
  { least: 1, name: '热心同伴', color: '#ff7a59' },
  { least: 5, name: '备考领航', color: '#5b7cf7' },
  { least: 20, name: '推荐大使', color: '#9f56f1' },
]

export function achievementOf(user: User) {
  const { length } = invitedBy(user)
  const next = achievements.find(({ least }) => least > length)
  return {
    reached: achievements.filter(({ least }) => least <= length).at(-1),
    next: next && { name: next.name, missing: next.least - length },
  }
}
