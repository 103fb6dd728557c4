import { expect, test, vi } from 'vitest'
import { hideToast } from '@/runtime/feedback'
import { renewScreen } from '@/runtime/visits'
import { createSampleServer } from '../server/sampleServer'
import { held } from './held'
import { expectSame, markup, open, settleAll, stopTime, webPages } from './openEveryPage'
import { openPage } from './openPage'

// The server learns of some payments late. Then pages that show prices or what the user owns load again. This must not
// disturb a user who is busy with such a page.

const renewed =
  /^pages\/(activity|course_purchase|free|invite|members|order|point|share|tabbar|video_class)\//
const renewedPages = webPages
  .filter(({ route }) => renewed.test(route))
  // Opens each page by a link to its second section. The page must not scroll there again when it loads again.
  .map(page => ({ ...page, url: `${page.url}${page.url.includes('?') ? '&' : '?'}st=2` }))

test.each(renewedPages)('$url stays as the user left it when it loads again after a payment', async entry => {
  stopTime()
  const { fetch } = await createSampleServer()
  const page = await open(entry, fetch)
  const { root, top, stack, toast, dialog } = page
  const settle = () => settleAll(page)
  while (top().closeLayer()) await settle()
  for (const control of root.querySelectorAll<HTMLElement>('[role=switch], [role=radio]:last-child')) {
    control.click()
    await settle()
  }
  hideToast()
  const shown = () => [...markup(page), ...stack()]
  const before = shown()
  const scrolls = vi.spyOn(Element.prototype, 'scrollTo')
  renewScreen()
  await settle()
  expectSame(shown(), before)
  expect([toast(), dialog(), scrolls.mock.calls]).toEqual([undefined, undefined, []])
})

test('a page that is still loading when a payment arrives loads again, and scrolls to its section once', async () => {
  const index = { info: { type: 0 }, types: [{ type: 2, name: '护士资格' }], share: {} }
  const { answer, waiting } = held()
  const page = await openPage('/pages/activity/qixi/index?st=2', {
    edition: 'web',
    answers: { 'act/qxi/index': answer },
  })
  const scrolls = vi.spyOn(Element.prototype, 'scrollTo')
  renewScreen()
  await page.settle()
  expect(waiting).toHaveLength(2)
  for (const load of waiting) load(index)
  await page.settle()
  await new Promise(resolve => setTimeout(resolve))
  expect([!!page.find('护士资格'), scrolls.mock.calls.length]).toEqual([true, 1])
})
