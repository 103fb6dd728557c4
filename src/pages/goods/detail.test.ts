/*
 * Checks the product page from the choice of a spec, combo or add-ons to the address of the
 * purchase page. `open` supplies the product and answers requests for add-ons from `addOns`, so
 * each total can be worked out from the tables below. Other tests cover products that can't be
 * bought, the handover to the app and the video in the banner.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

const info = {
  title: '掌中宝',
  price: '30.00',
  original_price: '50.00',
  cover_img: '/own.png',
  sale_num: '3',
  virtual_sale_num: 4,
  evaluation_num: 3,
  content: '<p>口袋大小</p>',
  status: '1',
  inventory_num: '9',
}

/**
 * Both prices are equal, so an add-on raises the total and the original total by the same amount.
 */
const addOn = (id: number, price: string) => ({
  id,
  title: `搭配${id}`,
  price,
  original_price: price,
  goods_id: '0',
  course_id: '7',
})

/**
 * Each spec is a case of its own: 20 can't be chosen, 21 has its own price, stock and picture, and
 * 22 has zeros, for which the page shows the price and stock of the product.
 */
const specs = [
  { id: 20, name: '旧版', price: '1.00', inventory_num: 0, status: '0' },
  { id: 21, name: '新版', price: '35.00', inventory_num: 5, status: '1', cover_img: '/new.png' },
  { id: 22, name: '大字版', price: '0.00', inventory_num: 0, status: '1' },
]
const composes = [
  { id: 31, title: '两本装', price: '55.00', original_price: '90.00', cover_img: '' },
  { id: 32, title: '三本装', price: '80.00', original_price: '120.00', cover_img: '' },
]

/** Which add-ons are offered, by id: with the product itself (11), with one of its specs (21) and with a combo (31). */
const addOns: Record<string, unknown[]> = {
  11: [addOn(1, '5.00'), addOn(2, '6.00')],
  21: [addOn(3, '7.00')],
  31: [addOn(4, '8.00')],
}

/**
 * A request with a `spec_id` is answered for that spec, any other for its `id`, which may be a
 * product or a combo. An id that is not in `addOns` gets an empty list. The caller's answers come
 * last and so replace these.
 */
const open = (product: Record<string, unknown>, options: PageOptions = {}) =>
  openPage('/pages/goods/detail?id=11&sce=x', {
    ...options,
    answers: {
      'product/info': { info, ...product },
      'product/binding': ({ fields }: SentRequest) => ({ lists: addOns[fields.spec_id ?? fields.id] ?? [] }),
      ...options.answers,
    },
  })

test('a chosen spec comes with its own add-ons or, if it has none, with those of the product', async () => {
  const { tap, text, toast, root, stack, find, settle, sent } = await open({ specs, composes })
  expect(sent('product/info')[0]!.fields).toEqual({ id: '11' })
  // The product and both add-ons, all ticked at first: 30 + 5 + 6 = 41, and 50 + 5 + 6 = 61 before
  // the discount.
  expect(text()).toContain('共3件 原价：￥61.00 合计：￥41.00')
  expect(text()).toContain('口袋大小')
  await tap('[aria-label=搭配1]')
  expect(text()).toContain('共2件 原价：￥56.00 合计：￥36.00')

  await tap('立即抢购')
  // The spec that can't be chosen moves from first place to last.
  expect([...root.querySelectorAll('.chips button')].map(chip => chip.textContent?.trim())).toEqual([
    '新版',
    '大字版',
    '旧版',
  ])
  // This tap must choose nothing, so confirming still asks for a spec.
  await tap('旧版')
  await tap('确定')
  expect(toast()).toBe('请选择规格！')

  await tap('新版')
  expect(find('.chips [aria-pressed=true]')?.textContent?.trim()).toBe('新版')
  expect(text()).toContain('￥35.00 剩余库存：5')
  expect(find('.sheet img')).toHaveProperty('src', expect.stringContaining('/new.png'))
  // The total always uses the product's own price, whichever spec is chosen.
  expect(text()).toContain('共2件 原价：￥57.00 合计：￥37.00')
  await tap('大字版')
  // Spec 22 has no add-ons, so those of the product return, and add-on 1 is ticked again although
  // the user had unticked it: 30 + 5 + 6 = 41.
  expect(text()).toContain('￥30.00 剩余库存：9')
  expect(text()).toContain('共3件 原价：￥61.00 合计：￥41.00')
  // A renewal loads the product again. The chosen spec is found again by its id and the add-ons
  // stay as they are, so the order below still names spec 22 and both add-ons.
  renewScreen()
  await settle()
  await tap('确定')
  expect(stack().at(-1)).toBe('/pages/goods/purchase?id=11&ids=1,2&spec_id=22&pid=&sce=x')
})

