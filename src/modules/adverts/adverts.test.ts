import { expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { openAdvert } from './adverts'

const outside = 'https://act.example/a?x=1'

test('an advert is reported first and opened as it is, without the session', async () => {
  const own = { opener: window } as unknown as Window
  const opened = vi.spyOn(window, 'open').mockReturnValueOnce(own).mockReturnValue(null)
  const left = vi.spyOn(location, 'assign').mockImplementation(() => {})
  const app = await openPage('/pages/setting/setting', { pages: emptyPages })
  openAdvert(outside, { slot: 2, ownWindow: true })
  expect([app.opened(), app.sent('base/advert_view')[0]!.fields]).toEqual([outside, { type: 2 }])
  openAdvert('/pages/free/free')
  expect(app.top().url).toBe('/pages/free/free')
  expect(opened).not.toHaveBeenCalled()

  await openPage('/pages/setting/setting', { pages: emptyPages, edition: 'web' })
  openAdvert(outside, { ownWindow: true })
  expect(opened).toHaveBeenCalledWith(outside, '_blank')
  expect(own.opener).toBeNull()
  expect(left).not.toHaveBeenCalled()

  // This browser opens no windows.
  openAdvert(outside, { ownWindow: true })
  expect(left).toHaveBeenCalledWith(outside)
})

test('an advert without a type belongs to the slot that was asked for', async () => {
  const page = await openPage('/pages/serch/serch', {
    answers: {
      'search/index': { lists: [] },
      'search/search_list': { lists: [{ id: 1, title: '休克' }], more: '0' },
      'base/advert': { lists: [{ image: '/a.png', url: '/pages/free/free' }] },
    },
  })
  await page.type('input', '休克')
  await page.tap('搜索')
  await page.tap('[alt=活动推荐]')
  expect(page.sent('base/advert_view')[0]!.fields).toEqual({ type: 4 })
})
