import { qrPicture } from '../pictures'
import { atStart, refuse, remembered, success } from '../respond'
import { sampleUser, type User } from '../users'
import { campaignShare } from './campaignOffers'
import { freeItems, wordsOf } from './freeItems'

/** How users get a free item. 1: by a tap, 2: by sharing it, 3: by forming a group of two */
const mechanicOf = (id: number) => ({ 907: 1, 908: 2 })[id] ?? 3

interface Group {
  id: number
  item: number
  members: User[]
  /** When the group ends if it isn't complete by then, as a timestamp in milliseconds. */
  expires: number
}

const size = 2
const groups: Group[] = []
atStart(() => {
  groups.length = 0
})

function openGroup(user: User, item: number, lasts: number) {
  const group = { id: 91_001 + groups.length, item, members: [user], expires: Date.now() + lasts }
  groups.push(group)
  return group
}

const lives = ({ members, expires }: Group) => members.length === size || expires > Date.now()

/**
 * Puts the sample user into a group that still lacks its second member. It ends after a minute, so that testers can see
 * what happens to a group that isn't complete in time.
 */
const beginning = (user: User) =>
  remembered(user, 'free group', () => user === sampleUser && openGroup(user, 909, 60_000))

const groupOf = (user: User, item: number) => {
  beginning(user)
  return groups.find(group => group.item === item && group.members.includes(user) && lives(group))
}

function join(user: User, item: number, id: unknown) {
  const group = groups.find(one => one.id === Number(id) && one.item === item)
  if (!group || group.members.length === size || !lives(group) || groupOf(user, item)) return
  group.members.push(user)
}

export function freeItemPage(user: User, { id, dough_id }: Record<string, unknown>, site: string) {
  const item = freeItems.find(one => one.id === Number(id))
  if (!item) return refuse('该福利已下架')
  const type = mechanicOf(item.id)
  if (type === 3) join(user, item.id, dough_id)
  const group = type === 3 ? groupOf(user, item.id) : undefined
  return success({
    info: {
      id: item.id,
      type,
      image: item.image,
      object_title: item.object_title,
      receive_num: item.receive_num,
      less_num: 37,
      er_code: qrPicture(new URL('/#/pages/free/get', site).href),
      content: `<p>${item.object_title}</p><ul>${wordsOf(item)
        .map(line => `<li>${line}</li>`)
        .join('')}</ul>`,
    },
    dough: group && {
      id: group.id,
      status: group.members.length === size ? 1 : 0,
      people_num: size,
      expire_milliseconds: Math.max(0, group.expires - Date.now()),
      dough_nickname: group.members[1]?.nickname ?? '',
    },
    members: group?.members.map(({ avatar }) => ({ avatar })),
    logs: ['李*', '王**', 'Nurse_陈'],
    share: campaignShare(user, `【${item.object_title}】免费领`),
  })
}

export function openFreeGroup(user: User, id: unknown) {
  const item = freeItems.find(one => one.id === Number(id))
  if (!item || mechanicOf(item.id) !== 3) return refuse('该福利不支持拼团')
  if (groupOf(user, item.id)) return refuse('您已开团')
  openGroup(user, item.id, 12 * 3_600_000)
  return success(null, '开团成功')
}
