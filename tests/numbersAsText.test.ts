import { test } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { expectSame, markup, open, pages, stopTime } from './openEveryPage'

test.each(pages)('$edition $url reads the same when numbers come as text', async page => {
  stopTime()
  const screen = async (numbersAsText: boolean) => {
    const server = await createSampleServer({ numbersAsText })
    return markup(await open(page, server.fetch))
  }
  const numbers = await screen(false)
  expectSame(await screen(true), numbers)
})
