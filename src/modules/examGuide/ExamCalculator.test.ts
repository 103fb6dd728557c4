/*
 * Taps through both pickers of the calculator to the result and then to the conditions, with a
 * stubbed answer for `message/process`.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('the calculator shows the chosen options, and closes when the user opens the conditions', async () => {
  // Each name ends in its `year`, so '学历3' is the option with `year` '3'.
  const lists = ['0', '3'].map(year => ({ name: `学历${year}`, year }))
  const page = await openPage('/pages/message_center/examination_detail?type=3', {
    answers: { 'message/process': { info: { apply_condition: '护理专业', lists } } },
  })
  await page.tap('.open')
  for (const target of ['请选择学历/学位', '学历3', '确认', '请选择工作年限', '2年', '确认'])
    await page.tap(target)
  expect(page.text()).toMatch(/学历\/学位\s*学历3\s*工作年限\s*2年/)
  await page.tap('开始测算')
  await page.tap('查看详细条件')
  expect(page.top().presses, 'it is closed').toBe(0)
  expect(page.text()).toContain('护理专业')
})
