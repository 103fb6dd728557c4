import { answer, refuse, success } from '../answers'
import { followCode, timetableFor } from '../data/lessons'
import { sampleUser } from '../users'

answer(
  'other/schedule',
  ({ user }) =>
    success({
      info: { subscribe: user === sampleUser ? 1 : 0, default_er_code: followCode },
      lists: timetableFor(user),
    }),
  'guest',
)

answer(
  'other/schedule_action',
  ({ fields, user }) => {
    const group = timetableFor(user).find(({ id }) => id === Number(fields.id))
    if (!group) return refuse('课程不存在')
    group.subscribe_status = group.subscribe_status ? 0 : 1
    return success()
  },
  'user',
)
