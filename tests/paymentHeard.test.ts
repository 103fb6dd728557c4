import { beforeAll, expect, test, vi } from 'vitest'
import { paymentHeardLate } from '@/modules/checkout/openPayments'
import { hideToast } from '@/runtime/feedback'
import { createSampleServer } from '../server/sampleServer'
import { openPage } from './openPage'
import { routeQueries } from './routeQueries'

// The server hears of some payments late. Pages that show what one owns, or what it costs, load again then, while their
// user is busy with them.

const renewed =
  /^pages\/(activity|course_purchase|free|invite|members|order|point|share|tabbar|video_class)\//
const routes = Object.keys(import.meta.glob('../src/pages/**/[a-z]*.vue'))
  .map(file => file.slice('../src/'.length, -'.vue'.length))
  .filter(route => renewed.test(route))

async function open(route: string) {
  const server = await createSampleServer()
  // A link to a section of the page.
  const query = [routeQueries[route]?.slice(1), 'st=2'].filter(Boolean).join('&')
  const page = await openPage(`/${route}?${query}`, { edition: 'web', server: server.fetch })
  const settle = async () => {
    for (let i = 0; i < 5; i++) {
      await new Promise(resolve => setTimeout(resolve))
      await vi.dynamicImportSettled()
      await page.settle()
    }
  }
  await settle()
  return { ...page, settle }
}

beforeAll(() => open(routes[0]!), 60_000)

test.each(routes)('%s stays as its user has left it', async route => {
  vi.spyOn(Date, 'now').mockReturnValue(Date.now())
  vi.spyOn(Math, 'random').mockReturnValue(0.5)
  const { root, top, stack, toast, dialog, settle } = await open(route)
  while (top().closeLayer()) await settle()
  for (const control of root.querySelectorAll<HTMLElement>('[role=switch], [role=radio]:last-child')) {
    control.click()
    await settle()
  }
  hideToast()
  const shown = () => [...root.innerHTML.replace(/z-index: \d+/g, '').split(/(?=<)/), ...stack()]
  const before = shown()
  const scrolls = vi.spyOn(Element.prototype, 'scrollTo')
  paymentHeardLate()
  await settle()
  const now = shown()
  const at = now.findIndex((part, i) => part !== before[i])
  expect(now[at]).toBe(before[at])
  expect(now).toHaveLength(before.length)
  expect([toast(), dialog(), scrolls.mock.calls]).toEqual([undefined, undefined, []])
})

test('a page that still loads then asks and shows what it would have', async () => {
  const index = { info: { type: 0 }, types: [{ type: 2, name: '护士资格' }], share: {} }
  const answers: ((answer: unknown) => void)[] = []
  const page = await openPage('/pages/activity/qixi/index?st=2', {
    edition: 'web',
    answers: { 'act/qxi/index': () => new Promise(answer => answers.push(answer)) },
  })
  const scrolls = vi.spyOn(Element.prototype, 'scrollTo')
  paymentHeardLate()
  await page.settle()
  expect(answers).toHaveLength(2)
  for (const answer of answers) answer(index)
  await page.settle()
  await new Promise(resolve => setTimeout(resolve))
  expect([!!page.find('护士资格'), scrolls.mock.calls.length]).toEqual([true, 1])
})
