/*
 * Opens each entry of `pages` on two sample servers that differ only in `numbersAsText`, with time
 * and random numbers frozen so that nothing else changes the markup.
 */
import { test, vi } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { expectSame, markupAtRest, open, pages, stopTime } from './openEveryPage'

test.each(pages)('$edition $url reads the same when numbers come as text', async entry => {
  stopTime()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const screen = async (numbersAsText: boolean) => {
    const { fetch } = await createSampleServer({ numbersAsText })
    return markupAtRest(await open(entry, fetch))
  }
  const numbers = await screen(false)
  expectSame(await screen(true), numbers)
})
