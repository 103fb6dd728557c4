/*
 * Checks that pictures show their words in full, that lines break in sensible places, and that
 * pictures shipped with the app exist on disk.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { courses } from './data/courses'
import { goods } from './data/goods'
import { wrap } from './lettering'
import { comesWithBuild, drawPicture, wordsIn } from './pictures'
import { answerers } from './respond'
import { createSampleServer } from './sampleServer'

test('the covers of courses and goods show their whole text, within the square to which lists crop them', () => {
  const covers = [...courses, ...goods].map(({ cover_img }) => cover_img)
  for (const cover of covers) {
    const words = wordsIn(cover)
    const svg = drawPicture('course', words)
    const lines = [...svg.matchAll(/<text[^>]*>([^<]*)/g)].map(([, line]) => line!)
    expect(lines.join('')).toBe(words.replace(/\s/g, ''))
    const size = Number(svg.match(/font-size="([\d.]+)"/)![1])
    const widest = Math.max(...lines.map(line => line.replace(/[ -~]/g, '').length))
    // Only characters outside ASCII are counted, as these take the full type size. Seven of them
    // at size 40 just fit into 280.
    expect(size * widest, words).toBeLessThanOrEqual(280)
    expect(size, words).toBeGreaterThan(24)
  }
})

test.each([
  ['历年真题纸质卷十套', 6, ['历年真题', '纸质卷十套']],
  ['内科护理学（第7版）', 6, ['内科护理学', '（第7版）']],
  ['每天30分钟，也能学', 5, ['每天', '30分钟，', '也能学']],
])('lines break between words: %s', (text, width, lines) => {
  expect(wrap(text, width)).toEqual(lines)
})

test("each picture whose path stands in the app's code comes with its build (`npm run art` renders them)", async () => {
  // Must come first: it makes sure that the paths are registered in `answerers`.
  await createSampleServer()
  const named = [...answerers.keys()].filter(comesWithBuild)
  // Without this, an empty list would let the next check pass.
  expect(named).toContain('files/static/national/share.png')
  expect(named.filter(path => !existsSync(`public/${path}`))).toEqual([])
})
