/*
 * Checks how a chosen exam subject travels from a tap to the server and on to the places that show
 * it. The server's answers are held back as promises, so a test can decide when and in which order
 * they arrive, and then looks at the marked subject, the open pages and the requests sent. The
 * subject page is opened directly, on top of the home tab, and as a web page inside the app.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

const lists = [
  {
    id: 1,
    title: '护理',
    children: [
      { id: 11, title: '护士资格', done_num: 5, correct_rate: 80 },
      { id: 12, title: '初级护师', done_num: 0 },
    ],
  },
  { id: 2, title: '药学', children: [{ id: 31, title: '初级药师' }] },
]

/** Opens the page. When the user chooses a subject, the server's answer waits until the test sends it. */
async function openWithSlowAnswers() {
  const { answer, waiting } = held()
  const page = await openPage('/pages/project/project', {
    answers: {
      'index/basic_list': { lists },
      'base/problem': { tops: [], lists: [] },
      'index/basic_action': answer,
    },
    storage: { page: '/pages/me/help_center' },
  })
  return { ...page, waiting }
}

test('the last subject that the server accepted is marked as chosen, in whatever order the answers arrive', async () => {
  const { waiting, ...page } = await openWithSlowAnswers()
  const marked = () => page.root.querySelector('ul:last-of-type .current')?.textContent?.trim()
  expect(page.text()).toContain('总计做题：5 正确率：80%')
  await page.tap('确定')
  expect(page.toast()).toBe('请先选择你的考试！')

  await page.tap('button:has(small)')
  await page.tap('初级护师')
  await page.tap('初级护师')
  // The taps have sent subjects 11, 12 and 12. The second request is accepted first; the older one
  // for 11 is accepted afterwards and must not take the mark back. The third is refused, which
  // must leave the mark on 12.
  waiting[1]!({ code: 1 })
  await page.settle()
  waiting[0]!({ code: 1 })
  waiting[2]!({ code: 0, msg: '稍后再试' })
  await page.settle()
  expect(marked()).toBe('初级护师')
  expect(page.sent('basic_action').map(({ fields }) => fields.id)).toEqual([11, 12, 12])
  await page.tap('button:has(small)')
  waiting[3]!({ code: 1 })
  await page.settle()
  expect(marked()).toContain('护士资格')

  // This group holds only subject 31, so nothing in it can be marked. The accepted choice of 11
  // still counts, and "确定" leads to the address stored under `page`.
  await page.tap('药学')
  expect(marked()).toBeUndefined()
  await page.tap('确定')
  expect(page.stack()).toEqual(['/pages/me/help_center'])
})

test('"确定" waits for the server’s answer to the chosen subject, and leaves the page only if the subject was accepted', async () => {
  const { waiting, ...page } = await openWithSlowAnswers()
  async function chooseAndConfirm(reply: unknown) {
    await page.tap('初级护师')
    await page.tap('.van-button')
    // The second tap comes while the answer is still due, and must not leave the page either.
    await page.tap('.van-button')
    expect(page.stack()).toEqual(['/pages/project/project'])
    waiting.pop()!(reply)
    await page.settle()
  }
  await chooseAndConfirm({ code: 0, msg: '请稍后再试' })
  expect([page.toast(), page.stack()]).toEqual(['请稍后再试', ['/pages/project/project']])
  await chooseAndConfirm({ code: 1 })
  expect(page.stack()).toEqual(['/pages/me/help_center'])
})

test.each([
  ['before the user goes back', (choose: () => void, leave: () => void) => [choose, leave]],
  ['after the user has gone back', (choose: () => void, leave: () => void) => [leave, choose]],
])('the home tab shows the chosen subject, if the server accepts it %s', async (_, inOrder) => {
  let choose = (_?: unknown) => {}
  let info = { id: 11, title: '护士资格' }
  const page = await openPage('/pages/index/index', {
    answers: {
      'index/basic_list': { lists },
      'index/basic_action': () => new Promise(resolve => (choose = resolve)),
      'index/index': () => ({ info }),
      'home/other': null,
    },
  })
  push('/pages/project/project')
  await page.settle()
  await page.tap('初级护师')
  // `index/index` is answered with the value that `info` has at the time of the request, so the
  // home tab can get the new subject only from a request sent after this line.
  info = { id: 12, title: '初级护师' }
  for (const step of inOrder(choose, back)) {
    step()
    await page.settle()
  }
  expect(page.find('.subject')?.textContent).toContain('初级护师')
  await page.tap('.subject')
  expect(page.find('.sheet ul:last-of-type .current')?.textContent).toContain('初级护师')

  const asked = page.sent('index/index').length
  await page.tap('.sheet button:has(small)')
  // The tap has put the resolver of its own request into `choose`, so this refuses the new choice
  // and not the earlier one.
  choose({ code: 0, msg: '请稍后再试' })
  await page.settle()
  expect([page.toast(), page.sent('index/index').length], 'a refusal').toEqual(['请稍后再试', asked])
})

test('an exam subject chosen in a web page also counts in the app around it', async () => {
  const page = await openPage('/pages/project/project', {
    edition: 'web',
    insideApp: true,
    answers: { 'index/basic_list': { lists }, 'index/basic_action': null },
  })
  // The spy starts after the page has opened, so messages sent while opening don't count.
  const told = vi.spyOn(window.parent, 'postMessage')
  await page.tap('初级护师')
  expect(told.mock.calls.map(([signal]) => signal)).toContainEqual({ signal: 'subjectChanged' })
})
