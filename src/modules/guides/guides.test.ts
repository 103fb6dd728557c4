import { expect, test } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { openPage } from '../../../tests/openPage'

async function openGuide(name: string) {
  await import('../../pages/test/samples/Guides.vue')
  const page = await openPage('/pages/test/test?part=Guides')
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

test('a picture that has not arrived yet is not skipped', async () => {
  const { picture, find, tap } = await openGuide('IndexGuide')
  Object.defineProperty(find('.guide img')!, 'complete', { value: false })
  await tap('.guide img')
  expect(picture()).toContain('index1.png')
})

test('the back key closes a guide and leaves its page open', async () => {
  const { picture, find, settle } = await openGuide('VipGuide')
  find('.guide img')!.dispatchEvent(new Event('load'))
  await settle()
  expect(pressBack()).toBe(true)
  await settle()
  expect(picture()).toBeUndefined()
})

test('a guide without its picture steps aside, and can be asked for again', async () => {
  const { picture, find, settle, sent, tap } = await openGuide('IndexGuide')
  find('.guide img')!.dispatchEvent(new Event('error'))
  await settle()
  expect(picture()).toBeUndefined()
  expect(sent('home/guide_cache')).toHaveLength(0)
  await tap('IndexGuide')
  expect(picture()).toContain('index1.png')
})
