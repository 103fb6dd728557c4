/*
 * Opens whole pages of the app by their url and checks what a user gets after tapping, going back
 * or swiping. The first table runs against a sample server, while the other tests pass fixed
 * replies in `answers`, keyed by request path. Each test then acts through the helpers that
 * `openPage` returns, and reads either the page or the requests it has sent.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage } from '../../../tests/openPage'

const server = await createSampleServer()

// A row holds the url, the buttons as visible texts or CSS selectors, and optionally a text to tap
// before them.
test.each<[string, string[], before?: string]>([
  ['vip-subject/detail?course_id=101&chapter_id=1001', ['题卡', '.point', '.notes'], '查看答案'],
  ['vip-subject/examDetail?course_id=101&chapter_id=1001', ['题卡', '[aria-label=设置]']],
  ['vip-subject/exam_analysis?exam_id=1', ['题卡']],
  ['vip-subject/course?id=101', ['.row']],
  ['vip-subject/try?id=105', ['.row']],
  ['practice/practice?type=0', ['题卡', '关注公众号，天天提醒你']],
  ['practice/practice_end?id=15', ['添加组员', '[alt=打卡宝箱]']],
  ['practice/plan', ['做题科目', '每日提醒时间']],
  ['answerQuestion/index', ['.basket + button']],
  ['answerQuestion/stayDetails', ['一键组题']],
  ['answerQuestion/groupDetails?id=33', ['下载题库', '在线测验']],
])('on %s, the sheets behind %j open again after a close', async (url, buttons, before) => {
  const { tap, top, settle } = await openPage(`/pages/${url}`, { edition: 'web', server: server.fetch })
  if (before) await vi.waitFor(() => tap(before))
  // The list runs twice, so three buttons make six rounds. In the second pass, each sheet has to
  // open after it was closed before.
  for (const button of [...buttons, ...buttons]) {
    // The button may not be on the page yet, so the tap is repeated until it no longer fails.
    await vi.waitFor(() => tap(button))
    expect(top().presses, button).toBe(1)
    pressBack()
    await settle()
    expect(top().presses, `${button} is closed`).toBe(0)
  }
})

test('the position above a question, like "1 / 60", counts all questions of the list, not only the loaded ones', async () => {
  const question = { id: 500, exam_id: 7, name: '题干', type: 1, answer: 'A', option: [] }
  // Only one question is loaded, so counting the loaded ones would give "1 / 1".
  const { find } = await openPage('/pages/record/detail?answerType=1', {
    edition: 'web',
    answers: { 'record/wrong_exams': { lists: [question], more: true, total_num: 60 } },
  })
  expect(find('.place')?.textContent).toBe('1 / 60')
})

test('after a question is removed, the notes about the next question are loaded', async () => {
  const question = { id: 500, exam_id: 7, name: '题干', type: 1, answer: 'A', option: [] }
  const { tap, dialog, settle, sent } = await openPage('/pages/record/detail?answerType=2', {
    edition: 'web',
    answers: { 'record/wrong_exams': { lists: [question, { ...question, id: 501, exam_id: 8 }] } },
  })
  await tap('删除')
  dialog()!.answer('ok')
  await settle()
  // The request for 7 belongs to the question shown first, the one for 8 to its successor.
  expect(sent('talk/exam_comment').map(({ fields }) => fields.exam_id)).toEqual(['7', '8'])
})

test('if there is more than one question, a hint about swiping shows for two seconds', async () => {
  vi.useFakeTimers()
  const question = { id: 1, name: '题干', type: 1, answer: 'A', option: [] }
  const { find, settle } = await openPage('/pages/examination_mock/exam_analysis?exam_id=7', {
    answers: { 'machine/parse': { info: {}, lists: [question, { ...question, id: 2 }] } },
  })
  expect(find('.tip')).toBeDefined()
  // `settle` runs between the two steps, so a timer that is started only after the first 2000 ms
  // can still end within the next 1000.
  for (const ms of [2000, 1000]) {
    vi.advanceTimersByTime(ms)
    await settle()
  }
  expect(find('.tip')).toBeUndefined()
})

test.each([
  'vip-subject/detail?course_id=101&chapter_id=5',
  'vip-subject/examDetail?course_id=101&chapter_id=5',
  'vip-subject/exam_analysis?exam_id=5',
  'vip-subject/error_list?exam_id=5&answerType=1&title=第二章',
  'practice/practice?type=0',
  'answerQuestion/practiceDetails?course_id=33',
  'answerQuestion/examDetail?course_id=33',
])('%s names its question set, and a swipe to the next question stops the sound', async url => {
  const pause = vi.fn()
  // All players share one `pause` mock, so it counts calls whichever player the page creates.
  vi.stubGlobal(
    'Audio',
    class {
      play = async () => {}
      pause = pause
    },
  )
  const question = { name: '题干', type: 1, answer: 'A', option: [], iv_type: 2, img_video: '/a.mp3' }
  const set = {
    info: { chapter_id: 5, chapter_name: '第二章', name: '第二章', day: '第二章' },
    lists: [1, 2].map(id => ({ ...question, id })),
  }
  const paths = ['exam/exams', 'exam/parse', 'exam/wrong_exams', 'every/index', 'doubt/exams']
  const { tap, text, find, sent, root, settle } = await openPage(`/pages/${url}`, {
    edition: 'web',
    answers: Object.fromEntries(paths.map(path => [path, set])),
  })
  expect(text()).toContain('第二章')
  expect([find('.empty'), sent('base/live_schedule').length]).toEqual([undefined, 1])
  await tap('查看音频')
  const pager = root.querySelector<HTMLElement>('.pager')!
  // The events below are made by script, so there is no real pointer to capture.
  pager.setPointerCapture = () => {}
  // The entries keep their order: down at 300, up at 100, which is a swipe of 200 pixels to the
  // left.
  for (const [type, clientX] of Object.entries({ pointerdown: 300, pointermove: 200, pointerup: 100 }))
    pager.dispatchEvent(new PointerEvent(type, { clientX, isPrimary: true, bubbles: true }))
  await settle()
  expect(pause).toHaveBeenCalledOnce()
})
