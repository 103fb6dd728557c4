import { test, vi } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { expectSame, markupAtRest, open, settleAll, stopTime, webPages } from './openEveryPage'

/**
 * Pages that don't report a failed request. They show what they already have, and load the rest when a tap needs it.
 */
const withoutWord = ['pages/me/edit_user_info', 'pages/record/empty']

test.each(webPages)('one tap brings back all that $url could not load', async entry => {
  stopTime()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { fetch } = await createSampleServer()
  const whole = await markupAtRest(await open(entry, fetch))
  let isOnline = false
  const server = await createSampleServer()
  const page = await open(entry, request => {
    if (!isOnline) throw new TypeError('Failed to fetch')
    return server.fetch(request)
  })
  isOnline = true
  page.dialog()?.answer('ok')
  const again = page.find('加载失败，点击重试')
  if (!again && withoutWord.includes(entry.route)) return
  again?.click()
  await settleAll(page)
  expectSame(await markupAtRest(page), whole)
})
