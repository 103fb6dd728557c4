import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

test('a shared timetable leads to the timetable', async () => {
  await openPage('/pages/timetable/timetable', { edition: 'web' })
  expect(decodeURIComponent(wechat.offered.link)).toMatch(/#\/pages\/timetable\/timetable$/)
})
