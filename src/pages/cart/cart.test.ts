import { beforeEach, expect, test, vi } from 'vitest'
import { cartChange } from '@/modules/mall/cart'
import { back } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

const line = (id: number, rest = {}) => ({
  id,
  points_id: 800 + id,
  title: `商品${id}`,
  cover_img: '',
  score: '100',
  price: '2.50',
  original_price: '9.90',
  num: '1',
  ...rest,
})

const item = {
  id: 801,
  title: '商品1',
  status: 1,
  inventory_num: 70,
  score: 100,
  price: '2.50',
  original_price: '9.90',
  content: '',
}

const preview = {
  info: { total_price: '5.00', final_price: '5.00', final_score: 200, coupon_money: '0.00' },
  address: { id: 5, name: '王小明' },
}

beforeEach(() => {
  cartChange.value = undefined
})

/** Opens a cart of three lines. Requests that save a quantity wait until the test calls `answer`. */
async function open(answers = {}) {
  const waiting: { fields: Record<string, any>; answer: (result?: unknown) => void }[] = []
  const page = await openPage('/pages/cart/cart', {
    answers: {
      'integral/cart': { lists: [line(1), line(2), line(3)], total_page: '1' },
      'integral/cart_num': ({ fields }: SentRequest) =>
        new Promise(resolve => waiting.push({ fields, answer: (result = {}) => resolve(result) })),
      'integral/cart_del': {},
      'integral/info': { info: item },
      'integral/cart_add': {},
      'integral/cart_order': preview,
      'integral/cart_action': { order_id: 9, type: 1 },
      ...answers,
    },
  })
  const rows = () => [...page.root.querySelectorAll<HTMLElement>('.row')]
  return {
    ...page,
    /** The quantities that the page has sent so far. "1:2" means: line 1, quantity 2. */
    sentNumbers: () => waiting.map(({ fields }) => `${fields.id}:${fields.num}`),
    async answer(place: number, result?: unknown) {
      waiting[place]!.answer(result)
      await page.settle()
    },
    async count(id: number, num: string) {
      const field = rows()[id - 1]!.querySelector('input')!
      field.value = num
      field.dispatchEvent(new Event('input'))
      await page.settle()
    },
    async order() {
      await vi.waitFor(() => expect(page.find('去付款')).toBeTruthy())
      await page.tap('去付款')
    },
    total: () => page.root.querySelector('footer')!.textContent!.replace(/\s/g, ''),
    counts: () =>
      [...page.root.querySelectorAll<HTMLInputElement>('[aria-label=购买数量]')].map(({ value }) => value),
  }
}

test('the checkout opens once the server has all quantities on screen, in whatever order it answers', async () => {
  const page = await open()
  expect(page.text()).toContain('商品3100积分+2.50元￥9.90')
  expect(page.total()).toBe('全选合计：300.00积分+7.50元原价：￥29.70去结算(3)')
  await page.count(1, '2')
  await page.count(2, '5')
  await page.count(1, '4')
  expect(page.sentNumbers(), 'one request a line').toEqual(['1:2', '2:5'])
  await page.answer(1)
  expect(page.total()).toBe('全选合计：700.00积分+17.50元原价：￥69.30去结算(7)')
  await page.tap('去结算(7)')
  expect(page.stack()).toHaveLength(1)
  await page.answer(0)
  expect(page.sentNumbers()).toEqual(['1:2', '2:5', '1:4'])
  await page.answer(2)
  expect(page.stack().at(-1)).toBe('/pages/cart/purchase?ids=1,2,3')
})

test('a refused quantity stays in its field, doesn’t count in the totals and keeps the checkout closed', async () => {
  const page = await open()
  await page.count(3, '900')
  await page.answer(0, { code: 0, msg: '库存不足' })
  expect([page.counts(), page.toast()]).toEqual([['1', '1', '900'], '库存不足'])
  await page.tap('去结算(3)')
  await page.answer(1, { code: 0, msg: '库存不足' })
  expect(page.stack()).toHaveLength(1)

  await page.tap('[aria-label=商品3]')
  await page.tap('去结算(2)')
  expect(page.stack().at(-1)).toBe('/pages/cart/purchase?ids=1,2')
})

test('if saving a quantity got no answer, the old quantity is sent when the user goes back to it', async () => {
  const page = await open()
  await page.count(1, '2')
  await page.answer(0, 'offline')
  await page.count(1, '1')
  expect(page.sentNumbers()).toEqual(['1:2', '1:1'])
})

test('while a quantity field is empty, no quantity is sent; the checkout button fills in the saved one', async () => {
  const page = await open()
  await page.count(1, '')
  await page.count(2, '3')
  expect(page.sentNumbers()).toEqual([])
  await page.tap('去结算(3)')
  expect([page.counts(), page.sentNumbers()]).toEqual([['1', '3', '1'], ['2:3']])
  await page.answer(0)
  expect(page.stack()).toHaveLength(2)
})

