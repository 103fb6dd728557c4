import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('the basket counts what went into it, though the answer was lost', async () => {
  let num = 25
  const page = await openPage('/pages/answerQuestion/index', {
    answers: {
      'doubt/mine': { lists: [{ id: 1, exam_id: 11, name: '题干', names: [] }], total: 1 },
      'doubt/wait_num': () => ({ info: { num } }),
      'doubt/wait_action': () => {
        num++
        return 'offline'
      },
    },
  })
  expect(page.find('.basket')!.textContent).toContain('25')
  await page.tap('添加')
  expect(page.find('.basket')!.textContent).toContain('26')
})
