/*
 * Takes one feedback form through refused, lost and slow requests in a single test. Each step
 * builds on the type, text and pictures left by the earlier ones, so the steps can't be reordered.
 * The last submission proves that nothing entered was lost on the way.
 */
import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('feedback keeps its text and pictures after a failed upload or without a network', async () => {
  // Counts requests, not successes: the second is refused, so the pictures kept are /p1 and /p3.
  let uploads = 0
  const answers: Record<string, unknown> = {
    'center/feedback': {
      lists: [
        { type: 5, title: '功能建议', tip: '' },
        { type: 3, title: '题库问题', tip: '题目有误' },
      ],
    },
    'base/upload': () => (++uploads === 2 ? { code: 0, msg: '请选择图片' } : { url: `/p${uploads}` }),
  }
  const page = await openPage('/pages/setting/opinion', { answers })
  expect(page.text()).toContain('题目有误')
  for (const type of ['功能建议', '题库问题']) await page.tap(type)
  await page.tap('提交老师')
  expect(page.toast()).toBe('请先完善您的反馈内容！')

  await page.type('textarea', '第7题的解析有误')
  await page.pick()
  await page.pick()
  expect(page.toast()).toBe('上传失败请重试！')
  await page.pick()
  answers['center/feedback'] = 'offline'
  await page.tap('提交老师')
  expect(page.toast()).not.toBe('反馈成功！')

  let arrive = () => {}
  answers['base/upload'] = () => new Promise(resolve => (arrive = () => resolve({ url: '/p4' })))
  await page.pick()
  answers['center/feedback'] = { code: 1 }
  await page.tap('提交老师')
  // These two are the load and the offline submission. Submitting during an upload adds none.
  expect(page.sent('center/feedback')).toHaveLength(2)
  // `arrive` does nothing until the fourth upload has been requested, hence the wait.
  await vi.waitFor(() => expect(page.sent('base/upload')).toHaveLength(4))
  arrive()
  await vi.waitFor(() => expect(page.root.querySelectorAll('.tile img')).toHaveLength(3))
  await page.tap('提交老师')
  expect(page.sent('center/feedback').at(-1)!.fields).toEqual({
    type: 3,
    content: '第7题的解析有误',
    images: '/p1,/p3,/p4',
  })
  expect(page.toast()).toBe('反馈成功！')
  expect(page.root.querySelector('textarea')!.value).toBe('')
  expect(page.root.querySelectorAll('.tile img')).toHaveLength(0)
})