// In each row the second choice must win. Spec 22 falls back on the product's add-ons 1 and 2,
// while combo 31 has its own add-on 4.
test.each([
  ['specs', { specs }, '新版', 21, '大字版', 22, 'id=11&ids=1,2&spec_id=22&'],
  ['combos', { composes }, '三本装', 32, '两本装', 31, 'id=31&ids=4&'],
])(
  'nothing is bought before the add-ons of the last choice are there: %s',
  async (_, product, first, firstId, last, lastId, bought) => {
    // Keeps the function that releases each answer under the id asked for, so the test decides the
    // order in which they arrive.
    const answers: Record<string, () => void> = {}
    const { tap, text, settle, stack } = await open(product, {
      answers: {
        'product/binding': ({ fields: { id, spec_id = id } }: SentRequest) =>
          new Promise(resolve => (answers[spec_id] = () => resolve({ lists: addOns[spec_id] ?? [] }))),
      },
    })
    answers[11]!()
    await settle()
    await tap('立即抢购')
    await tap(first)
    await tap(last)
    // The answer for the abandoned choice arrives while the last one is still open. It must
    // neither fill the list nor unlock the button.
    answers[firstId]!()
    await settle()
    // The button is found by its class here and by its text only once the add-ons have arrived. A
    // stack of one page shows that the tap led nowhere.
    await tap('.sheet .van-button')
    expect(stack()).toHaveLength(1)
    expect(text()).toContain('共1件')
    answers[lastId]!()
    await settle()
    await tap('确定')
    expect(stack().at(-1)).toContain(bought)
  },
)

test('a chosen combo is bought in place of the product', async () => {
  const reviews = [{ avatar: '', nickname: '小雨点', content: '好' }]
  const labels = [{ label_name: '实用', num: 12 }]
  const { tap, text, stack, root, settle } = await open({ specs: [], composes, evaluations: reviews, labels })
  expect(text()).toContain('实用(12)小雨点好')
  await tap('已购评价(3)')
  expect(stack().at(-1)).toBe('/pages/goods/evaluation?id=11&type=1')
  back()
  await settle()
  await tap('立即抢购')
  await tap('两本装')
  // Combo 31 with add-on 4 costs 55 + 8 = 63, or 90 + 8 = 98 before the discount. The product's 30
  // yuan is not part of it.
  expect(text()).toContain('共2件 原价：￥98.00 合计：￥63.00')
  // Unlike a spec, a combo without add-ons doesn't fall back on those of the product, so one piece
  // remains.
  await tap('三本装')
  expect(text()).toContain('共1件 原价：￥120.00 合计：￥80.00')
  expect(root.querySelector('.chips [aria-pressed=true]')?.textContent?.trim()).toBe('三本装')
  expect(root.querySelector('.card .price')?.textContent).toBe('￥80.00￥120.00')
  await tap('确定')
  // The combo's id takes the place of the product's, and no `spec_id` is sent.
  expect(stack().at(-1)).toBe('/pages/goods/purchase?id=32&ids=&pid=&sce=x')
})

// When combos exist, the first tap opens the sheet, and confirming without a choice buys the
// product with its own add-ons.
test.each([
  ['without combos', { composes: [] }, ['立即抢购']],
  ['without a choice of combo', { composes }, ['立即抢购', '确定']],
])('the product itself is bought, not a combo: %s', async (_, product, taps) => {
  const { tap, stack } = await open(product)
  for (const text of taps) await tap(text)
  expect(stack().at(-1)).toBe('/pages/goods/purchase?id=11&ids=1,2&pid=&sce=x')
})

test.each([
  ['已下架', { status: '0' }],
  ['无库存', { inventory_num: '0' }],
])('a product that is "%s" can’t be bought', async (label, state) => {
  const { root, text } = await open({ info: { ...info, ...state } })
  expect(text()).not.toContain('立即抢购')
  const button = root.querySelector<HTMLButtonElement>('footer button')!
  expect([button.textContent, button.disabled]).toEqual([label, true])
})

test('inside the app, the product is bought on the app’s own page', async () => {
  const { tap, posted } = await open({ specs }, { edition: 'web', insideApp: true })
  await tap('立即抢购')
  // `data` is a JSON string, in which the id stays text as it came from the query.
  expect(posted()).toEqual([{ title: '活动内跳转购买', data: '{"type":2,"id":"11","sce":"x"}' }])
})

test('a product’s video stops when the user swipes to the pictures or leaves the page', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Gives every element a width of 390 px, against which the swipe can measure the finger's way.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 390, 390))
  const pause = vi.spyOn(HTMLMediaElement.prototype, 'pause')
  const banner = ['/1.png', '/2.png']
  const { settle, root, text } = await open({
    info: { ...info, video_url: '/a.mp4', banner, newest: ['小雨点购买了掌中宝'] },
  })
  expect([...root.querySelectorAll('img.slide')].map(picture => picture.getAttribute('src'))).toEqual(banner)
  expect(root.querySelector('video[src="/a.mp4"][poster="/own.png"]')).toBeTruthy()
  vi.advanceTimersByTime(2000)
  await settle()
  expect(text()).toContain('小雨点购买了掌中宝')
  // Forgets earlier pauses, so that only one caused by the swipe counts. The same is done again
  // before leaving the page.
  pause.mockClear()
  const film = root.querySelector('.van-swipe__track')!
  // The finger moves 200 px to the left, more than half of the 390 px, which turns the banner from
  // the video to the first picture.
  for (const [type, clientX] of [
    ['touchstart', 300],
    ['touchmove', 100],
    ['touchend', 100],
  ] as const)
    film.dispatchEvent(Object.assign(new Event(type), { touches: [{ clientX, clientY: 0 }] }))
  await settle()
  expect(pause, 'nor does it go on behind the pictures').toHaveBeenCalled()
  pause.mockClear()
  push('/pages/cart/cart')
  await settle()
  expect(pause).toHaveBeenCalled()
})
