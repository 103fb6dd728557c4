/*
 * Checks what happens when a user arrives through a link with a gift or a course type. The claim
 * is sent as the page opens, and its result decides both the words shown and whether the study tab
 * beneath has to load its courses again. The other tests cover a retry after a failed claim and
 * the request that a visit makes.
 */
import { expect, test } from 'vitest'
import { back, push } from '@/runtime/stack'
import { openPage } from '../../../../tests/openPage'

test('a scanned gift is claimed once and the study tab reloads; a withdrawn gift shows a message', async () => {
  // Read anew at each request, so the second scan can get a different answer on the same opened
  // app.
  let answer: unknown = { info: { status: '1', image: '' } }
  const page = await openPage('/pages/study/study', {
    edition: 'web',
    answers: {
      'study/index': { info: {} },
      'study/studies': { types: [{ name: '课程', type: 1 }], lists: [{ id: 1, course_type: 1 }] },
      'scene/principal': () => answer,
    },
  })
  // Opens the gift page over the study tab, reads it and goes back. `renewed` tells whether the
  // return made the tab ask for its courses again.
  const scan = async () => {
    push('/pages/activity/videoWelfare/principal?id=3')
    await page.settle()
    const text = page.text()
    // Must be counted before `back()`, or the reload it causes would already be included.
    const before = page.sent('study/studies').length
    back()
    await page.settle()
    return { text, renewed: page.sent('study/studies').length > before }
  }
  expect(await scan()).toEqual({ text: expect.stringContaining('你已成功开通'), renewed: true })
  answer = { code: 0, msg: '', data: { info: { status: '0', image: '' } } }
  expect(await scan()).toEqual({ text: expect.stringContaining('领取失败，课程已下线'), renewed: false })
  // Two scans, two requests: neither opening nor leaving the page claims a second time.
  expect(page.sent('scene/principal').map(({ fields }) => fields)).toEqual([{ id: '3' }, { id: '3' }])
})

test('after a server error, a tap claims the gift again', async () => {
  // The first request takes this error out of the array. After that `pop()` gives undefined, and
  // `??` supplies a success, built anew because a response's body can be read only once.
  const answers = [new Response('<html>Internal Server Error</html>', { status: 500 })]
  const { tap, text } = await openPage('/pages/activity/videoWelfare/principal?id=3', {
    edition: 'web',
    server: () => answers.pop() ?? Response.json({ code: 1, data: { info: { status: 1, image: '' } } }),
  })
  await tap('加载失败，点击重试')
  expect(text()).toContain('你已成功开通')
})

test('when the page opens, the server can count the visit for the `type` of course in the link', async () => {
  const page = await openPage('/pages/activity/videoWelfare/videoWelfare?type=2', { edition: 'web' })
  // The link carries text, but the request must hold the number 2.
  expect(page.sent('single/women').map(({ fields }) => fields)).toEqual([{ type: 2 }])
})
