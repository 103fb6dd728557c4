/*
 * Checks the page that explains a handed-in paper: its count of right and wrong answers, the view
 * of wrong answers alone, and what it sends about a question. `open` loads a paper from faked
 * answers, and the tests then move through it with the card of question numbers. Those numbers are
 * positions in the current view, so they change their meaning when the view is narrowed.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

const question = (id: number, type: number, answer: string, check_answer: string) => ({
  id,
  name: `第${id}题的题干`,
  type,
  answer,
  check_answer,
  analyze: '',
  star: 0,
  collect_status: 0,
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

/**
 * Question 11 is answered rightly. The other three count as wrong: 12 has no answer, 13 lacks
 * option C, and the text for 14 differs from the right one.
 */
const paper = [
  question(11, 1, 'A', 'A'),
  question(12, 1, 'B', ''),
  question(13, 2, 'A,C', 'A'),
  question(14, 4, '4～6升', '2升'),
]

const open = (lists: unknown[]) =>
  openPage('/pages/vip-subject/exam_analysis?exam_id=5', {
    answers: {
      'exam/parse': { info: { chapter_id: 3, course_id: 101, chapter_name: '循环系统' }, lists },
      'talk/exam_collect': { type: 1 },
    },
  })

test('a paper can be narrowed to the questions that were answered wrongly', async () => {
  const { text, tap, root, find, sent } = await open(paper)
  expect(sent('exam/parse')[0]!.fields).toEqual({ exam_id: '5' })
  expect(text()).toContain('答对1题，答错3题 1 / 4')
  expect(root.querySelector('.options .right')?.textContent).toContain('选项A')

  await tap('只看错题')
  expect(text()).toContain('答对1题，答错3题 1 / 3')
  expect(text()).toContain('第12题的题干')
  // Question 12 was left unanswered, so none of its options may be marked, not even the right one.
  expect(root.querySelector('.options .right, .options .wrong')).toBeNull()

  await tap('题卡')
  expect([find('正确'), find('错误')].map(Boolean), 'its colours are explained').toEqual([true, true])
  expect(root.querySelectorAll('.numbers .wrong + [aria-label=错误]')).toHaveLength(3)
  // In the narrowed view 12, 13 and 14 have the numbers 1, 2 and 3, so this opens question 13.
  await tap('2')
  // The user chose only some of the right options: these are marked as right, but the question counts as wrong.
  expect(text()).toContain('第13题的题干')
  expect(root.querySelectorAll('.options .right')).toHaveLength(1)
  await tap('题卡')
  await tap('3')
  expect(find('input')).toMatchObject({ value: '2升', readOnly: true })

  await tap('只看错题')
  expect(text()).toContain('第11题的题干')
})

test('a paper without wrong answers still shows all questions after a tap on "只看错题"', async () => {
  const { text, tap, toast } = await open(paper.slice(0, 1))
  await tap('只看错题')
  expect(toast()).toBe('没有错题')
  expect(text()).toContain('第11题的题干')
})

test('notes, error reports and favourites are sent with the ids of the question and its course', async () => {
  const { tap, type, sent, find, top } = await open(paper)
  // The course and the chapter come from the server's `info`, since the address of this page holds
  // only the exam's id.
  const ids = { course_id: 101, chapter_id: 3, exam_id: 12 }
  await tap('题卡')
  await tap('关闭')
  expect(top().presses, 'the card is closed').toBe(0)
  await tap('题卡')
  await tap('2')
  await tap('收藏')
  expect(sent('talk/exam_collect')[0]!.fields).toEqual(ids)
  expect(find('.van-icon-star')).toBeDefined()

  await tap('笔记')
  await type('textarea', '记住了')
  await tap('发送')
  expect(sent('talk/comment_action')[0]!.fields).toEqual({ ...ids, content: '记住了' })

  await tap('纠错')
  await tap('错别字')
  await type('textarea', '题干')
  await tap('提交')
  expect(sent('talk/exam_rectify')[0]!.fields).toMatchObject({ course_id: 101, exam_id: 12 })
})
