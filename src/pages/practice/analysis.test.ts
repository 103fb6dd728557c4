/*
 * Opens the analysis page for practice 15 with prepared server answers and then taps through it as
 * a user does. `question` builds the questions, and `openAnalysis` merges the fields that matter
 * to a test into the answer of `every/parse`. The tests then compare the text, the requests sent
 * or the stack of pages with what they expect.
 */
import { expect, test } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { openPage } from '../../../tests/openPage'

/**
 * The type follows from the length of `answer`: 'A' gives 1, and 'A,B', with its three characters,
 * gives 2. A text answer such as '右心' would get 2 as well, so the test that needs type 4 sets it
 * afterwards.
 */
const question = (id: number, answer: string, check_answer: string) => ({
  id,
  name: `第${id}题的题干`,
  type: answer.length > 1 ? 2 : 1,
  answer,
  check_answer,
  collect_status: 0,
  star: 0,
  option: ['A', 'B', 'C'].map(name => ({ name, value: name, text: `选项${name}` })),
})

const openAnalysis = (info: object, lists = [question(1, 'A', 'A'), question(2, 'A,B', 'A,C')]) =>
  openPage('/pages/practice/analysis?id=15', {
    answers: {
      'every/parse': {
        info: { basic_name: '护士资格题库', day: '2027-03-07', course_id: 101, ...info },
        lists,
      },
      'talk/exam_collect': { type: 1 },
    },
  })

test('with only the wrong questions shown, stars, notes and reports go to the tapped question', async () => {
  const { tap, type, text, toast, sent, root } = await openAnalysis({})
  expect(text()).toContain('护士资格题库')
  expect(sent('every/parse')[0]!.fields).toEqual({ id: '15' })
  expect(sent('base/live_schedule')[0]!.fields).toEqual({ type: '5' })
  const marks = [...root.querySelectorAll('article')].map(card =>
    [...card.querySelectorAll('.options button')].map(({ className }) => className).join(),
  )
  // In question 2 the right answer is A,B and the user chose A,C. So A is marked right and C
  // wrong, while B, which the user missed, has no mark.
  expect(marks).toEqual(['right,,', 'right,,wrong'])
  await tap('只看错题')
  expect(text()).not.toContain('第1题')
  expect(text()).toContain('1. 第2题')

  await tap('收藏')
  await tap('笔记')
  await type('textarea', '记住了')
  await tap('发送')
  expect(toast()).toBe('笔记提交成功！')
  // With the filter on, question 2 comes first on the page. An id taken from its position in the
  // full list would belong to question 1.
  const ids = { course_id: 101, chapter_id: 0, exam_id: 2 }
  expect(sent('talk/exam_collect')[0]!.fields).toEqual(ids)
  expect(sent('talk/comment_action')[0]!.fields).toEqual({ ...ids, content: '记住了' })
  await tap('纠错')
  await tap('选项')
  await type('[placeholder*=错误]', '少一项')
  await tap('提交')
  expect(sent('talk/exam_rectify')[0]!.fields).toMatchObject({ course_id: 101, exam_id: 2 })
  await tap('只看错题')
  expect(root.querySelectorAll('article .van-icon-star')).toHaveLength(1)
})

test.each([{ subject_img: '/upload/1.png' }, { image: '/files/upload/1.png' }])(
  'a tap on the stem shows its picture: %j',
  async picture => {
    const { tap, root, top, settle } = await openAnalysis({}, [{ ...question(1, 'A', 'A'), ...picture }])
    await tap('.stem')
    expect(root.innerHTML).toContain('"/files/upload/1.png"')
    pressBack()
    await settle()
    await tap('.stem')
    expect(top().presses, 'it opens again').toBe(1)
  },
)

test('without a wrong question the page says so', async () => {
  const { tap, text, find } = await openAnalysis({}, [{ ...question(1, '右心', '右心'), type: 4 }])
  expect(find('.typed input')).toHaveProperty('value', '右心')
  await tap('只看错题')
  expect(text()).toContain('没有错题')
  expect(text()).toContain('重做一遍')
})

// The dates in the links come from `day` in the server's answer, since the address of the page has
// only an id. A `buy_status` of '0' leads to the purchase of course 101, a missing one to the
// list.
test.each([
  [{ step: '1' }, '再来10题', '/pages/practice/practice?type=0&date=2027-03-07'],
  [{ step: 0, buy_status: '0' }, '进入大题库', '/pages/course_purchase/course?id=101'],
  [{}, '进入大题库', '/pages/vip-subject/list?id=101'],
  [{}, '重做一遍', '/pages/practice/practice?type=1&date=2027-03-07'],
])('if the server sends %j, "%s" leads to %s', async (info, button, url) => {
  const { tap, stack } = await openAnalysis(info)
  await tap(button)
  expect(stack()).toEqual([url])
})
