/*
 * Tests the picture viewer, from the link that lists its pictures to saving them. `openPictures`
 * writes such a link and `picturesIn` reads it back, so the first test checks them as a pair. The
 * others open the viewer itself and check who may see the pictures, when the menu for saving
 * appears, which picture is saved and how taps, swipes and long presses are told apart.
 */
import { expect, test, vi } from 'vitest'
import { openPictures } from '@/modules/agreements/openPictures'
import { endSession } from '@/request/session'
import { back, push } from '@/runtime/stack'
import { storage } from '@/runtime/storage'
import { emptyPages, openPage } from '../../../tests/openPage'
import { picturesIn } from './picturesIn'

/**
 * Both addresses contain characters that have a meaning in a link, such as `?`, `&`, `%` and `#`,
 * so they survive only if the list is written and read with care.
 */
const addresses = ['https://pictures/a.png?x=1&y=100%25', '/b#2.png']

test('finds the pictures of a link, whether their list is encoded or not', async () => {
  const { top, stack } = await openPage('/pages/contract/contract_detail', {
    edition: 'web',
    pages: emptyPages,
  })
  openPictures(...addresses, '')
  expect(picturesIn(top())).toEqual(addresses)
  openPictures('', undefined)
  // Without a single address, nothing is opened: the stack still holds the contract page and the
  // viewer from the call before.
  expect(stack()).toHaveLength(2)

  const joined = async (list: string) => {
    const page = await openPage(`/pages/showimg/showimg?imgs=${list}&current=0`, {
      edition: 'web',
      pages: emptyPages,
    })
    return picturesIn(page.top())
  }
  // The unencoded list contains `?` and `&`, so `picturesIn` reads it from the whole link. The
  // encoded list in the next line comes from the query instead.
  expect(await joined(JSON.stringify(addresses))).toEqual(addresses)
  expect(await joined(encodeURIComponent(JSON.stringify(addresses)))).toEqual(addresses)
  // A list without its end can't be parsed, `{}` is not an array, and `[null,1]` holds no text.
  // Each gives an empty list instead of an error.
  for (const nonsense of ['', '["/a.png"', '{}', '[null,1]']) expect(await joined(nonsense)).toEqual([])
})

test('after a log-out, the pictures are hidden, also from the next user', async () => {
  const page = await openPage('/pages/showimg/showimg?imgs=["/a.png"]&current=0', { edition: 'web' })
  const shown = () => page.root.querySelector('.slides img')?.getAttribute('src')
  expect(shown()).toBe('/a.png')
  for (const [user, text] of [
    [undefined, '登录后查看'],
    [{ id: 8, token: 'next' }, '图片不存在'],
  ] as const) {
    push('/pages/setting/about_us')
    // The session ends while another page covers the viewer, so the viewer has to notice the
    // change when the user comes back.
    endSession()
    if (user) storage.set('user', user)
    back()
    await page.settle()
    expect(shown()).toBeUndefined()
    expect(page.text()).toContain(text)
  }
})

test('a long press offers to save a picture, except in WeChat, which has its own menu', async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get')
  for (const [browser, choices] of [
    ['Safari', 2],
    ['MicroMessenger/8.0', 0],
  ] as const) {
    agent.mockReturnValue(browser)
    const page = await openPage('/pages/showimg/showimg?imgs=["/a.png"]&current=0', { edition: 'web' })
    page.find('.viewer')!.dispatchEvent(new Event('contextmenu'))
    await page.settle()
    expect(page.root.querySelectorAll('.menu button')).toHaveLength(choices)
    page.top().closeLayer()
    await page.settle()
    await page.tap('[aria-label=返回]')
    expect(page.stack()).toEqual(['/pages/index/index'])

    // The picture preview in a question follows the same rule as the viewer, so it is checked in
    // both browsers too.
    const question = { id: 1, name: '题干', type: 1, option: [], iv_type: 1, img_video: '/b.png' }
    const preview = await openPage('/pages/analysis_one/analysis_one?id=1', {
      edition: 'web',
      answers: { 'exam/info': { info: question } },
    })
    await preview.tap('查看图片')
    preview.find('.van-image-preview')!.dispatchEvent(new Event('contextmenu'))
    await preview.settle()
    expect(preview.root.querySelectorAll('.menu button')).toHaveLength(choices)
  }
  agent.mockRestore()
})

test('the tapped picture is shown first, and the picture on screen is the one that is saved', async () => {
  // Gives each element the same box of 390 by 800, so that code measuring the slides gets a real
  // width.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 390, 800))
  const savePicture = vi.fn(async (_: string) => true)
  window.phoneHost = { savePicture }
  const all = ['/a.png', '/b.png', '/c.png', '/d.png']
  // `current` counts from 0, so 3 is the fourth picture, `/d.png`.
  const page = await openPage(`/pages/showimg/showimg?imgs=${JSON.stringify(all)}&current=3`)
  page.find('.slides img[src="/d.png"]')!.dispatchEvent(new Event('error'))
  await page.settle()
  expect(page.text()).toContain('图片加载失败')
  const save = async (choice: string) => {
    page.find('.viewer')!.dispatchEvent(new Event('contextmenu'))
    await page.settle()
    await page.tap(choice)
    // `splice(0)` also empties the record of calls, so each result holds only the pictures of that
    // one save. `new URL` throws on a relative address, so the app must be given full ones.
    return savePicture.mock.calls.splice(0).map(([address]) => new URL(address).pathname)
  }
  expect(await save('保存图片')).toEqual(['/d.png'])
  expect(await save('保存全部图片')).toEqual(all)
  await page.tap('.strip img[src="/b.png"]')
  // The strip moves the slides, and the second picture becomes the current one only after a while.
  // Saving too early could take the wrong one.
  await vi.waitFor(() => expect(page.find('[aria-label=图片2][aria-current=true]')).toBeDefined())
  expect(await save('保存图片')).toEqual(['/b.png'])
  const picture = page.find('.slides img[src="/b.png"]')!
  picture.dispatchEvent(new Event('load'))
  await page.settle()
  expect(picture.parentElement!.textContent, 'nothing stands in its place').toBe('')
  delete window.phoneHost

  // Some browsers send no `contextmenu` event, so the page itself measures how long a press lasts. The click that ends
  // a long press does nothing. Only the next click closes the menu.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Each event lies 20 pixels to the right of the one before, which makes the second row a swipe.
  // In the first row, the press ends before the 500 ms have passed.
  for (const events of [
    ['pointerdown', 'pointerup', 'click'],
    ['pointerdown', 'pointermove'],
  ]) {
    for (const [i, event] of events.entries())
      page
        .find('[aria-label=图片3]')!
        .dispatchEvent(new MouseEvent(event, { bubbles: true, clientX: 20 * i }))
    vi.advanceTimersByTime(500)
    await page.settle()
    expect(page.find('保存图片'), 'after a short tap or a swipe').toBeUndefined()
  }
  page.find('.viewer')!.dispatchEvent(new MouseEvent('pointerdown'))
  vi.advanceTimersByTime(500)
  await page.settle()
  expect(page.find('保存图片')).toBeDefined()
  for (let i = 0; i < 2; i++) await page.tap('.viewer')
  expect(page.stack()).toHaveLength(1)
  // With the menu closed, a tap leaves the viewer. No other page is on the stack, so the start
  // page takes its place.
  await page.tap('.viewer')
  expect(page.stack()).toEqual(['/pages/index/index'])
})
