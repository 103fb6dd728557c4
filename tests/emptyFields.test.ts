import { expect, test } from 'vitest'
import { textFields } from '@/utils/numbers'
import { createSampleServer } from '../server/sampleServer'
import { open, watchErrors, webPages } from './openEveryPage'

const errors = watchErrors()

/** Whether a field holds the price before a discount. The server sends 0 if there is no discount. */
const isOldPrice = (name: string) => /^(origin\w*_price|line_price)$/.test(name)

/** Whether a field holds a text, a shipping cost or a count. The server may leave these empty. */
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
  // Removes the tags around currency signs. Otherwise `broken` would report each sign as one without a price behind it.
  const shown = root.innerHTML.replace(/<\/?(i|small)\b[^>]*>/g, '')
  expect(shown.match(broken)?.[0]).toBeUndefined()
  for (const { textContent } of root.querySelectorAll('s, del')) expect(textContent).toMatch(/[1-9]/)
  expect(errors).toEqual([])
})
