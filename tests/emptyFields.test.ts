import { expect, test } from 'vitest'
import { textFields } from '@/utils/numbers'
import { createSampleServer } from '../server/sampleServer'
import { open, watchErrors, webPages } from './openEveryPage'

const errors = watchErrors()

/** Fields for the price before a discount. 0 means that there is none. */
const isOldPrice = (name: string) => /^(origin\w*_price|line_price)$/.test(name)

/** Fields that the server may leave empty: texts, shipping costs and counts. */
const mayBeMissing = (name: string) =>
  textFields.has(name) || /^(freight_\w+|(?!day_num|discount_)\w+_(num|rate))$/.test(name)

const broken = /.{0,60}(undefined|NaN|\bnull\b|[^"]\[object|[￥¥]\s*(<(?!input)|元)).{0,30}/

test.each(webPages)('$url shows nothing in place of a text, price or count that is missing', async entry => {
  const { fetch } = await createSampleServer()
  const { root } = await open(entry, async request => {
    const answer = await (await fetch(request)).text()
    const isRecord = answer.startsWith('{')
    const emptied = (name: string, value: unknown) =>
      isOldPrice(name) ? '0.00' : mayBeMissing(name) ? null : value
    return new Response(isRecord ? JSON.stringify(JSON.parse(answer), emptied) : answer)
  })
  // Currency signs stand in small elements of their own. Without those, `broken` finds a sign that no price follows.
  const shown = root.innerHTML.replace(/<\/?(i|small)\b[^>]*>/g, '')
  expect(shown.match(broken)?.[0]).toBeUndefined()
  for (const { textContent } of root.querySelectorAll('s, del')) expect(textContent).toMatch(/[1-9]/)
  expect(errors).toEqual([])
})
