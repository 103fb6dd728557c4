/*
 * Opens each page with useless answers from the server and expects no errors, some text and a way
 * out.
 */
import { expect, test } from 'vitest'
import { open, pages, watchErrors } from './openEveryPage'

const errors = watchErrors()

const bare = [null, [], {}].map(data => JSON.stringify({ code: 1, msg: '', data }))

test.each(pages)(
  '$edition $url still shows a text and a way back if the server sends empty answers or error pages',
  async page => {
    for (const state of [...bare, '<h1>Internal Server Error</h1>']) {
      // Each request gets a new `Response`, as a body can be read only once.
      const { root, text } = await open(page, () => new Response(state))
      // Passing `state` as the message makes a failure name the answer that caused it.
      expect(errors, state).toEqual([])
      expect(text().trim(), `${state}: something to read`).not.toBe('')
      expect(!!root.querySelector('[aria-label=返回], nav.bar'), `${state}: a way out`).toBe(true)
    }
  },
)
