import { answer, pageOf, refuse, success } from '../answers'
import { boardOf, groupOf, openMembers, remindersOf } from '../data/groups'

answer('group/board', ({ fields, user }) => {
  const { lists, total_page } = pageOf(boardOf(user, Number(fields.type) === 2 ? 'week' : 'day'), fields)
  return success({ lists, total_page })
})

answer('group/remind', ({ user }) => {
  const group = groupOf(user)
  if (!group) return refuse('您还没有加入小组')
  if (remindersOf(group).sent) return refuse('今天已经提醒过了')
  if (!openMembers(group).length) return refuse('小组成员已全部完成')
  remindersOf(group).sent = true
  return success()
})
