import {
  boardOf,
  daysInGroup,
  groupOf,
  groupRecord,
  joinFriend,
  leaveGroup,
  medalsOf,
  memberRows,
  openMembers,
  placeOf,
  remindersOf,
} from '../data/groups'
import { answer, morePages, pageOf, refuse, success } from '../respond'

const noGroup = refuse('您还没有加入小组')

answer('group/index', ({ fields, user }) => {
  if (fields.sid) joinFriend(user, Number(fields.sid))
  const group = groupOf(user)
  return success({ group: group ? groupRecord(user, group) : null, medals: group ? medalsOf(group) : [] })
})

/**
 * What the board lists. `type` 1: the groups' ranking of the day, 2: their ranking of the week, 0: the members of the
 * user's own group. Users without a group get the week's ranking instead of the members.
 */
answer('group/board', ({ fields, user }) => {
  const period = Number(fields.type) === 1 ? 'day' : 'week'
  const group = groupOf(user)
  const rows = Number(fields.type) === 0 && group ? memberRows(group) : boardOf(user, period)
  return success({
    ...pageOf<object>(rows, fields),
    ...morePages<object>(rows, fields),
    mine: group ? placeOf(group, period) : null,
  })
})

answer('group/medal_info', ({ fields, user }) => {
  const group = groupOf(user)
  const info = group && medalsOf(group).find(({ id }) => id === Number(fields.id))
  return info ? success({ info }) : refuse('勋章不存在')
})

answer('group/edit', ({ fields, user }) => {
  const group = groupOf(user)
  if (!group) return noGroup
  if (group.members[0] !== user.id) return refuse('只有组长可以修改')
  const [name, signature] = [fields.name, fields.signature].map(text => String(text ?? '').trim())
  if (!name) return refuse('请输入小组名')
  if (name.length > 10 || signature!.length > 22) return refuse('小组名或宣言太长')
  Object.assign(group, { name, signature })
  return success()
})

/** With POST, the user leaves the group. GET only tells how long the user has been a member. */
answer('group/quit', ({ user, request }) => {
  const group = groupOf(user)
  if (!group) return noGroup
  if (request.method === 'POST') {
    leaveGroup(user, group)
    return success()
  }
  const { done_num } = memberRows(group).find(({ id }) => id === user.id)!
  return success({ day: daysInGroup(user), done_num })
})

answer('group/remind', ({ user }) => {
  const group = groupOf(user)
  if (!group) return noGroup
  if (remindersOf(group).sent) return refuse('今天已经提醒过了')
  if (!openMembers(group).length) return refuse('小组成员已全部完成')
  remindersOf(group).sent = true
  return success()
})
