import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { expectSame, markupAtRest, open, stopTime, watchErrors, webPages } from './openEveryPage'

const errors = watchErrors()

type Write = (list: unknown[]) => unknown

/** A copy of a server's answer in which each list is replaced by what `write` makes of it. */
function rewritten(value: unknown, write: Write): unknown {
  if (Array.isArray(value)) return write(value.map(item => rewritten(item, write)))
  if (typeof value !== 'object' || !value) return value
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, rewritten(field, write)]))
}

/** Turns a list into an object with the keys 2, 3, … as a server may do after removing the first rows. */
const keyed: Write = list => Object.fromEntries(list.map((item, i) => [i + 2, item]))

test.each(webPages)('$url reads lists however the server sends them', async entry => {
  stopTime()
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const screen = async (write: Write) => {
    const { fetch } = await createSampleServer()
    const page = await open(entry, async request => {
      const answer = await (await fetch(request)).text()
      if (!answer.startsWith('{')) return new Response(answer)
      const { data, ...envelope } = JSON.parse(answer)
      return Response.json({ ...envelope, data: Array.isArray(data) ? data : rewritten(data, write) })
    })
    return markupAtRest(page)
  }
  expectSame(await screen(keyed), await screen(list => list))
  expectSame(await screen(() => ''), await screen(() => []))
  expect(errors).toEqual([])
})
