/*
 * Opens the three pages that hand out free courses with canned answers, taps through them and
 * checks where the user ends up. Answers are keyed by request path, so the shape of an answer
 * decides which state a page shows: courses claimed, none yet, or all claimed before. The results
 * are read from the page stack, the requests sent and the link offered to WeChat.
 */
import { expect, test } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

/**
 * The real components come after the spread, so they win over an entry of `emptyPages` with the
 * same key.
 */
const pages = {
  ...emptyPages,
  './pages/lesson_get/lesson_get.vue': () => import('./lesson_get.vue'),
  './pages/lesson_get_2/lesson_get_2.vue': () => import('../lesson_get_2/lesson_get_2.vue'),
  './pages/lesson_get_3/lesson_get_3.vue': () => import('../lesson_get_3/lesson_get_3.vue'),
}
const open = (url: string, answers: Record<string, unknown>) =>
  openPage(`/pages/${url}`, { edition: 'web', pages, answers })

/**
 * The offers hold whole web addresses, while the stack holds bare routes: `/offer1.png`, the
 * second one because `i` starts at 0, must end at `/pages/course_purchase/course?id=6`.
 */
const claimed = {
  mobile: '13800138000',
  lists: [1, 2, 3, 4, 5].map(id => ({ id, title: `课程${id}`, status: 1 })),
  cards: [{ icon: '/vip.png', name: '一级会员' }],
  items: ['goods/detail?id=4', 'course_purchase/course?id=6'].map((page, i) => ({
    image: `/offer${i}.png`,
    url: `https://web.example/#/pages/${page}`,
  })),
}

// The first field is split at spaces into taps made in order, so a target can't contain a space
// itself. The second row unfolds, folds and unfolds the list before it taps the fifth course.
test.each([
  ['课程2', '/pages/study/study'],
  ['查看更多 收起 查看更多 课程5', '/pages/study/study'],
  ['一级会员', '/pages/members/members'],
  ['img[src="/vip.png"]', '/pages/members/members'],
  ['img[src="/offer1.png"]', '/pages/course_purchase/course?id=6'],
  ['img[src="/advert.png"]', '/pages/free/free'],
  ['更换手机', '/pages/bindPhone/mybindphone'],
])('beside the claimed courses, "%s" leads to %s', async (taps, address) => {
  const { tap, stack } = await open('lesson_get_2/lesson_get_2', {
    'scene/tiktok': claimed,
    'base/advert': { lists: [{ image: '/advert.png', url: '/pages/free/free' }] },
  })
  for (const target of taps.split(' ')) await tap(target)
  expect(stack().at(-1)).toBe(address)
})

test.each([
  [
    'lesson_get',
    { 'activity/code_index': { status: 0 }, 'base/customer': { info: { customer_wx: '/t.png' } } },
  ],
  ['lesson_get_2', { 'scene/tiktok': { mobile: '13800138000', er_code: '/t.png' } }],
])('%s shows the teacher’s QR code to users without courses', async (name, answers) => {
  const { find } = await open(`${name}/${name}`, answers)
  expect(find('img[src="/t.png"]')).toBeDefined()
})

test('a user who has claimed all courses before is led to the study tab', async () => {
  const { tap, stack } = await open('lesson_get_2/lesson_get_2', {
    'scene/tiktok': { mobile: '13800138000', mcm_num: 1 },
  })
  await tap('去学习')
  // Comparing the whole stack shows that the study tab replaces this page instead of opening on
  // top of it.
  expect(stack()).toEqual(['/pages/study/study'])
})

test('the shared link carries the id of the user who sends it', async () => {
  await open('lesson_get/lesson_get', { 'activity/code_index': {} })
  expect(decodeURIComponent(wechat.offered.link)).toMatch(/#\/pages\/lesson_get\/lesson_get\?pid=10001$/)
})

test('buyers can register a phone number and open their free question bank; other users can go back', async () => {
  const lists = [{ id: 8, title: '题库', type: 1, temp_type: 2, status: 1 }]
  const welfare = { lists, mobile: '13800138000', count: 1 }
  // An empty `mobile` brings up the phone form. It must follow the spread to override the number
  // in `welfare`.
  const newFan = await open('lesson_get_3/lesson_get_3', { 'scene/exclusive': { ...welfare, mobile: '' } })
  await newFan.type('input', '13800138000')
  await newFan.tap('button[type=submit]')
  expect(newFan.sent('scene/exclusive_mobile').map(({ fields }) => fields)).toEqual([
    { mobile: '13800138000' },
  ])

  const fan = await open('lesson_get_3/lesson_get_3', { 'scene/exclusive': welfare })
  await fan.tap('题库')
  expect(fan.stack().at(-1)).toBe('/pages/vip-subject/course?id=8')

  // A `count` of 0 stands for someone who hasn't bought anything; the same lists are sent, so
  // nothing else differs.
  const stranger = await open('lesson_get_3/lesson_get_3', { 'scene/exclusive': { ...welfare, count: 0 } })
  await stranger.tap('取消')
  expect(stranger.stack()).toEqual(['/pages/index/index'])
})
