/*
 * Checks the count of questions waiting for a set, and how the details page marks options and
 * shows typed answers. Each test opens its page anew with its own server replies.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('a question added to "待组题" is counted there, even if the server’s answer was lost', async () => {
  let num = 25
  const page = await openPage('/pages/answerQuestion/index', {
    answers: {
      'doubt/mine': { lists: [{ id: 1, exam_id: 11, name: '题干', names: [] }], total: 1 },
      'doubt/wait_num': () => ({ info: { num } }),
      'doubt/wait_action': () => {
        // The server counts the question before its reply gets lost. The page must therefore show
        // 26, although the request looks failed to it.
        num++
        return 'offline'
      },
    },
  })
  expect(page.find('.basket')!.textContent).toContain('25')
  await page.tap('添加')
  expect(page.find('.basket')!.textContent).toContain('26')
})

test('in a multiple choice, all options but the right ones are marked as wrong', async () => {
  const option = ['A', 'B', 'C'].map(name => ({ name, value: name, text: name }))
  const { root } = await openPage('/pages/answerQuestion/details?id=1&type=1', {
    answers: { 'doubt/info': { info: { id: 11, name: '题干', type: 2, answer: 'A,C', option } } },
  })
  const marks = [...root.querySelectorAll('.options button')].map(({ className }) => className)
  expect(marks).toEqual(['right', 'wrong', 'right'])
})

test.each([4, '5'])(
  'a question with a typed answer (type %s) shows only this answer, even if it has options',
  async type => {
    // The option's value equals the right answer, so a page that showed options here would have
    // one to mark. The type may come as a number or a string.
    const option = [{ name: 'A', value: '右心房', text: '右心房' }]
    const { text, root } = await openPage('/pages/answerQuestion/details?id=1&type=1', {
      answers: { 'doubt/info': { info: { id: 11, name: '题干', type, answer: '右心房', option } } },
    })
    expect(text()).toContain('正确答案： 右心房')
    expect(root.querySelector('.typed, .options')).toBeNull()
  },
)
