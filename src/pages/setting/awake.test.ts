import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('each change of the reminder is sent with all the rest, once that is known', async () => {
  const answers: Record<string, unknown> = { 'center/remind_time': 'offline' }
  const page = await openPage('/pages/setting/awake', { answers })
  answers['center/remind_time'] = { info: { status: '1', interest_status: '0', remind_time: '07:15' } }
  await page.tap('加载失败，点击重试')
  expect(page.text()).toContain('07 : 15')
  await page.tap('推送我喜欢的内容')
  await page.tap('提醒时间')
  await page.tap('确认')
  expect(page.text()).toContain('07 : 30')
  await page.tap('.van-switch')
  expect(page.text()).not.toContain('07 : 30')
  expect(
    page
      .sent('remind_time')
      .flatMap(({ method, fields }) => (method === 'POST' ? [Object.values(fields)] : [])),
  ).toEqual([
    [1, 1, '07:15'],
    [1, 1, '07:30'],
    [0, 1, '07:30'],
  ])
})
