import { expect, test, vi } from 'vitest'
import { openPage } from '../../../tests/openPage'

async function openGuide(name: string) {
  const page = await openPage('/pages/test/test?part=Guides')
  await vi.waitFor(() => expect(page.find(name)).toBeDefined())
  await page.tap(name)
  const picture = () => page.find('.guide img')?.getAttribute('src')
  return { ...page, picture }
}

test.each([
  ['IndexGuide', '/files/static/guide/index', 6, 1],
  ['VipGuide', '/files/static/card/guide', 6, 2],
  ['VideoGuide', '/files/static/guide/video', 5, 3],
])('%s ends with its last picture and can be played again', async (name, path, count, type) => {
  const { tap, picture, sent } = await openGuide(name)
  for (let n = 1; n <= count; n++) {
    expect(picture()).toBe(`${path}${n}.png`)
    expect(sent('home/guide_cache')).toHaveLength(0)
    await tap('.guide img')
  }
  expect(picture()).toBeUndefined()
  expect(sent('home/guide_cache').map(({ fields }) => fields)).toEqual([{ type }])
  await tap(name)
  expect(picture()).toBe(`${path}1.png`)
})

test('a guide without its picture steps aside', async () => {
  const { picture, find, settle, sent } = await openGuide('IndexGuide')
  find('.guide img')!.dispatchEvent(new Event('error'))
  await settle()
  expect(picture()).toBeUndefined()
  expect(sent('home/guide_cache')).toHaveLength(0)
})
