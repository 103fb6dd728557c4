import { expect, test } from 'vitest'
import { back, push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../tests/openPage'

const course = {
  id: 1,
  title: '题库',
  cover_img: '/a.png',
  type: 1,
  temp_type: 2,
  buy_status: 0,
  combo_status: 0,
  collocation_status: 1,
  forever_status: 1,
  price: '100.00',
  original_price: '150.00',
  common_price: '100.00',
  vip_price: '0.00',
  sale_num: '1',
  virtual_sale_num: 2,
  feature: '',
  content: '',
}
const addOn = (id: number, price: string) => ({ id, title: `搭配${id}`, price, original_price: price })
const spec = (id: number, price: string, collocation_status: number) => ({
  id,
  title: `规格${id}`,
  price,
  original_price: price,
  collocation_status,
})

test('only add-ons of the chosen spec are bought with it', async () => {
  const lists: Record<string, unknown[]> = {
    11: [addOn(1, '9.90'), addOn(2, '5.00')],
    13: [addOn(3, '1.10')],
  }
  const waiting: (() => void)[] = []
  const { tap, text, stack, settle } = await openPage('/pages/course_purchase/course?id=1&pid=5', {
    answers: {
      'course/info': {
        info: course,
        composes: [spec(11, '100.00', 1), spec(12, '80.00', 0), spec(13, '90.00', 1)],
      },
      'course/binding': async ({ fields }: { fields: { id: string } }) => {
        if (waiting.length < 2) await new Promise<void>(arrive => waiting.push(arrive))
        return { lists: lists[fields.id] }
      },
      'course/payment': 'offline',
    },
  })
  waiting[0]!()
  await settle()
  expect(text()).toContain('已售3件')
  expect(text()).toContain('共3件商品 合计:¥114.90')
  await tap('.tick')
  expect(text()).toContain('共2件商品 合计:¥105.00')

  await tap('立即抢')
  await tap('确定')
  expect(stack()).toHaveLength(1)
  await tap('规格11')
  await tap('规格12')
  waiting[1]!()
  await settle()
  expect(text()).toContain('共1件商品 合计:¥80.00')
  await tap('规格13')
  await tap('确定')
  expect(stack().at(-1)).toBe('/pages/course_purchase/purchase?id=13&type=1&ids=3&pid=5&sce=')
})

test('what is chosen or claimed while the page loads again stays', async () => {
  const late: (() => void)[] = []
  let slow = false
  const coupon = { id: 5, name: '券', type: '2', money: '20.00', full_money: '150', got_status: '0' }
  const { tap, text, stack, settle } = await openPage('/pages/course_purchase/course?id=1', {
    answers: {
      'course/info': async () => {
        if (slow) await new Promise<void>(arrive => late.push(arrive))
        return {
          info: { ...course, collocation_status: 0 },
          composes: [spec(11, '100.00', 0), spec(12, '80.00', 0)],
          coupons: [coupon],
        }
      },
      'coupon/receive_action': null,
      'course/payment': 'offline',
      'talk/evaluation': { lists: [], total_page: 0 },
    },
  })
  const comeBack = async () => {
    push('/pages/comment/comment')
    await settle()
    back()
    await settle()
  }
  expect(text()).toContain('满150减20.00')
  slow = true

  await comeBack()
  await tap('.claim')
  await tap('.coupon')
  expect(text()).toContain('已领取')
  late.shift()!()
  await settle()
  expect(text()).toContain('已领取')

  await comeBack()
  await tap('立即抢')
  await tap('规格12')
  late.shift()!()
  await settle()
  renewScreen()
  await settle()
  late.shift()!()
  await settle()
  await tap('确定')
  expect(stack().at(-1)).toContain('purchase?id=12&')
})

test.each(['before', 'after'])('combos that failed to load %s the tap come by it', async end => {
  let fail = (_: object) => {}
  const answers: object[] = [
    new Promise(resolve => {
      fail = resolve
    }),
    { lists: [{ id: 4, name: '套餐', sale_price: '60.00', origin_price: '0.00' }] },
  ]
  const { tap, stack, toast, settle, text } = await openPage('/pages/course_purchase/course?id=1', {
    answers: {
      'course/info': { info: { ...course, combo_status: 1 } },
      'course/combos': () => answers.shift(),
      'course/combo': 'offline',
    },
  })
  if (end === 'before') fail({ code: 0 })
  await settle()
  await tap('立即抢')
  fail({ code: 0 })
  await settle()
  await tap('立即抢购')
  expect(toast()).toBe('请先选择套餐！')
  expect(text(), 'an old price of 0 is none').not.toContain('原价')
  await tap('.combo')
  await tap('立即抢购')
  expect(stack().at(-1)).toBe('/pages/course_purchase/purchase?id=1&combo_id=4&sce=')
})

test.each([
  ['', 0, 1, '去试做立即抢'],
  ['', 1, 0, '去学习立即抢'],
  ['', 1, 1, '去学习'],
  ['&left=', 0, 1, '联系客服'],
  ['&left=', 1, 0, '去学习'],
])('on an iPhone with "%s", owned %i, for good %i: %s', async (left, buy_status, forever_status, buttons) => {
  window.phoneHost = { system: 'ios' }
  const { root } = await openPage(`/pages/course_purchase/course?id=1${left}`, {
    answers: { 'course/info': { info: { ...course, buy_status, forever_status } } },
  })
  delete window.phoneHost
  expect([...root.querySelectorAll('footer button')].map(button => button.textContent).join('')).toBe(buttons)
})

test.each([
  ['', '购买课程', { id: '1' }],
  ['&sce=s', '活动内跳转购买', { type: 1, id: '1', sce: 's' }],
])(
  'inside the app it is bought on the app’s own page, for the campaign of its link: "%s"',
  async (link, title, data) => {
    const { tap, posted } = await openPage(`/pages/course_purchase/course?id=1${link}`, {
      edition: 'web',
      insideApp: true,
      answers: { 'course/info': { info: course } },
    })
    await tap('立即抢')
    expect(posted()).toEqual([{ title, data: JSON.stringify(data) }])
  },
)
