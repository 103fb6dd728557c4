import { test, vi } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { expectSame, markup, open, pages, settleAll, stopTime } from './openEveryPage'

test.each(pages)('$edition $url reads the same when numbers come as text', async entry => {
  stopTime()
  // However busy the machine is, both have come equally far.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const screen = async (numbersAsText: boolean) => {
    const { fetch } = await createSampleServer({ numbersAsText })
    const page = await open(entry, fetch)
    await vi.advanceTimersByTimeAsync(500)
    await settleAll(page)
    return markup(page)
  }
  const numbers = await screen(false)
  expectSame(await screen(true), numbers)
})
