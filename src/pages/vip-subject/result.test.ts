/*
 * Checks the pages that follow a practice or an exam: the two result pages, the wrongly answered
 * questions with their notes, and the report form. Each test opens a page with faked answers, acts
 * as the user, and compares the requests and the page reached with what it expects. The ids in
 * those requests come partly from the page's address, as strings, and partly from the server, as
 * numbers, so the comparisons depend on the type as well.
 */
import { expect, test } from 'vitest'
import { push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

test('in a bought course, "继续练习" opens the next chapter, or the page before if there is none', async () => {
  // The first course is bought and has a next chapter, so that chapter opens. The second has none,
  // which the server tells by an empty id, so the page below returns. The third isn't bought, and
  // the result stays open.
  const cases = [
    [{ buy_status: 1, next_id: 8 }, '/pages/vip-subject/detail?course_id=101&chapter_id=8'],
    [{ buy_status: 1, next_id: '' }, '/pages/vip-subject/report'],
    [{ buy_status: 0, next_id: 8 }, '/pages/vip-subject/result?practise_id=3&time=00:01:05'],
  ] as const
  for (const [info, next] of cases) {
    // The report page serves merely as the page below the result, so that there is something to go
    // back to.
    const { text, tap, top, settle, sent } = await openPage('/pages/vip-subject/report', {
      edition: 'web',
      answers: {
        'exam/practise_fruit': {
          info: { course_id: 101, chapter_id: 7, correct_rate: 0, ...info },
          lists: [{ name: '单选题', total_num: 5, correct_num: 3, error_num: 2 }],
        },
      },
    })
    push('/pages/vip-subject/result?practise_id=3&time=00:01:05')
    await settle()
    expect(sent('exam/practise_fruit')[0]!.fields).toEqual({ practise_id: '3' })
    // A rate of 0 is a real result and must be shown, not treated as a missing value.
    expect(text()).toContain('答题正确率：0%')
    expect(text()).toContain('共5题，正确3题，错误2题')
    expect(text()).toContain('用时:00:01:05')
    await tap('继续练习')
    expect(top().url).toBe(next)
  }
})

test('a trial that is repeated loads only the trial questions', async () => {
  const question = {
    id: 11,
    name: '题干',
    type: 1,
    answer: 'A',
    option: [{ name: 'A', value: 'A', text: '吸氧' }],
  }
  const { tap, settle, sent } = await openPage(
    '/pages/vip-subject/detail?course_id=101&chapter_id=7&type=1',
    {
      edition: 'web',
      answers: {
        'exam/exams': { info: { chapter_id: 7 }, lists: [question] },
        'exam/practise_action': { practise_id: 3 },
        'exam/practise_fruit': { info: { course_id: 101, chapter_id: 7, score: 0 }, lists: [] },
      },
    },
  )
  await tap('吸氧')
  await tap('提交')
  await settle()
  await tap('重做一遍')
  // The `type` of the address marks the trial. If the repeat dropped it, the second request would
  // differ from the first.
  const asked = { course_id: '101', chapter_id: '7', type: '1' }
  expect(sent('exam/exams').map(({ fields }) => fields)).toEqual([asked, asked])
})

// The last column lists the `type` of each advert view that is reported. The two pictures are
// adverts and report one view each; the two buttons report none.
test.each<[string, string, adverts: number[]]>([
  ['错题重做', '/pages/vip-subject/error_list?exam_id=5&showType=2&title=错题&answerType=1', []],
  ['查看解析', '/pages/vip-subject/exam_analysis?exam_id=5', []],
  ['[src="/top.png"]', '/pages/free/free', [2]],
  ['[src="/foot.png"]', '/pages/me/help_center', [2]],
])('an exam result compares the score with others, and "%s" opens %s', async (target, url, adverts) => {
  const { text, tap, find, opened, sent } = await openPage(
    '/pages/vip-subject/exam_result?exam_id=5&time=00:12:30',
    {
      answers: {
        'exam/exam_fruit': {
          info: {
            submit_time: '3月7日 21:30',
            course_title: '护士资格题库',
            chapter_name: '第二章',
            score: 60,
            total_score: 100,
            max_score: 99,
            average_score: 71,
            mine_score: 80,
          },
          lists: [],
          adverts: [
            { image: '/top.png', url: '/pages/free/free' },
            { image: '/foot.png', url: '/pages/me/help_center' },
          ],
        },
      },
    },
  )
  expect(sent('exam/exam_fruit')[0]!.fields).toEqual({ exam_id: '5' })
  expect(text()).toContain('提交时间：3月7日 21:30')
  expect(text()).toContain('护士资格题库考试科目：第二章60分总分：100分')
  expect(text()).toContain('用时:00:12:30')
  expect(text()).toContain('99平台最高分71平台平均分80我的最高分')
  expect(find('[src="/a.png"]'), 'the user').toBeDefined()
  // Each row opens the result page anew, because a tap leaves it.
  await tap(target)
  expect(opened()).toBe(url)
  expect(sent('base/advert_view').map(({ fields }) => fields.type)).toEqual(adverts)
})

test('questions answered wrongly in an exam can be answered again, noted and collected', async () => {
  const option = [{ name: 'A', value: 'A', text: '吸氧' }]
  const question = { id: 11, course_id: 101, chapter_id: 7, name: '题干', type: 1, answer: 'A', option }
  const { text, tap, type, sent, root, settle } = await openPage(
    '/pages/vip-subject/error_list?exam_id=5&answerType=1',
    {
      answers: {
        'exam/wrong_exams': { lists: [question, { ...question, id: 12 }] },
        'talk/exam_comment': { total: 3, total_page: 1, lists: [{ id: 41, content: '口诀', replies: [] }] },
      },
    },
  )
  expect(sent('exam/wrong_exams')[0]!.fields).toEqual({ exam_id: '5' })
  // The right answer must stay hidden until the user has chosen an option.
  expect(text()).not.toContain('正确答案')
  await tap('吸氧')
  expect(text()).toContain('正确答案 A')
  expect(text()).toContain('考友笔记(3)')
  await tap('.van-icon-chat-o')
  await type('textarea', '谢谢')
  await tap('发送')
  // The id is that of the note replied to, not that of the question.
  expect(sent('talk/reply_action')[0]!.fields).toEqual({ id: 41, content: '谢谢', type: 3 })
  const pager = root.querySelector<HTMLElement>('.pager')!
  // The events below are made up and belong to no active pointer, for which a browser's own method
  // throws an error.
  pager.setPointerCapture = () => {}
  // The pointer goes from 300 to 100, a swipe to the left, which opens question 12.
  // `Object.entries` keeps the order in which the keys are written, so the events arrive as down,
  // move and up.
  for (const [type, clientX] of Object.entries({ pointerdown: 300, pointermove: 200, pointerup: 100 }))
    pager.dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true, bubbles: true }))
  await settle()
  await tap('吸氧')
  expect(sent('talk/exam_comment').at(-1)!.fields.exam_id).toBe('12')
  await tap('收藏')
  // Notes have been loaded for both questions by now. Counting from here leaves the two loads that
  // follow the new notes.
  const read = sent('talk/exam_comment').length
  // Two buttons lead to the same note field, and both must send the note with the ids of question
  // 12.
  for (const button of ['笔记', '添加笔记']) {
    await tap(button)
    await type('[placeholder*=笔记]', '记住了')
    await tap('发送')
  }
  expect(sent('talk/exam_comment'), 'each new note is shown').toHaveLength(read + 2)
  const ids = { course_id: 101, chapter_id: 7, exam_id: 12 }
  expect(sent('talk/exam_collect')[0]!.fields).toEqual(ids)
  const note = { ...ids, content: '记住了' }
  expect(sent('talk/comment_action').map(({ fields }) => fields)).toEqual([note, note])
})

