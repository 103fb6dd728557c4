/*
 * Drives the detail page of a points item with made-up answers. The tests check which price and
 * stock a spec shows, when buying is possible, and what reaches the cart request or the purchase
 * link. The spec is chosen in a sheet that both the cart and the purchase button open, so a choice
 * made for one carries over to the other. The cart answer is held back by the test, which lets it
 * click again while the first request is still under way.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { held } from '../../../tests/held'
import { openPage } from '../../../tests/openPage'

const info = {
  id: 9,
  title: '名牌扣',
  score: '200',
  price: '0.00',
  original_price: '19.90',
  sale_num: '3',
  virtual_sale_num: 4,
  content: '<p>304不锈钢</p>',
  status: '1',
  inventory_num: '70',
}
const specs = [
  { id: 91, name: '停产款', score: 200, price: '6.00', inventory_num: 5, status: '0' },
  { id: 92, name: '刻字款', score: '0', price: '19.90', inventory_num: 40, status: '1' },
  { id: 93, name: '缺货款', score: 260, price: '0.00', inventory_num: 0, status: '1' },
]

// A spec without a price of its own, be it zero, null or empty, falls back to the item's 200
// points, while a price of 9.90 alone turns it into a money price. Missing stock shows the item's
// 70 and stays buyable. A stock of '0' also shows 70, but counts as sold out.
test.each([
  [{ score: 0, price: '0.00', inventory_num: 5 }, '200积分￥19.90 剩余库存：5', true],
  [{ score: '0', price: 0 }, '200积分￥19.90 剩余库存：70', true],
  [{ score: null, price: null, inventory_num: null }, '200积分￥19.90 剩余库存：70', true],
  [{ score: '', price: '', inventory_num: '' }, '200积分￥19.90 剩余库存：70', true],
  [{ price: '9.90', inventory_num: '0' }, '9.90元￥19.90 剩余库存：70', false],
])('choosing an item’s spec with %o shows "%s"', async (own, shown, canBuy) => {
  const page = await openPage('/pages/integral/detail?id=9', {
    answers: { 'integral/info': { info, specs: [{ id: 91, name: '原色', status: 1, ...own }] } },
  })
  await page.tap('.choice')
  const sheet = document.querySelector('.sheet')!.textContent
  expect(sheet).toContain(shown)
  expect(sheet).toContain(canBuy ? '立即购买' : '售罄，正在补货')
})

test('each spec shows its own price, in points or money, and several quick taps put the item into the cart only once', async () => {
  const adding = held()
  const { tap, type, text, find, sent, toast, settle, stack } = await openPage(
    '/pages/integral/detail?id=9&pid=7',
    {
      answers: {
        'integral/info': { info, specs },
        'integral/cart_add': adding.answer,
      },
    },
  )
  expect(sent('integral/info')[0]!.fields).toEqual({ id: '9' })
  expect(text()).toContain('200积分￥19.90')
  expect(text()).toMatch(/已售7件.*304不锈钢/)
  expect(text()).toContain('停产款，1件')

  await tap('加入购物车')
  const card = () => document.querySelector('.sheet')!.textContent
  expect(card()).toContain('200积分+6.00元')
  await tap('刻字款')
  // The status of this spec is '0', so the tap changes nothing: the card still shows the price of
  // 刻字款 and its stock of 40.
  await tap('停产款')
  expect(card()).toContain('19.90元￥19.90 剩余库存：40')
  await tap('缺货款')
  expect(card()).toContain('260积分￥19.90 剩余库存：70')
  expect(card()).toContain('售罄，正在补货')

  await tap('刻字款')
  await type('[aria-label=购买数量]', '12')
  const button = document.querySelector<HTMLElement>('.sheet .van-button')!
  // Both clicks come before any answer, so the second must be dropped while the first request
  // waits.
  button.click()
  button.click()
  await settle()
  expect(sent('cart_add').map(({ fields }) => fields)).toEqual([{ id: 9, num: 12, spec_id: 92 }])
  // A refusal must free the button again, or the next click below would send nothing.
  adding.next({ code: 0, msg: '库存不足' })
  await settle()
  expect(toast()).toBe('库存不足')
  await type('[aria-label=购买数量]', '')
  expect(find('[aria-label=购买数量]')).toHaveProperty('value', '1')
  button.click()
  await settle()
  adding.next(null)
  await settle()
  expect(toast()).toBe('添加购物车成功！')
  const sheetCloses = () => vi.waitFor(() => expect(find('购买数量')).toBeUndefined())
  await sheetCloses()

  await tap('立即购买')
  await type('[aria-label=购买数量]', '3')
  // The chosen spec and the typed quantity must outlive a renewal of the screen.
  renewScreen()
  await settle()
  expect(text()).toContain('刻字款，3件')
  await tap('.sheet .van-button')
  expect(stack().at(-1)).toBe('/pages/integral/purchase?id=9&ids=&spec_id=92&num=3&pid=7')
  back()
  await settle()
  await sheetCloses()
})

// Either one is enough to take away the purchase button.
test.each([{ status: '0' }, { inventory_num: '0' }])(
  'an item with %o shows all that is said of it, and can be asked about, but not ordered',
  async state => {
    const { text, tap, stack, find, root } = await openPage('/pages/integral/detail?id=9', {
      answers: {
        'integral/info': {
          info: {
            ...info,
            ...state,
            price: '5.00',
            banner: ['/b.png'],
            video_url: '/a.mp4',
            cover_img: '/own.png',
            evaluation_num: 3,
          },
          labels: [{ label_name: '实用', num: 12 }],
          evaluations: [{ nickname: '小雨点', unit_school: '省人民医院', content: '很结实' }],
          lists: [{ id: 5, title: '挂绳', price: '3.00', goods_id: 505 }],
        },
        'base/teacher': { teacher: { phone: '13900139000' } },
      },
    })
    expect(text()).not.toContain('立即购买')
    expect(text()).toMatch(/200积分\+5\.00元￥19\.90.*已购评价\(3\)实用\(12\)小雨点省人民医院很结实/)
    expect(text()).toContain('挂绳￥3.00')
    expect(find('img[src="/b.png"]')).toBeDefined()
    expect(root.querySelector('video[src="/a.mp4"][poster="/own.png"]')).toBeTruthy()
    await tap('[aria-label=挂绳]')
    expect(find('[aria-checked=true]')).toBeDefined()
    await tap('客服')
    expect(text()).toContain('13900139000')
    await tap('[aria-label=首页]')
    expect(stack()).toEqual(['/pages/index/index'])
  },
)
