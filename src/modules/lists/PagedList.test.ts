import { beforeAll, expect, test, vi } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage, type SentRequest } from '../../../tests/openPage'

// Loads the code of the sample page before the tests. On a busy machine, this can take longer than a test may last.
beforeAll(() => import('@/pages/test/samples/List.vue'), 60_000)

const rowsOf = (page: number) => ({
  lists: [1, 2].map(n => ({
    id: 2 * (page - 1) + n,
    title: `第${2 * (page - 1) + n}行`,
    cover: '',
    price: '1',
  })),
  total_page: 3,
})

test('after a lost connection, no row is missing and none appears twice', async () => {
  let offlineAt = 2
  const page = await openPage('/pages/test/test?part=List', {
    answers: {
      'test/rows': ({ fields }: SentRequest) =>
        Number(fields.page) === offlineAt ? 'offline' : rowsOf(Number(fields.page)),
    },
  })
  const rows = () => page.text().match(/第\d+行/g)
  await vi.waitFor(() => expect(page.find('.again')).toBeDefined())
  expect(rows()).toEqual(['第1行', '第2行'])

  offlineAt = 0
  await page.tap('.again')
  await vi.waitFor(() => expect(page.text()).toContain('没有更多了'))
  expect(rows()).toEqual([1, 2, 3, 4, 5, 6].map(n => `第${n}行`))
  expect(page.sent('test/rows').map(({ fields }) => fields.page)).toEqual(['1', '2', '2', '3'])

  await page.tap('第3行')
  await page.tap('第4行')
  expect([...page.root.querySelectorAll('.picked h2')].map(row => row.textContent)).toEqual(['第4行'])
})

test('pulling a list down loads it anew, and a list without rows says that it is empty', async () => {
  let rows = rowsOf(1)
  const page = await openPage('/pages/test/test?part=List', {
    answers: { 'test/rows': () => rows },
  })
  expect(page.text()).toContain('第1行')
  rows = rowsOf(2)
  // Tests load no styles, so the list finds no element that scrolls and takes the window instead. The list can be
  // pulled down only while `scrollTop` is 0, but in tests the window lacks this value.
  Object.assign(window, { scrollTop: 0 })
  for (const [name, clientY] of [
    ['touchstart', 0],
    ['touchmove', 50],
    ['touchmove', 300],
    ['touchend', 300],
  ] as const) {
    const event = new Event(name, { bubbles: true, cancelable: true })
    page
      .find('.van-pull-refresh__track')!
      .dispatchEvent(Object.assign(event, { touches: [{ clientX: 0, clientY }] }))
  }
  await vi.waitFor(() => expect(page.text()).toContain('第3行'))
  expect(page.text()).not.toContain('第1行')

  const empty = await openPage('/pages/index_goods/index_goods', {
    answers: { 'course/index': { lists: [] } },
  })
  expect(empty.text()).toContain('暂无商品')
})

test.each(['/pages/share/share', '/pages/share/share2'])(
  '%s: one tap on a retry button loads both the head of the page and the list',
  async url => {
    const { fetch } = await createSampleServer()
    let isBusy = true
    const page = await openPage(url, {
      server: request => (isBusy ? Response.json({ code: 0, msg: '系统繁忙' }) : fetch(request)),
    })
    isBusy = false
    // Taps only the first retry button: this one tap must load everything that failed, not just the part beside it.
    for (const button of page.root.querySelectorAll('button')) {
      if (button.textContent?.trim() !== '加载失败，点击重试') continue
      button.click()
      break
    }
    await vi.waitFor(() => expect(page.find('没有更多了')).toBeDefined())
    expect(page.text()).not.toContain('加载失败')
  },
)
