import { answer, refuse, success } from '../answers'
import { isMobile, ownerOf } from '../data/accounts'
import { courseOf, ownedCourses } from '../data/courses'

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

/** The courses behind the printed codes, by what stands in their links: one of each kind. */
const scenes: Record<string, number> = { 1: 105, 2: 101, 3: 102, 4: 107, 5: 201, 6: 301 }

/** `type` 1: the sale page, 2: the content, 3: the claim of a lesson */
answer(
  'scene/course',
  ({ fields, user }) => {
    if (String(fields.id) === '7') return success({ type: 3, info: null })
    const course = courseOf(scenes[fields.id])
    if (!course) return refuse('二维码已失效')
    const { id, type, temp_type } = course
    return success({ type: ownedCourses(user).has(id) ? 2 : 1, info: { id, type, temp_type } })
  },
  'user',
)