test('the cart loads again after its lines were ordered, but not after an item was only looked at', async () => {
  const page = await open()
  await page.tap('商品1')
  expect(page.stack().at(-1)).toBe('/pages/integral/detail?id=801')
  back()
  await page.settle()
  expect(page.sent('integral/cart')).toHaveLength(1)
  await page.tap('去结算(3)')
  expect([page.sentNumbers(), page.stack().length]).toEqual([[], 2])
  await page.order()
  expect(page.sent('integral/cart')).toHaveLength(2)
})

test('an unticked line stays unticked after the others were ordered', async () => {
  let lists = [line(1), line(2), line(3)]
  const page = await open({ 'integral/cart': () => ({ lists, total_page: 1 }) })
  await page.tap('[aria-label=商品2]')
  await page.tap('去结算(2)')
  lists = [line(2), line(4)]
  await page.order()
  expect([page.counts().length, page.total()]).toEqual([2, '全选合计：0元去结算(0)'])
})

/**
 * Opens the cart, goes from its first line to the product's page, adds one more piece there, and comes back. The page
 * then loads the cart again, but the server's answer waits until the test calls `read`.
 */
async function openWithAddition(cartAdd: unknown = {}) {
  const { answer: readLate, waiting: readings } = held()
  let isAdded = false
  const page = await open({
    'integral/cart': () => (isAdded ? readLate() : { lists: [line(1), line(2), line(3)] }),
    'integral/cart_add': () => {
      isAdded = true
      return cartAdd
    },
  })
  await page.tap('[aria-label=商品2]')
  await page.tap('商品1')
  await page.tap('加入购物车')
  await page.tap('.sheet .van-button')
  back()
  await page.settle()
  const server = { lists: [line(1, { num: '2' }), line(2), line(3), line(4)] }
  return {
    ...page,
    readings,
    async read(place: number, answer: unknown = server) {
      readings[place]!(answer)
      await page.settle()
    },
  }
}

test.each([{}, 'offline'])(
  'the cart shows what was added on another page before the checkout opens (answer: %j)',
  async cartAdd => {
    const page = await openWithAddition(cartAdd)
    await page.tap('去结算(2)')
    expect(page.stack(), 'it waits for the numbers').toHaveLength(1)
    await page.read(0)
    expect(page.counts()).toEqual(['2', '1', '1', '1'])
    expect(page.sentNumbers()).toEqual([])
    expect(page.stack().at(-1)).toBe('/pages/cart/purchase?ids=1,3')
  },
)

test('if the cart can’t be loaded again, the checkout sends the quantities on screen', async () => {
  const page = await openWithAddition()
  await page.read(0, 'offline')
  await page.read(1, 'offline')
  await page.tap('去结算(2)')
  expect(page.sentNumbers()).toEqual(['1:1', '3:1'])
})

test('no checkout opens if the ticked lines are gone from the server’s cart', async () => {
  const page = await openWithAddition()
  await page.tap('去结算(2)')
  await page.read(0, { lists: [line(2)] })
  expect([page.total(), page.stack().length]).toEqual(['全选合计：0元去结算(0)', 1])
})

test('a cart that loads slowly doesn’t undo what the user has typed or ticked in the meantime', async () => {
  const page = await openWithAddition()
  await page.count(3, '5')
  await page.tap('[aria-label=商品2]')
  await page.answer(0)
  await page.count(2, '')
  await page.read(0)
  expect(page.readings, 'this one knew nothing of the 5').toHaveLength(2)
  await page.read(1, { lists: [line(1, { num: '2' }), line(2), line(3, { num: '5' })] })
  expect(page.counts()).toEqual(['2', '', '5'])
  await page.tap('去结算(8)')
  expect(page.sentNumbers()).toEqual(['3:5'])
  expect(page.stack().at(-1)).toBe('/pages/cart/purchase?ids=1,2,3')
})

test('changes made on a second cart page show on the first one before its checkout opens', async () => {
  const cart = new Map([1, 2, 3].map(id => [id, line(id)]))
  let save = () => {}
  const page = await open({
    'integral/cart': () => ({ lists: [...cart.values()] }),
    'integral/cart_num': ({ fields: { id, num } }: SentRequest) =>
      new Promise(resolve => {
        save = () => resolve(cart.set(id, line(id, { num })) && {})
      }),
    'integral/cart_del': ({ fields }: SentRequest) => cart.delete(fields.id) && {},
  })
  await page.tap('商品1')
  await page.tap('购物车')
  await page.tap('.frame:last-of-type [aria-label=增加]')
  await page.tap('删除')
  await page.tap('确定删除')
  back()
  back()
  await page.settle()
  await page.tap('去结算(3)')
  expect(page.stack(), 'the new number is on its way').toHaveLength(1)
  save()
  await page.settle()
  expect(page.counts()).toEqual(['2', '1'])
  expect(page.stack().at(-1)).toBe('/pages/cart/purchase?ids=1,2')
  expect(page.sent('integral/cart_num')).toHaveLength(1)
})

