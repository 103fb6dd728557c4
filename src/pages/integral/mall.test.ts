/*
 * Checks three pages of the points mall: its front page, the best-selling goods and the list of
 * points entries. Several answers build ids and titles from the fields of the request, so a title
 * on screen shows which category, type and page was asked for. Further pages are loaded as long as
 * `more` or `total_page` says that there are some.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'

const goods = {
  id: 501,
  title: '掌中宝',
  cover_img: '/a.png',
  price: '30.00',
  original_price: '50.00',
  subtitle: '口袋大小',
}

test('each button and item of the points mall leads to its own page, and each tab shows the items of its category', async () => {
  const page = await openPage('/pages/integral/index', {
    answers: {
      'integral/shop': { lists: [goods], categories: [{ id: 5, name: '文具' }], info: { cart_num: '3' } },
      'integral/index': ({ fields: { cid, page } }: SentRequest) => ({
        lists: [
          {
            id: `${cid}${page}`,
            title: `类${cid}第${page}件`,
            score: 100,
            price: '2.50',
            sale_num: '3',
            virtual_sale_num: 4,
          },
        ],
        more: page === '1',
      }),
    },
    pages: { ...emptyPages, './pages/integral/index.vue': () => import('./index.vue') },
  })
  // Goes back after reading the address, so that the next tap starts from the mall again.
  const opened = async (target: string) => {
    await page.tap(target)
    const url = page.stack().at(-1)
    back()
    await page.settle()
    return url
  }
  // The 7 redeemed are 3 + 4. The first count comes as a text, so it must become a number before
  // it is added.
  expect(page.text()).toMatch(/￥30\.00￥50\.00.*类0第1件100积分\+2\.50元已兑7件.*类0第2件/)
  expect(await opened('输入商品名称搜索')).toBe('/pages/integral/serch')
  expect(await opened('更多热销')).toBe('/pages/integral/list')
  expect(await opened('img[src="/a.png"]')).toBe('/pages/goods/detail?id=501')
  expect(await opened('我的订单')).toBe('/pages/order/order_list')
  expect(page.find('.van-badge')?.textContent).toBe('3')
  expect(await opened('[aria-label="购物车 3"]')).toBe('/pages/cart/cart')
  expect(page.text().match(/文具/g), 'the categories of one visit').toHaveLength(1)
  await page.tap('文具')
  expect(page.text()).not.toContain('类0')
  // The id is category 5 followed by page 2.
  expect(await opened('类5第2件')).toBe('/pages/integral/detail?id=52')
})

test('best-selling goods open in the normal shop, not in the points mall', async () => {
  const page = await openPage('/pages/integral/list', {
    answers: {
      'integral/goods': ({ fields: { sort } }: SentRequest) => ({
        lists: [goods],
        banner: sort ? [{ image: '/a.png' }] : [],
      }),
    },
  })
  // The banner comes only with the answer to a sorted request, so this tap has to ask the server
  // again.
  await page.tap('价格')
  expect(page.find('img[alt=活动推荐]')).toBeDefined()
  expect(page.text()).toContain('口袋大小')
  await page.tap('掌中宝')
  expect(page.stack().at(-1)).toBe('/pages/goods/detail?id=501')
})

test('the tabs for earned, spent and expired points each show their own entries', async () => {
  const page = await openPage('/pages/integral/integralList', {
    answers: {
      'sign/details': ({ fields: { type, page } }: SentRequest) => ({
        lists: [{ id: Number(page), remark: `类${type}第${page}页`, create_time: '06-01', score: 5 }],
        total_page: 2,
        rule: '<p>每天签到得5积分</p>',
      }),
    },
  })
  expect(page.text()).toMatch(/类1第1页06-01\+5积分类1第2页/)
  await page.tap('积分规则')
  expect(page.text()).toContain('每天签到得5积分')
  await page.tap('支出')
  // After the date 06-01, earned points carry a plus, expired ones a minus and spent ones no sign,
  // hence 06-015.
  expect(page.text()).toMatch(/类2第1页06-015积分/)
  await page.tap('过期')
  expect(page.text()).toMatch(/类3第1页06-01-5积分/)
  expect(page.text()).not.toMatch(/类[12]/)
})
