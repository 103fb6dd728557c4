/*
 * Opens a page with prepared answers, then lets one request that the page sends by itself go
 * unanswered and checks that the user isn't told. Each case names the page, the path that fails
 * and the step that causes the request. The test hands `answers` to `openPage` and changes the
 * same object afterwards, so the page first loads normally and the failure hits just that path.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../tests/openPage'

type Page = Awaited<ReturnType<typeof openPage>>

const set = { info: { id: 3, name: '易错题', exam_num: 2 }, lists: [], total: 0 }
const option = { name: 'A', value: 'A', text: '心电图' }
const question = { id: 7, name: '首选的检查是', type: 1, answer: 'A', option: [option] }
const medal = { id: 4, icon: '', name: '坚持', remark: '连续打卡', status: 1 }

interface Case {
  what: string
  url: string
  answers: Record<string, unknown>
  /** The path of the request that `act` causes, and that gets no answer. */
  asks: string
  prepare?: (page: Page) => unknown
  act: (page: Page) => unknown
}

test.each<Case>([
  {
    what: 'the points for reading to the end',
    url: '/pages/point/point?id=5',
    answers: {
      'material/info': { info: { id: 5, title: '心电图', content: '', buy_status: 1, read_status: 0 } },
    },
    asks: 'material/read_action',
    act: page => page.top().run('reachBottom'),
  },
  {
    what: 'the progress towards a medal',
    url: '/pages/group/group',
    answers: { 'group/index': { group: { name: '夜班组', avatars: [] }, medals: [medal] } },
    asks: 'group/medal_info',
    act: page => page.tap('[alt=坚持]'),
  },
  {
    what: 'the number of questions left in a set',
    url: '/pages/answerQuestion/index?type=2',
    answers: { 'doubt/compose': { lists: [set.info] }, 'doubt/compose_info': set },
    asks: 'doubt/compose_info',
    prepare: page => page.tap('易错题'),
    act: () => back(),
  },
  {
    what: 'other users’ notes on a question',
    url: '/pages/examination_mock/error_list?exam_id=5&answerType=1',
    answers: { 'machine/wrong_exams': { info: { course_id: 1 }, lists: [question] } },
    asks: 'talk/exam_comment',
    act: page => page.tap('心电图'),
  },
])(
  'if a page requests $what by itself and gets no answer, the user sees no message',
  async ({ url, answers, asks, prepare, act }) => {
    const page = await openPage(url, { answers })
    await prepare?.(page)
    // Opening or preparing the page may have sent this request already, so only what `act` adds is
    // counted.
    const before = page.sent(asks).length
    answers[asks] = 'offline'
    await act(page)
    await page.settle()
    // Without this check, a page that sent no request at all would pass, since it shows no message
    // either.
    expect(page.sent(asks)).toHaveLength(before + 1)
    expect([page.dialog(), page.toast()]).toEqual([undefined, undefined])
  },
)
