/*
 * Opens the landing page of a scanned code with one canned answer to `scene/course`, then compares
 * the stack of pages with the expected one. The answer decides the route: known contents open
 * their page on top of the landing page, unknown ones leave it alone, and error codes lead to
 * binding a phone, login or home. The tests also check which address is remembered for coming
 * back.
 */
import { expect, test } from 'vitest'
import type { Edition } from '@/config/edition'
import { wayBack } from '@/request/session'
import { switchTab } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

const landing = '/pages/scan_jump/scan_jump?id=9'

/**
 * `landingCode` is declared further down. That works because `scan` reads it when a test calls it,
 * after the whole module has run.
 */
const scan = (answer: unknown, edition?: Edition) =>
  openPage(landing, {
    edition,
    pages: { ...emptyPages, ...landingCode },
    answers: { 'scene/course': answer },
  })
const landingCode = { './pages/scan_jump/scan_jump.vue': () => import('./scan_jump.vue') }

const content = (type: unknown, temp_type?: unknown) => ({ type: 2, info: { id: 5, type, temp_type } })

// The types come as numbers or as strings, and both must match. The id in the target is the 5 from
// `info`, not the 9 from the link. Where the target is undefined, the user stays on the landing
// page.
test.each([
  [{ type: '1', info: { id: 5, type: 9 } }, '/pages/course_purchase/course?id=5'],
  [content('1', '1'), '/pages/vip-subject/list?id=5'],
  [content(2, 2), '/pages/vip-subject/course?id=5'],
  [content(6, 2), '/pages/vip-subject/list?id=5'],
  [content(4), '/pages/video_class/video_class?id=5'],
  [content(7), '/pages/books_index/books_index?id=5'],
  [{ type: 3, info: null }, '/pages/lesson_get_2/lesson_get_2'],
  [content(1, 3), undefined],
  [content(5), undefined],
  [{ type: 4, info: { id: 5, type: 3 } }, undefined],
])('a scanned code that stands for %j leads to %s', async (answer, target) => {
  const page = await scan(answer)
  expect(page.sent('scene/course')[0]!.fields).toEqual({ id: '9' })
  expect(page.stack()).toEqual(target ? [landing, target] : [landing])
  expect(page.storage.get('page')).toBe(landing)
})

test('the scanned code is remembered while the user has to bind a phone number, but forgotten when the user leaves', async () => {
  const page = await scan(content(4))
  switchTab('/pages/index/index')
  await page.settle()
  expect(wayBack.read()).toBeUndefined()

  // The page for binding replaces the landing page in the stack, so the stack can't lead back to
  // the code; the remembered address has to.
  expect((await scan({ code: 204 })).stack()).toEqual(['/pages/bindPhone/bindPhone'])
  expect(wayBack.read()).toBe(landing)
})

test('the home page opens only if the server refuses the code', async () => {
  expect((await scan({ code: 0, msg: '二维码已失效' })).stack()).toEqual(['/pages/index/index'])

  const guest = await scan({ code: 401 }, 'web')
  expect(guest.stack()).toEqual([landing, '/pages/login/login'])
  expect(guest.storage.get('page')).toBe(landing)

  // Without a network the code may still be valid, so the page stays and offers another try.
  const offline = await scan('offline')
  expect(offline.stack()).toEqual([landing])
  expect(offline.text()).toContain('加载失败，点击重试')
})
