/*
 * Opens the gift page in the web edition with fixed server answers and checks what a user can
 * claim and where the page leads next. The first test walks one path in order: choose an exam,
 * claim a posted gift by way of the address page, let the page reload, then claim a gift that
 * needs no address. The table after it covers gifts that are already claimed.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'

beforeEach(() => {
  vi.useFakeTimers()
})

/**
 * A `basic_type` of '0' belongs to no single exam: gift 1 stays in the list whichever exam is
 * chosen.
 */
const gift = (id: number, object_type: string, basic_type: string) => ({
  id,
  image: '',
  object_title: `礼物${id}`,
  object_type,
  basic_type,
  receive_status: '0',
  receive_num: 5,
})

test('a gift that comes by post needs an address, and the exam chosen on the page stays chosen after a reload', async () => {
  const page = await openPage('/pages/free/get', {
    edition: 'web',
    pages: { ...emptyPages, './pages/free/get.vue': () => import('./get.vue') },
    answers: {
      'free/receive': {
        info: { basic_type: '2' },
        types: [
          { title: '主管', type: '4' },
          { title: '护士', type: '2' },
        ],
        lists: [gift(2, '2', '2'), gift(3, '4', '4'), gift(1, '1', '0')],
      },
      'free/receive_action': { code: 1, msg: '激活成功' },
    },
  })
  const gifts = () => page.text().match(/礼物\d/g)
  // Holds the claims sent so far, so an empty array proves that nothing was claimed.
  const claims = () => page.sent('receive_action').map(({ fields }) => fields)
  const button = (place: number) => page.root.querySelectorAll<HTMLElement>('article button')[place]!
  // The address is stored before going back, because the gift page looks for it on return. Without
  // an argument, the user comes back having picked nothing.
  const comeBack = async (address?: object) => {
    if (address) page.storage.set('app_select_address', address)
    back()
    await page.settle()
  }
  // The server names exam type 2 at first, which leaves out gift 3 of type 4.
  expect(gifts()).toEqual(['礼物2', '礼物1'])
  await page.tap('护士')
  await page.tap('主管')
  await page.tap('确认')
  expect(gifts()).toEqual(['礼物3', '礼物1'])

  // An address left in storage from earlier is not a choice for this gift: coming back without
  // picking one must not send id 99.
  page.storage.set('app_select_address', { id: 99 })
  button(0).click()
  await page.settle()
  expect(page.opened()).toBe('/pages/setting/address')
  await comeBack()
  expect(claims()).toEqual([])
  button(0).click()
  await page.settle()
  await comeBack({ id: 8 })
  expect(claims()).toEqual([{ id: 3, address_id: 8 }])
  // Lets the delayed reload run. Its answer names type 2 again, which would bring back gift 2 if
  // the page forgot the user's choice.
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  expect(gifts()).toEqual(['礼物3', '礼物1'])

  await page.tap('立即激活')
  expect([claims().at(-1), page.opened()]).toEqual([{ id: 1 }, '/pages/free/get'])
  await page.tap('立即学习')
  expect(page.opened()).toBe('/pages/study/study')
})

test.each([
  ['1', '立即学习', '/pages/study/study'],
  ['2', '查看订单', '/pages/order/order_list'],
  ['3', '查看订单', '/pages/members/members'],
])('a claimed gift of type %s leads by "%s" to %s', async (object_type, button, address) => {
  const page = await openPage('/pages/free/get', {
    edition: 'web',
    pages: { ...emptyPages, './pages/free/get.vue': () => import('./get.vue') },
    answers: {
      'free/receive': { info: {}, lists: [{ ...gift(1, object_type, '0'), receive_status: '1' }] },
    },
  })
  await page.tap(button)
  expect(page.stack().at(-1)).toBe(address)
})