test('in a browser, "问朋友" tells what a share earns', async () => {
  const { tap, dialog } = await openPage('/pages/vip-subject/error_list?exam_id=5', {
    edition: 'web',
    answers: { 'exam/wrong_exams': { lists: [{ id: 11, name: '题干', type: 1, answer: 'A', option: [] }] } },
  })
  await tap('问朋友')
  await tap('怎样一天赚1000积分？')
  expect(dialog()?.title).toContain('获得10积分')
})

test('a refused report keeps its text; once it is sent, the next one begins empty', async () => {
  // Each report takes the next reply: the first is refused with code 0, the second accepted.
  const replies = [{ code: 0, msg: '请稍后再试' }, {}]
  const { tap, type, pick, toast, find, root, sent } = await openPage(
    '/pages/vip-subject/report?type=0&id=9',
    {
      answers: { 'base/upload': { url: '/p.png' }, 'talk/report_action': () => replies.shift() },
    },
  )
  await tap('误导学习')
  await type('textarea', '答非所问')
  await pick()
  await tap('提交')
  expect([toast(), find('textarea')]).toMatchObject(['请稍后再试', { value: '答非所问' }])
  // Nothing is typed or picked again, so the second request proves that the label, the text and
  // the picture all outlived the refusal.
  await tap('提交')
  expect(sent('talk/report_action')[1]!.fields).toEqual({
    type: '0',
    id: '9',
    label: '误导学习',
    content: '答非所问',
    images: '/p.png',
  })
  expect([toast(), find('textarea')]).toMatchObject(['举报提交成功！', { value: '' }])
  expect(root.querySelector('[aria-label=删除图片]')).toBeNull()
})
