import { expect, test } from 'vitest'
import { back, topPage } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'
import { courseTarget, openCourse } from './courses'

test.each([
  [{ type: 1, temp_type: 1, buy_status: 0 }, 'sale'],
  [{ type: 7 }, 'sale'],
  [{ type: 1, temp_type: 1, buy_status: 1 }, 'list'],
  [{ type: '6', temp_type: '1', buy_status: '1' }, 'list'],
  [{ type: 2, temp_type: 2, buy_status: 1 }, 'tree'],
  [{ type: 7, buy_status: 1 }, 'book'],
  [{ type: 4, buy_status: 1 }, 'video'],
  [{ type: 5, buy_status: 1 }, 'video'],
])('%o leads to the page "%s"', (card, target) => {
  expect(courseTarget({ id: 1, ...card })).toBe(target)
})

test('as a web page, with the link keys of its target and the session behind them', async () => {
  const { storage, settle } = await openPage('/pages/comment/comment', {
    answers: { 'talk/evaluation': 'offline', 'course/info': 'offline' },
  })
  const card = { id: 7, type: 1, temp_type: 1, buy_status: 1 }
  const keys = { pairs: { list: { sce: 'x' }, tree: { sce: 'y' } }, after: { list: ['avatar' as const] } }
  openCourse(card, { web: true, ...keys })
  expect(storage.get('jump_url')).toBe(
    `${location.origin}/#/pages/vip-subject/list?id=7&sce=x&code=qadusample-user&avatar=/a.png`,
  )
  back()
  openCourse({ ...card, buy_status: 0 }, { web: true, ...keys })
  expect(topPage()?.url).toBe('/pages/course_purchase/course?id=7')
  await settle()
})