test('a second cart page loads only after the quantities typed on the first one are saved', async () => {
  let lists = [line(1), line(2)]
  let arrive: (() => void) | undefined
  let carts = 0
  const page = await open({
    'integral/cart': () => {
      const answer = { lists }
      return carts++ ? new Promise(resolve => (arrive = () => resolve(answer))) : answer
    },
  })
  await page.count(1, '2')
  await page.count(2, '3')
  await page.answer(1)
  await page.tap('商品1')
  await page.tap('购物车')
  lists = [line(1, { num: 2 }), line(2, { num: 3 })]
  await page.answer(0)
  arrive?.()
  await page.settle()
  expect([page.counts(), page.sentNumbers()]).toEqual([
    ['2', '3', '2', '3'],
    ['1:2', '2:3'],
  ])
})

test('a deleted line disappears before the checkout opens, even if the server’s answers were lost', async () => {
  let lists = [line(1), line(2)]
  let isOffline = false
  const page = await open({
    'integral/cart': () => (isOffline ? 'offline' : { lists }),
    'integral/cart_num': ({ fields: { id } }: SentRequest) =>
      lists.some(line => line.id === id) ? {} : { code: 0, msg: '购物车中没有该商品' },
    'integral/cart_del': ({ fields }: SentRequest) => {
      lists = lists.filter(({ id }) => id !== fields.id)
      isOffline = true
      return 'offline'
    },
  })
  await page.tap('删除')
  await page.tap('确定删除')
  page.dialog()!.answer('ok')
  isOffline = false
  await page.tap('去结算(2)')
  await page.tap('去结算(1)')
  expect(page.stack().at(-1)).toBe('/pages/cart/purchase?ids=1')
})

test('a deleted line no longer counts in the total; a line whose deletion was refused stays', async () => {
  let answer: unknown = { code: 0, msg: '请稍后再试' }
  const page = await open({ 'integral/cart_del': () => answer })
  const ticks = () => page.root.querySelectorAll('.van-checkbox__icon--checked').length
  expect(ticks(), 'of the lines and of all').toBe(4)
  await page.tap('全选')
  expect([page.total(), ticks()]).toEqual(['全选合计：0元去结算(0)', 0])
  await page.tap('全选')
  await page.tap('删除')
  await page.tap('再想想')
  expect(page.sent('cart_del')).toEqual([])
  await page.tap('删除')
  await page.tap('确定删除')
  expect(page.text()).toContain('去结算(3)')
  answer = null
  await page.tap('删除')
  await page.tap('确定删除')
  expect(page.sent('cart_del').map(({ fields }) => fields)).toEqual([{ id: 3 }, { id: 3 }])
  expect(page.text()).toContain('购物车(2)')
  expect(page.text()).toContain('去结算(2)')
  expect(page.text()).not.toContain('空空如也')
  for (const _ of [1, 2]) {
    await page.tap('删除')
    await page.tap('确定删除')
  }
  expect(page.text()).toContain('空空如也')
})

test('if the reply to a deletion is lost, the line disappears all the same, and other ticks stay', async () => {
  const { score, original_price, ...free } = line(2)
  let lists = [line(1), free, line(3)]
  const { tap, text } = await openPage('/pages/cart/cart', {
    answers: {
      'integral/cart': () => ({ lists, total_page: 1 }),
      'integral/cart_del': () => {
        lists = [line(1), line(2)]
        return 'offline'
      },
    },
  })
  expect(text(), 'what a line costs nothing of').toContain('合计：200.00积分+7.50元原价：￥19.80')
  await tap('[aria-label=商品1]')
  await tap('删除')
  await tap('确定删除')
  expect(text()).toContain('购物车(2)')
  expect(text()).toContain('去结算(1)')
})

test('the cart’s totals count a price or quantity as 0 if the server leaves it out', async () => {
  const { score, price, num, ...bare } = line(1)
  const page = await openPage('/pages/cart/cart', {
    answers: {
      'integral/cart': ({ fields }: SentRequest) => ({
        lists: [fields.page === '1' ? bare : line(2)],
        total_page: 2,
      }),
    },
  })
  expect(page.text()).toContain('去结算(1)')
  expect(page.text()).toContain('100.00积分+2.50元')
})
