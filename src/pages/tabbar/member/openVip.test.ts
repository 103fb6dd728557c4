/*
 * Tests the purchase of a membership: the part paid from the balance, the ways to pay, and the
 * address to which a plan's gift is sent. The tests share `answers` and override single entries of
 * it, some with functions or variables so that the server's state can change while the page is
 * open. What counts in the end is the fields sent to `card/card_action`, along with the texts and
 * toasts on the way there.
 */
import { afterEach, expect, test, vi } from 'vitest'
import type { PaymentOutcome } from '@/platform/host'
import { back, push } from '@/runtime/stack'
import { openPage, type SentRequest } from '../../../../tests/openPage'

const plan = (id: number, price: string, more = {}) => ({
  id,
  name: `卡${id}`,
  price,
  day_price: '1.10',
  day_num: 30,
  ...more,
})

const home = {
  id: 7,
  name: '王小明',
  mobile: '13800000001',
  province: '江苏省',
  city: '南京市',
  district: '鼓楼区',
  address: '人民路1号',
  type: 1,
}

/**
 * Here `card/card_action` is refused with code 0, so the page stays open after an attempt to pay,
 * and one test can pay several times.
 */
const answers = {
  'card/vip': {
    info: { member_money: '80.50', vip_status: 1, vip_time: '2024-01-31' },
    lists: [
      plan(1, '99.00', { line_price: '129.00' }),
      plan(2, '50.00', { give_status: 1, act_status: 1 }),
      plan(3, '30.00'),
    ],
  },
  'center/address': { lists: [home] },
  'base/areas': { lists: [] },
  'base/basic': { info: { id: 1, title: '护士资格' }, lists: [] },
  'card/card_action': { code: 0, msg: '' },
}

test('the amount paid from the balance is checked after each typed text and each change of the plan', async () => {
  const { tap, type, find, text, root, toast, sent } = await openPage('/pages/tabbar/member/openVip', {
    answers,
  })
  // The plan's 30 days count from the end of the running membership: 2024-01-31 plus 30 days in a
  // leap year is 2024-03-01.
  expect(text()).toContain('有效期至2024-03-01')
  expect(text()).toMatch(/卡1¥129.00¥99.00.*卡3¥30.001.10元\/天/)
  await tap('.balance')

  const balance = '抵扣金额不能大于可用余额'
  const price = '抵扣金额必须大于等于1并且不能大于商品金额'
  // The balance is 80.50 and the prices are 99, 50 and 30. '12a3' loses its letter and is refused
  // as 123; 80 fits plan 1 but not plan 2, so changing to plan 2 clears the field. Paying all 50
  // yuan of plan 2 from the balance still leaves 0.01 due, and 20 fits plan 3, where 10.00
  // remains.
  const steps: [typed: string, field: string, due: string, message?: string][] = [
    ['plan 1', '', '99.00'],
    ['12a3', '', '99.00', balance],
    ['007', '7', '92.00'],
    ['9字', '9', '90.00'],
    ['', '', '99.00', price],
    ['0', '', '99.00', price],
    ['81', '', '99.00', balance],
    ['80', '80', '19.00'],
    ['plan 2', '', '50.00', price],
    ['50', '50', '0.01'],
    ['60', '', '50.00', price],
    ['20', '20', '30.00'],
    ['plan 3', '20', '10.00'],
  ]
  for (const [typed, field, due, message] of steps) {
    // A step without a message must leave the earlier toast as it was.
    const before = toast()
    if (typed.startsWith('plan')) await tap(`.plan:nth-child(${typed.at(-1)})`)
    else await type('.amount', typed)
    expect([typed, root.querySelector<HTMLInputElement>('.amount')!.value]).toEqual([typed, field])
    expect(text()).toContain(`立即支付${due}元`)
    expect(toast()).toBe(message ?? before)
  }
  expect(find('.plan[aria-checked=true]')?.textContent).toContain('卡3')
  expect(text()).toContain('卡3会员')
  await tap('.van-button--block')
  expect(sent('card/card_action')[0]!.fields).toEqual({ id: 3, sce: '', coin_num: 20, pay_type: 1 })
  // Turning the balance off clears the 20 yuan, so the full price is due again.
  await tap('.balance')
  expect(text()).toContain('立即支付30.00元')
})

test.each([0, 1])('the services for members open only with a membership: %i', async vip_status => {
  const rights = [{ title: '专属客服', wx_path: '/qr.png' }]
  const info = { vip_status, vip_time: '2024-01-31', avatar: '/me.png' }
  const { tap, find, stack, text } = await openPage('/pages/tabbar/member/openVip', {
    answers: { ...answers, 'card/vip': { info, lists: [plan(1, '99.00')], rights } },
  })
  expect(find('img[src$="/me.png"]')).toBeDefined()
  expect(text().includes('有效期至2024-03-01'), 'it goes on from its end').toBe(!!vip_status)
  await tap('专属辅导')
  expect(!!find('img[src$="/qr.png"]')).toBe(!!vip_status)
  await tap('常见问题')
  expect(stack()).toHaveLength(1 + vip_status)
})

