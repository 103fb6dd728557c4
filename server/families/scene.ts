import { answer, refuse, success } from '../answers'

answer(
  'scene/exclusive_mobile',
  ({ fields, user }) => {
    if (user.mobile) return refuse('你已绑定手机号')
    user.mobile = String(fields.mobile)
    return success()
  },
  'user',
)
