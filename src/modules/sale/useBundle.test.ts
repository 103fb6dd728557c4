/*
 * Checks how the course and goods pages sell a product together with add-ons. Both pages go
 * through the same cases, with answers given for the endpoints of both, so a test needn't know
 * which page it has open. The cases cover add-ons that can't be loaded, missing prices,
 * crossed-out old prices, and the choice of add-ons that reaches the checkout route.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../tests/openPage'

const thing = {
  id: 1,
  title: '护考',
  price: '30.00',
  original_price: '50.00',
  type: 1,
  status: 1,
  inventory_num: 9,
}
const spec = { id: 12, title: '新版', name: '新版', price: '20.00', original_price: '20.00', status: 1 }

/**
 * `buy` is the label of the page's button. The other keys are endpoints with their answers, which
 * is why the test takes `buy` out and passes on the rest.
 */
const pages = {
  '/pages/course_purchase/course?id=1': {
    'course/info': { info: thing, composes: [{ ...spec, collocation_status: 1 }] },
    buy: '立即抢',
  },
  '/pages/goods/detail?id=1': { 'product/info': { info: thing, specs: [spec] }, buy: '立即抢购' },
}

test.each(
  Object.entries(pages).flatMap(([url, page]) =>
    [{ code: 401 }, { code: 0, msg: '暂无搭配' }, 'offline', 'silent'].map(answer => ({
      url,
      answer,
      ...page,
    })),
  ),
)('$url: a guest can buy when asking for add-ons gives $answer', async ({ url, answer, buy, ...answers }) => {
  vi.useFakeTimers()
  // `silent` is a request that never settles: buying must not wait for it.
  const addOns = () => (answer === 'silent' ? new Promise(() => {}) : answer)
  const { tap, settle, stack, toast, dialog, find } = await openPage(url, {
    user: null,
    answers: { ...answers, 'course/binding': addOns, 'product/binding': addOns },
  })
  await tap(buy)
  await tap('新版')
  // A failed request for add-ons must not bother a guest: no other page, message or dialog may
  // appear.
  expect([stack(), toast(), dialog()]).toEqual([[url], undefined, undefined])
  await vi.advanceTimersByTimeAsync(5000)
  await settle()
  await tap('确定')
  expect(stack().at(-1)).toContain('/purchase?')
  back()
  await settle()
  // Timers are still faked here; `vi.waitFor` moves them forward itself between its attempts.
  await vi.waitFor(() => expect(find('确定'), 'the sheet is gone').toBeUndefined())
})

test.each([
  ['/pages/course_purchase/course?id=1', '合计:¥0.00'],
  ['/pages/goods/detail?id=1', '合计：￥0.00'],
])('%s: a product without a price costs 0', async (url, sum) => {
  // A price of `null` has to count as 0 in the sum. The expected texts differ because each page
  // has its own colon and currency sign.
  const info = { ...thing, price: null, original_price: null }
  const { text } = await openPage(url, { answers: { 'course/info': { info }, 'product/info': { info } } })
  expect(text()).toContain(sum)
})

test.each([
  ['/pages/course_purchase/course?id=1', '¥50.00 ¥59.90'],
  ['/pages/goods/detail?id=1', '￥50.00 原价：￥59.90'],
])('%s: an old price of 0 isn’t shown, and sums use the price instead', async (url, shown) => {
  // This add-on has no real old price, so its price counts instead: 50.00 + 9.90 = 59.90. It is
  // part of the sum without a tap.
  const lists = [{ id: 5, title: '搭配', price: '9.90', original_price: '0.00' }]
  const oldPrices = async (original_price: string) => {
    const info = { ...thing, original_price, collocation_status: 1 }
    const { root } = await openPage(url, {
      answers: {
        'course/info': { info },
        'product/info': { info },
        'course/binding': { lists },
        'product/binding': { lists },
      },
    })
    return [...root.querySelectorAll('s')].map(({ textContent }) => textContent).join(' ')
  }
  expect(await oldPrices('50.00')).toBe(shown)
  // With the product's old price at 0 too, nothing is left to cross out, not even a sum.
  expect(await oldPrices('0.00')).toBe('')
})

test.each([
  [
    '/pages/course_purchase/course?id=1&pid=9&sce=s',
    '立即抢',
    '/pages/course_purchase/purchase?id=1&type=1&ids=6&pid=9&sce=s',
  ],
  ['/pages/goods/detail?id=1&pid=9&sce=s', '立即抢购', '/pages/goods/purchase?id=1&ids=6&pid=9&sce=s'],
])('%s: an add-on opens at a tap, and is bought only while it is ticked', async (url, buy, checkout) => {
  const info = { ...thing, collocation_status: 1 }
  const lists = [
    { id: 5, title: '网课', price: '9.90', course_id: 105 },
    {
      id: 6,
      title: '图书',
      cover_img: '/6.png',
      subtitle: '口袋大小',
      price: '8.80',
      original_price: '9.90',
      goods_id: 506,
      spec_id: 61,
      spec_name: '大字版',
    },
  ]
  // The answer is read at each request, so changing this variable later lets the retry succeed.
  let addOns: unknown = 'offline'
  const { tap, text, stack, settle, find, root } = await openPage(url, {
    answers: {
      'course/info': { info },
      'product/info': { info },
      'course/binding': () => addOns,
      'product/binding': () => addOns,
    },
  })
  addOns = { lists }
  await tap('加载失败，点击重试')
  expect(text()).toContain('实物商品图书口袋大小大字版￥8.80￥9.90')
  expect(find('img[src="/6.png"]')).toBeDefined()
  // Both add-ons start out ticked. A tap on the box of the first unticks it, which leaves only 6
  // for the checkout.
  await tap('[aria-label=网课]')
  expect(root.querySelectorAll('.van-checkbox__icon--checked')).toHaveLength(1)
  for (const [title, opened] of [
    ['网课', '/pages/course_purchase/course?id=105'],
    ['实物商品图书', '/pages/goods/detail?id=506'],
  ] as const) {
    // A tap on the title opens the add-on's own page, found by `course_id` or `goods_id`, and
    // leaves the ticks alone.
    await tap(title)
    expect(stack().at(-1)).toBe(opened)
    back()
    await settle()
  }
  renewScreen()
  await settle()
  await tap(buy)
  // `ids` holds the add-on's own id, 6, not its `goods_id` 506. The choice has outlasted the
  // visits and `renewScreen`, and `pid` and `sce` are handed on.
  expect(stack()).toEqual([url, checkout])
})
