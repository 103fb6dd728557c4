import { answer, refuse, success } from '../answers'
import { isMobile, ownerOf } from '../data/accounts'

answer(
  'scene/exclusive_mobile',
  ({ fields, user }) => {
    if (user.mobile) return refuse('你已绑定手机号')
    if (!isMobile(fields.mobile)) return refuse('手机号格式不正确')
    if (ownerOf(String(fields.mobile))) return refuse('该手机号已存在')
    user.mobile = String(fields.mobile)
    return success()
  },
  'user',
)