// The host is a global. Left in place, it would make later tests run as on an iPhone or with a
// payment that was set up here.
afterEach(() => {
  delete window.phoneHost
})

test('on iPhones, a membership can be paid with coins if the server accepts them', async () => {
  window.phoneHost = { system: 'ios' }
  const open = (yxb_status: number) =>
    openPage('/pages/tabbar/member/openVip', {
      answers: { ...answers, 'card/vip': { info: { yxb_status }, lists: [plan(1, '99.00')] } },
    })
  expect((await open(0)).find('医学币支付')).toBeUndefined()
  const { tap, sent } = await open(1)
  for (const target of ['医学币支付', '.van-button--block', '确定']) await tap(target)
  expect(sent('card/card_action').map(({ fields }) => fields.pay_type)).toEqual([2])
})

test('the gift of a plan goes to the picked address; an address picked after the payment isn’t for it', async () => {
  vi.useFakeTimers()
  // The first attempt to pay stops at the missing address and uses up no outcome; the two after it
  // take one each.
  const outcomes: PaymentOutcome[] = ['cancelled', 'paid']
  window.phoneHost = { pay: async () => outcomes.shift()! }
  const { tap, text, toast, sent, stack, storage, settle } = await openPage(
    '/pages/tabbar/member/openVip?sce=s',
    {
      storage: { '2022gqj': { from: '开通会员', addressInfo: { name: '旧地址' } } },
      answers: { ...answers, 'card/card_action': { order_id: 1, type: 1, prepay: 'order' } },
    },
  )
  const pay = () => tap('.van-button--block')

  await pay()
  expect(toast()).toBe('请先选择地址')
  await tap('请选择')
  await tap('王小明')
  await tap('.van-dialog__confirm')
  expect(stack()).toEqual(['/pages/tabbar/member/openVip?sce=s'])
  expect(text()).toContain('(王小明 13800000001)')

  await pay()
  expect(toast()).toBe('支付失败！')
  await tap('支付宝支付')
  await pay()
  expect(toast()).toBe('支付成功')
  // The address's own id 7 is taken out, because spreading it into the expected order would
  // overwrite the plan's id 2.
  const { name, id: _, type: __, ...place } = home
  expect(sent('card/card_action').map(({ fields }) => fields)).toEqual(
    [1, 3].map(pay_type => ({ id: 2, sce: 's', coin_num: '', pay_type, username: name, ...place })),
  )
  vi.advanceTimersByTime(2000)
  await settle()
  expect(stack()).toEqual(['/pages/members/members'])

  // With the purchase done, a picked address goes whole into the storage, and the user returns to
  // the page below.
  push('/pages/setting/address')
  await settle()
  await tap('王小明')
  expect(stack()).toEqual(['/pages/members/members'])
  expect(storage.get('app_select_address')).toEqual(home)
})

test('the gift goes to the current version of the address; if that was deleted, the user has to pick another', async () => {
  let book = [home]
  const { tap, text, toast, sent, settle } = await openPage('/pages/tabbar/member/openVip', {
    answers: { ...answers, 'center/address': () => ({ lists: book }) },
  })
  const pay = () => tap('.van-button--block')
  // Replaces the address book while the address page covers the purchase, so the new version has
  // to be loaded on the way back.
  async function change(addresses: (typeof home)[]) {
    push('/pages/setting/address')
    await settle()
    book = addresses
    back()
    await settle()
  }
  await tap('请选择')
  await tap('王小明')
  await tap('.van-dialog__confirm')
  await change([{ ...home, address: '中山路2号', mobile: '13900000002' }])
  expect(text()).toContain('(王小明 13900000002)')
  await pay()
  // The address was changed on another device.
  book = [{ ...home, address: '中山路3号' }]
  // No page was opened in between, so '中山路3号' can get into the order only if the payment asks for
  // the address book again.
  await pay()
  book = []
  await pay()
  expect([toast(), text().includes('请选择')]).toEqual(['请先选择地址', true])
  expect(sent('card/card_action').map(({ fields }: SentRequest) => fields.address)).toEqual([
    '中山路2号',
    '中山路3号',
  ])
})

test('a late answer of the address book does not replace an address picked since', async () => {
  let lists = [home]
  let answer = () => {}
  let isSlow = false
  const { tap, text, settle } = await openPage('/pages/tabbar/member/openVip', {
    answers: {
      ...answers,
      async 'center/address'() {
        // Built before the wait, so the delayed answer carries the list as it was when the request
        // came in.
        const told = { lists }
        if (isSlow) await new Promise<void>(resolve => (answer = resolve))
        return told
      },
    },
  })
  async function pick(name: string) {
    await tap(name)
    await tap('.van-dialog__confirm')
  }
  await tap('请选择')
  await pick('王小明')
  push('/pages/setting/address')
  await settle()
  isSlow = true
  back()
  await settle()
  isSlow = false
  // The same id 7 under a new name: the older answer also contains this id and could bring the old
  // name back.
  lists = [{ ...home, name: '王小红' }]
  push('/pages/setting/address')
  await settle()
  await pick('王小红')
  answer()
  await settle()
  expect(text()).toContain('(王小红 13800000001)')
})
