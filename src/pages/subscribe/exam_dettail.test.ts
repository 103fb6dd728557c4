/*
 * Opens the answer key of an exam with one or two made-up questions and reads what is marked,
 * shown or left out. The first test follows an error report up to the request it sends; the second
 * covers questions without an `option` field and the jump between questions.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('the answer key marks the right options, and an error report names the course of the exam paper', async () => {
  const question = {
    id: 5,
    name: '右心衰竭可见',
    type: '2',
    option: ['A', 'B', 'C'].map(value => ({ name: value, value, text: `体征${value}` })),
    answer: 'A,C',
    analyze: '体循环淤血',
    star: '3',
    iv_type: 4,
    img_video: 'v1',
    file_type: '2',
    analyze_file: '/a.mp3',
  }
  const page = await openPage('/pages/subscribe/exam_dettail?chapter_id=9', {
    edition: 'web',
    answers: { 'examination/parse': { info: { name: '第二场', course_id: '101' }, lists: [question] } },
  })
  expect(page.sent('examination/parse')[0]!.fields).toEqual({ id: '9' })
  const right = [...page.root.querySelectorAll('.options .right')].map(option => option.textContent)
  // The answer 'A,C' is split at the comma, so A and C are marked and B is not.
  expect(right).toEqual(['✓体征A', '✓体征C'])
  expect(page.find('音频解析')).toBeDefined()
  // The question does have a video, yet the key offers no button for it.
  for (const text of ['查看视频', '笔记', '收藏', '只看错题']) expect(page.find(text), text).toBeUndefined()

  await page.tap('纠错')
  await page.tap('题目超纲')
  await page.type('textarea', '不考这个')
  await page.tap('提交')
  // `course_id` comes from the paper, turned from text into a number, while `exam_id` holds the id
  // of the question.
  expect(page.sent('exam_rectify')[0]!.fields).toEqual({
    course_id: 101,
    exam_id: 5,
    label: '题目超纲',
    content: '不考这个',
  })
  expect(page.root.querySelector('textarea')!.value).toBe('不考这个')
})

test('the answer key also shows questions with typed answers, which have no options', async () => {
  const question = { id: 6, name: '简述抢救步骤', type: '4', answer: '先止血', analyze: '', star: '0' }
  const page = await openPage('/pages/subscribe/exam_dettail?chapter_id=9', {
    edition: 'web',
    answers: {
      'examination/parse': { info: {}, lists: [question, { ...question, id: 7, answer: '先呼救' }] },
    },
  })
  expect(page.text()).toContain('先止血')
  expect((page.find('.typed input') as HTMLInputElement).readOnly).toBe(false)
  await page.tap('题卡')
  // The card lists questions by position, so 2 opens the one with `id` 7.
  await page.tap('2')
  expect(page.text()).toContain('先呼救')
})
