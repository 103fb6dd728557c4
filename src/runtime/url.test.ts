/*
 * Checks how links lose the user's session and how parameters survive being written and read.
 */
import { expect, test } from 'vitest'
import { buildUrl, parseQuery, withoutSession } from './url'

const course = '/pages/course_purchase/course?'
const practice = '/pages/practice/practice?'

// In the third link, `id=7` stands two places after `code`, where this page's links carry the
// user's id. In the fourth, `id=15` directly follows `code`, so it belongs to the page.
test.each([
  [`${course}code=qaduT&id=105`, `${course}id=105`],
  [`${course}sce=x?&code=qaduT&nickname=x&avatar=/a.png&id=105&type=1`, `${course}sce=x&id=105&type=1`],
  [`#${practice}type=0&code=qaduT&avatar=/a.png&id=7`, `#${practice}type=0`],
  [`${practice}code=qaduT&id=15`, `${practice}id=15`],
  [`${practice}id=15&code=071`, `${practice}id=15&code=071`],
])('from %s, only the session and the user’s data are removed', (url, expected) => {
  expect(withoutSession(url)).toBe(expected)
})

test('buildUrl leaves out missing values, and parseQuery reads the texts in its links back unchanged', () => {
  const query = { id: 7, sid: undefined, name: '营养 & 代谢?100%#1=a', sce: null }
  const url = buildUrl('./detail', query)
  expect(parseQuery(url.slice('./detail?'.length))).toEqual({ id: '7', name: query.name })
})
