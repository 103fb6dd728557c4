/*
 * Taps through guides on a sample page and compares what shows with the pictures' own words and
 * the requests sent. `openGuide` opens one guide and adds a reader for its current picture, which
 * the tests follow from tap to tap. `guide_cache` is sent once the last picture is tapped, but not
 * after a failed load.
 */
import { expect, test } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { guidePictures } from '../../../server/data/guidePictures'
import { openPage } from '../../../tests/openPage'

async function openGuide(name: string) {
  await import('../../pages/test/samples/Guides.vue')
  const page = await openPage('/pages/test/test?part=Guides')
  await page.tap(name)
  // Looks at the page anew at each call, so it follows the guide from picture to picture and gives
  // undefined once the guide is gone.
  const picture = () => page.find('.guide img')?.getAttribute('src')
  return { ...page, picture }
}

/** The words that are drawn into the guide's picture at this address. */
function wordsOf(address: string) {
  // If no picture's path ends the address, destructuring undefined throws, which fails the test.
  const { svg } = guidePictures.find(({ path }) => address.endsWith(path))!
  return Array.from(svg.matchAll(/>([^<]+)<\/text>/g), ([, words]) => words)
}

test.each([
  ['IndexGuide', '/files/static/guide/index', 6, 1],
  ['VipGuide', '/files/static/card/guide', 6, 2],
  ['VideoGuide', '/files/static/guide/video', 5, 3],
])('%s has texts for screen readers, ends and can be opened again', async (name, path, count, type) => {
  const { tap, picture, sent, find } = await openGuide(name)
  for (let n = 1; n <= count; n++) {
    expect(picture()).toBe(`${path}${n}.png`)
    const heard = find('.guide button img')!.getAttribute('alt')
    expect(heard).toContain(`第${n}步，共${count}步`)
    for (const words of wordsOf(`${path}${n}.png`)) expect(heard).toContain(words)
    // Checked before each tap, also on the last picture: the request may come from the final tap
    // alone.
    expect(sent('home/guide_cache')).toHaveLength(0)
    await tap('.guide img')
  }
  expect(picture()).toBeUndefined()
  expect(sent('home/guide_cache').map(({ fields }) => fields)).toEqual([{ type }])
  await tap(name)
  expect(picture()).toBe(`${path}1.png`)
})

test('a tap does not skip a picture that is still loading', async () => {
  const { picture, find, tap } = await openGuide('IndexGuide')
  // An own property hides the getter that the image inherits, so the guide sees a picture that
  // hasn't finished.
  Object.defineProperty(find('.guide img')!, 'complete', { value: false })
  await tap('.guide img')
  expect(picture()).toContain('index1.png')
})

test('a guide takes the focus once its picture is loaded; the back key closes it, but not its page', async () => {
  const { picture, find, settle } = await openGuide('VipGuide')
  find('.guide img')!.dispatchEvent(new Event('load'))
  await settle()
  expect(document.activeElement).toBe(find('.guide'))
  expect(pressBack()).toBe(true)
  await settle()
  expect(picture()).toBeUndefined()
})

test('a guide closes if its picture can’t be loaded, and can be opened again', async () => {
  const { picture, find, settle, sent, tap } = await openGuide('IndexGuide')
  find('.guide img')!.dispatchEvent(new Event('error'))
  await settle()
  expect(picture()).toBeUndefined()
  expect(sent('home/guide_cache')).toHaveLength(0)
  await tap('IndexGuide')
  expect(picture()).toContain('index1.png')
})
