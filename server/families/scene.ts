import { claimOf, fanWelfareOf, linkOrders, takeFanPhone } from '../data/courseClaims'
import { courseOf, giveCourse, mayUse } from '../data/courses'
import { picture } from '../pictures'
import { answer, refuse, success } from '../respond'

answer('scene/tiktok', ({ user, request }) => success(claimOf(user, new URL(request.url).origin)))
answer('scene/mobile', ({ user, fields }) => linkOrders(user, fields.mobile))

answer('scene/exclusive', ({ user }) => success(fanWelfareOf(user)))
answer('scene/exclusive_mobile', ({ user, fields }) => takeFanPhone(user, fields.mobile), 'user')

/** The courses to which printed QR codes lead. The key is the `id` in the link that the QR code contains. */
const scenes: Record<string, number> = { 1: 105, 2: 101, 3: 102, 4: 107, 5: 201, 6: 301 }

/**
 * Tells the app which page to open for a scanned QR code. `type` is 1 for the page that sells the course, 2 for the
 * course itself, and 3 for the page where users claim courses that they have ordered in live streams.
 */
answer(
  'scene/course',
  ({ fields, user }) => {
    if (String(fields.id) === '7') return success({ type: 3, info: null })
    const course = courseOf(scenes[fields.id])
    if (!course) return refuse('二维码已失效')
    const { id, type, temp_type } = course
    return success({ type: mayUse(user, id) ? 2 : 1, info: { id, type, temp_type } })
  },
  'user',
)

/**
 * Courses that users get for free by scanning a QR code. The key is the `id` in the link that the QR code contains. The
 * second course is no longer offered, so its code gives the user nothing.
 */
const sceneGifts = new Map<string, { course: number; isOver?: true }>([
  ['11', { course: 124 }],
  ['12', { course: 149, isOver: true }],
])

answer('scene/principal', ({ fields, user }) => {
  const gift = sceneGifts.get(String(fields.id))
  if (!gift) return refuse('二维码已失效')
  const info = { status: gift.isOver ? 0 : 1, image: courseOf(gift.course)!.cover_img }
  const lists = [
    { image: picture('banner', '外科护理学\n单科精讲课'), path: '/pages/course_purchase/course?id=148' },
    { image: picture('banner', '会员中心\n题库课程随便学'), path: '/pages/members/members' },
  ]
  if (gift.isOver) return { code: 0, msg: '课程已下线', data: { info, lists } }
  giveCourse(user, gift.course)
  return success({ info, lists })
})
