import { expect, test } from 'vitest'
import { origin, page, signIn } from './phone'
import { answerNext } from './server'

const question = {
  id: 9,
  name: '属于药对的是(    )',
  type: 1,
  option: [{ name: 'A', value: 'A', text: '银花  连翘' }],
  answer: 'A',
}
const info = { name: '方剂', chapter_name: '方剂', chapter_id: 1001, exam_num: 1 }

test.each([
  ['vip-subject/detail?course_id=101&chapter_id=1001', 'exam/exams', '.slide'],
  ['vip-subject/examDetail?course_id=101&chapter_id=1001', 'exam/exams', '.slide'],
  ['serch2/serch2', 'search/exams', 'article'],
  ['answerQuestion/downLoadPdf?id=34', 'index/doubt', '.sheet section'],
])('a question shows all its blanks: %s', async (route, path, place) => {
  const answer = { code: 1, data: { info, lists: [question] } }
  await answerNext(path, answer)
  await signIn('web')
  await page.goto(`${origin}/#/pages/${route}`)
  if (place === 'article') {
    // When the search page opened, it asked this path for the name of the question bank, and so used up the answer set
    // above. The search itself needs the answer once more.
    await answerNext(path, answer)
    await page.locator('textarea').fill('药对')
    await page.getByLabel('立即搜索').tap()
  }
  const seen = await page.locator(place).first().innerText()
  expect(seen.replaceAll('\u00a0', ' ')).toMatch(/\( {4}\)[\s\S]*银花 {2}连翘/)
})
