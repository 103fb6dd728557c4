/*
 * Follows an address from the address book to the page that uses it, mostly through whole pages
 * that talk to a sample server. `open` starts that server and adds helpers that wait for text
 * before they tap, since the pages fill in later. The last test calls `currentAddress` directly,
 * with a fixed list as the server's answer.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage } from '../../../tests/openPage'
import { type AddressRecord, askForAddress, currentAddress } from './addresses'

/**
 * The checkout shows the first name when nothing was picked; the tests pick the second.
 */
const [home, ward] = ['林小雨', '林建国']
const checkout = '/pages/goods/purchase?id=504'
const purchase = '/pages/tabbar/member/openVip'

async function open(url: string, storage = {}) {
  const server = await createSampleServer()
  const page = await openPage(url, { server: server.fetch, storage })
  const shows = (text: string) => vi.waitFor(() => expect(page.text()).toContain(text))
  return {
    ...page,
    shows,
    async pick(name: string) {
      await shows(name)
      await page.tap(name)
    },
    async openNext(url: string) {
      push(url)
      await page.settle()
    },
  }
}

/**
 * The storage entry of a membership purchase that waits for an address in another tab. It stays if that tab is closed.
 */
const left = { '2022gqj': { from: '开通会员', addressInfo: null } }

test('a picked address goes to the page that opened the address book, not to a purchase that waits in another tab', async () => {
  const page = await open(checkout, left)
  await page.shows(home)
  await page.tap('.address')
  await page.pick(ward)
  expect(page.dialog()).toBeUndefined()
  await page.shows(ward)

  await page.openNext(purchase)
  await page.shows('送精美书籍')
  await page.tap('.plan:nth-child(2)')
  await page.tap('请选择')
  // With the stored entry gone, the address can reach the purchase only by way of the page that
  // opened the address book.
  page.storage.remove('2022gqj')
  await page.pick(ward)
  await page.tap('取消')
  // Cancelling leaves the address book open, so the same address can be picked again and
  // confirmed.
  expect(page.top().route).toBe('pages/setting/address')
  await page.pick(ward)
  await page.tap('确定')
  await page.shows(`(${ward}`)
})

test('an address picked from the settings is used for the next checkout, unless it was deleted since', async () => {
  const page = await open('/pages/setting/setting')
  const choose = async () => {
    await page.tap('收货地址')
    await page.pick(ward)
    expect(page.top().route).toBe('pages/setting/setting')
  }
  await choose()
  await page.openNext(checkout)
  await page.shows(ward)
  back()
  await page.settle()

  // Visiting the checkout may have used up the first choice, so the address is picked again before
  // it is deleted.
  await choose()
  await page.tap('收货地址')
  await page.shows(ward)
  const remove = [...page.root.querySelectorAll('button')].filter(({ textContent }) => textContent === '删除')
  // Index 1 is the button of the second address in the list, the one just picked.
  remove[1]!.click()
  await page.settle()
  await page.tap('.van-dialog__confirm')
  await vi.waitFor(() => expect(page.text()).not.toContain(ward))
  back()
  await page.settle()
  await page.openNext(checkout)
  await page.shows(home)
  await page.shows('￥18.00去付款')
})

test('an address picked for a gift is not used for a checkout, even if no gift is waiting for it any more', async () => {
  const page = await open('/pages/invite/get')
  // The promise is dropped on purpose: nothing waits for the address when it is picked.
  askForAddress()
  await page.settle()
  await page.pick(ward)
  await page.openNext(checkout)
  await page.shows(home)
})

test('a deleted address is replaced by the default address, even if this isn’t the first one in the address book', async () => {
  // The types become 0, 1 and 0, which makes id 2 the default. Id 9 isn't in the list and gives 2,
  // while id 3 still exists and stays 3.
  const lists = [1, 2, 3].map(id => ({ id, type: Number(id === 2) }))
  await openPage('/pages/setting/setting', { answers: { 'center/address': { lists } } })
  const idNow = async (id: number) => (await currentAddress({ id } as AddressRecord))?.id
  expect([await idNow(9), await idNow(3)]).toEqual([2, 3])
})
