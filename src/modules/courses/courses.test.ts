/*
 * These tests cover the way from a course card to its page: which page a tap leads to, what the
 * link contains, and what the card shows about prices and stock. The first calls `courseTarget`
 * directly, the others need an opened page for the session, the stack or the rendered cards.
 */
import { expect, test } from 'vitest'
import { back, topPage } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'
import { courseTarget, openCourse } from './courses'

// Without `buy_status` 1 the target is the sale page, whatever the type. Numbers that arrive as
// strings must give the same result.
test.each([
  [{ type: 1, temp_type: 1, buy_status: 0 }, 'sale'],
  [{ type: 7 }, 'sale'],
  [{ type: 1, temp_type: 1, buy_status: 1 }, 'list'],
  [{ type: '6', temp_type: '1', buy_status: '1' }, 'list'],
  [{ type: 2, temp_type: 2, buy_status: 1 }, 'tree'],
  [{ type: 7, buy_status: 1 }, 'book'],
  [{ type: 4, buy_status: 1 }, 'video'],
  [{ type: 5, buy_status: 1 }, 'video'],
])('a tap on the course card %o leads to the page "%s"', (card, target) => {
  expect(courseTarget({ id: 1, ...card })).toBe(target)
})

test('the link to a bought course contains the keys for its page, then the user’s session and picture', async () => {
  const { storage, settle } = await openPage('/pages/comment/comment', {
    answers: { 'talk/evaluation': 'offline', 'course/info': 'offline' },
  })
  const card = { id: 7, type: 1, temp_type: 1, buy_status: 1 }
  // The extra keys are grouped by target. This card leads to `list`, so `sce=x` is added and the
  // `sce=y` meant for `tree` is not.
  const keys = { pairs: { list: { sce: 'x' }, tree: { sce: 'y' } }, after: { list: ['avatar' as const] } }
  openCourse(card, { web: true, ...keys })
  expect(storage.get('jump_url')).toBe(
    `${location.origin}/#/pages/vip-subject/list?id=7&sce=x&code=qadusample-user&avatar=/a.png`,
  )
  back()
  openCourse({ ...card, buy_status: 0 }, { web: true, ...keys })
  // A course that isn't bought opens inside the app, and its address gets none of the extra keys,
  // not even with `web: true`.
  expect(topPage()?.url).toBe('/pages/course_purchase/course?id=7')
  await settle()
})

test('a card shows the price, the member price and how many are left; an owned course shows no price', async () => {
  const face = { title: '护理题库', cover_img: '/cover.png', badge_type: 2 }
  const prices = { price: '9.00', original_price: '19.00', vip_price: '6.00' }
  // The second card below overrides some of these fields. Its `vip_price` of '0.00' means that
  // there is no member price, so 会员价 may appear only once.
  const course = { id: 7, type: 1, sham_num: 1, buy_num: 4, sale_num: 2, ...face, ...prices }
  const home = await openPage('/pages/index/index', {
    pages: { ...emptyPages, './pages/index/index.vue': () => import('@/pages/index/index.vue') },
    answers: {
      'index/index': {
        info: { id: 1 },
        courses: [
          course,
          { ...course, id: 8, title: '限时课', vip_price: '0.00', sale_num: 31, down_seconds: 60 },
        ],
      },
    },
  })
  expect(home.text()).toMatch(
    /护理题库剩4件.*会员价：¥6\.00.*￥9\.00￥19\.00.*2 人已购买.*限时课.*31人已购买/,
  )
  expect(home.text().match(/会员价/g), 'only where there is one').toHaveLength(1)
  for (const picture of ['/cover.png', '/hot.png'])
    expect(home.find(`img[src$="${picture}"]`), picture).toBeDefined()

  // The first course is owned here, so its price of 9.00 must be gone.
  const shop = await openPage('/pages/index_goods/index_goods', {
    answers: {
      'course/index': {
        lists: [
          { ...course, buy_status: 1 },
          { id: 9, title: '新课', subtitle: '三周学完', label: ['直播'], badge_type: 1, price: '5' },
        ],
      },
    },
  })
  expect(shop.text()).toMatch(/护理题库.*新课\s*三周学完\s*直播/)
  expect(shop.find('img[src$="/new.png"]')).toBeDefined()
  expect(shop.text()).not.toContain('￥9.00')
})
