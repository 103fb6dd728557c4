/*
 * Taps adverts and compares what opens with what the server is told about the tap. The first test
 * calls `openAdvert` directly, while the others open a page with prepared answers and tap what it
 * shows. Reports take two ways, which are checked apart: `base/advert_view` carries a slot number,
 * and `part_view` the number of an advert's place.
 */
import { expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { openAdvert } from './adverts'

/**
 * The query string makes the comparison strict: a token or any other parameter added to the
 * address would show.
 */
const outside = 'https://act.example/a?x=1'

test('a tap on an advert is reported, and its address opens unchanged, without the user’s session token', async () => {
  // It starts with an opener, so that `toBeNull` below proves that `openAdvert` has cut this link.
  const own = { opener: window } as unknown as Window
  // The first call gets a window. Later calls get null, which is what browsers return when they
  // block a pop-up.
  const opened = vi.spyOn(window, 'open').mockReturnValueOnce(own).mockReturnValue(null)
  const left = vi.spyOn(location, 'assign').mockImplementation(() => {})
  const app = await openPage('/pages/setting/setting', { pages: emptyPages })
  openAdvert(outside, { slot: 2, ownWindow: true })
  expect([app.opened(), app.sent('base/advert_view')[0]!.fields]).toEqual([outside, { type: 2 }])
  openAdvert('/pages/free/free')
  // An empty address ends `openAdvert` before it reports, so slot 3 adds no second report and the
  // last opened page stays the same.
  openAdvert('', { slot: 3 })
  expect([app.opened(), app.sent('base/advert_view').length]).toEqual(['/pages/free/free', 1])
  // With `own`, only the part after the # counts, and it is opened as a route of the app.
  openAdvert('https://web.example/#/pages/free/more?id=6', { own: true })
  expect(app.top().url).toBe('/pages/free/more?id=6')
  expect(opened).not.toHaveBeenCalled()

  await openPage('/pages/setting/setting', { pages: emptyPages, edition: 'web' })
  openAdvert(outside, { ownWindow: true })
  expect(opened).toHaveBeenCalledWith(outside, '_blank')
  expect(own.opener).toBeNull()
  expect(left).not.toHaveBeenCalled()

  // This time, the browser blocks the new window, so the advert opens in the window of the web page itself.
  openAdvert(outside, { ownWindow: true })
  expect(left).toHaveBeenCalledWith(outside)
})

test('a tap on an advert without a type is reported for the slot that the page asked for', async () => {
  const page = await openPage('/pages/serch/serch', {
    answers: {
      'search/index': { lists: [] },
      'search/search_list': { lists: [{ id: 1, title: '休克' }], more: '0' },
      'base/advert': { lists: [{ image: '/a.png', url: '/pages/free/free' }] },
    },
  })
  await page.type('input', '休克')
  await page.tap('搜索')
  // The page asks with the text '4', but reports the tap with the number 4.
  expect(page.sent('base/advert')[0]!.fields).toEqual({ type: '4' })
  await page.tap('[alt=活动推荐]')
  expect(page.sent('base/advert_view')[0]!.fields).toEqual({ type: 4 })
})

test('each banner opens its own page, and a banner without a link opens nothing', async () => {
  const page = await openPage('/pages/share/share2', {
    answers: {
      'invite/index': {
        banner: ['/pages/free/free', '/pages/goods/detail?id=6', ''].map(url => ({ image: '/a.png', url })),
      },
    },
  })
  const banners = page.root.querySelectorAll<HTMLElement>('.banners button')
  // The banner without a link comes first, while the stack holds only the page itself. After the
  // other one, a leftover page could hide a mistake.
  for (const place of [2, 1]) {
    banners[place]!.click()
    await page.settle()
    expect(page.stack().slice(1)).toEqual(place === 1 ? ['/pages/goods/detail?id=6'] : [])
  }
})

const question = {
  id: 1,
  type: 1,
  name: '首要的措施是',
  answer: 'A',
  option: [{ name: 'A', value: 'A', text: '吸氧' }],
}

test('a question shows the advert of its own slot, though the server also sends the advert for articles', async () => {
  // Both adverts arrive, so the page must choose by `type`: 5 opens, 6 must not.
  const page = await openPage('/pages/analysis_one/analysis_one?id=1', {
    answers: {
      'exam/info': { info: question },
      'base/advert': {
        lists: [5, 6].map(type => ({ type, image: '/a.png', url: `/pages/goods/detail?id=${type}` })),
      },
    },
  })
  await page.tap('吸氧')
  await page.tap('[alt=活动推荐]')
  expect(page.opened()).toBe('/pages/goods/detail?id=5')
})

const own = { url: '/pages/free/free', image: '/a.png' }
const day = { index_name: '公开课', index_url: own.url, button_name: '/a.png', button_url: own.url }

// The third answer holds no advert, so that page shows the first one from `base/advert`. Its empty
// list means that no `part_view` may be sent at all.
test.each([
  ['practice/practice?type=0', 'every/index', { info: day, lists: [question] }, '去解锁', ['2']],
  ['practice/practice_end?id=15', 'every/fruit', { info: day }, '[alt=活动推荐]', ['3']],
  [
    'examination_mock/exam_result?exam_id=7',
    'machine/exam_fruit',
    { info: { score: 72 } },
    '[alt=活动推荐]',
    [],
  ],
])(
  '%s (%s): the page’s own advert opens, and a tap on it is counted if the advert’s place has a number',
  async (route, path, answer, advert, places) => {
    const page = await openPage(`/pages/${route}`, {
      edition: 'web',
      answers: {
        [path]: answer,
        'base/advert': { lists: [own, { ...own, url: '/pages/goods/detail?id=6' }] },
      },
    })
    await page.tap(advert)
    expect(page.opened()).toBe(own.url)
    expect(page.sent('part_view').map(({ fields }) => fields.type)).toEqual(places)
  },
)

test('the pop-up advert of the home page can be closed', async () => {
  vi.useFakeTimers()
  const page = await openPage('/pages/index/index', {
    answers: {
      'home/other': { info: { guide_status: 1 } },
      'index/index': { info: { id: 1, index_img: '/a.png', index_type: 0 } },
    },
  })
  // A closed pop-up stays in the document, so the test looks for a hidden element around the
  // picture instead of a missing picture.
  const isOpen = () => !page.find('[alt=活动推荐]')!.closest('[style*="display: none"]')
  expect(isOpen()).toBe(true)
  await page.tap('[aria-label=关闭]')
  await vi.advanceTimersByTimeAsync(500)
  expect(isOpen()).toBe(false)
})
