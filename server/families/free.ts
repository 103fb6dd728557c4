import { answer, success } from '../answers'
import { dayText } from '../data/checkins'
import { freeClaims, freeItems } from '../data/freeItems'
import { subjectGroups } from '../data/subjects'
import { picture } from '../pictures'

const lastClaims = [
  ['李*', 0],
  ['王**', 1],
  ['小雨', 4],
  ['Nurse_陈', 2],
] as const

answer(
  'free/index',
  ({ user }) => {
    const claimed = new Set(freeClaims(user).map(({ id }) => id))
    return success({
      info: {
        basic_type: user.subject,
        left_icon: picture('banner', '课程领取'),
        left_url: '/pages/lesson_get_2/lesson_get_2',
        right_icon: picture('banner', '免费考点'),
        right_url: '/pages/free/testSite',
      },
      logs: lastClaims.map(([nickname, i]) => ({ nickname, object_title: freeItems[i]!.object_title })),
      types: subjectGroups.flatMap(({ items }) => items.map(({ id, title }) => ({ type: id, title }))),
      lists: freeItems.map(({ object_type, ...item }) => ({
        ...item,
        receive_status: claimed.has(item.id) ? 1 : 0,
      })),
    })
  },
  'guest',
)

answer(
  'free/haves',
  ({ user }) =>
    success({
      lists: freeClaims(user).map(({ id, time }) => {
        const { image, object_title, object_type } = freeItems.find(item => item.id === id)!
        return { image, object_title, object_type, receive_time: dayText(time) }
      }),
    }),
  'user',
)
