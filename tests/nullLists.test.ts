import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../server/sampleServer'
import { open, webPages } from './openEveryPage'

/** Every list in an answer, in the place of which the server may send `empty`. */
function emptied(value: unknown, empty: unknown): unknown {
  if (Array.isArray(value)) return empty
  if (typeof value !== 'object' || !value) return value
  return Object.fromEntries(Object.entries(value).map(([key, field]) => [key, emptied(field, empty)]))
}

test.each(webPages)('$url takes null for an empty list', async entry => {
  const errors: unknown[] = []
  vi.spyOn(console, 'error').mockImplementation(error => errors.push(error))
  /** What tells of a page that couldn't read its answers. */
  const problems = async (empty: unknown) => {
    errors.length = 0
    const { fetch } = await createSampleServer()
    const { root, text } = await open(entry, async request => {
      const { data, ...envelope } = await (await fetch(request)).json()
      return Response.json({ ...envelope, data: Array.isArray(data) ? data : emptied(data, empty) })
    })
    const isWaiting = !!root.querySelector('[data-covered], .van-loading')
    return { errors: errors.map(String), isWaiting, hasFailed: text().includes('加载失败') }
  }
  const found = await problems(null)
  // Some have nothing to show without their lists.
  if (found.errors.length || found.isWaiting || found.hasFailed) expect(found).toEqual(await problems([]))
})
