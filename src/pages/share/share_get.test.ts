/*
 * Tests how a user claims rewards for inviting friends on `/pages/share/share_get`. Each test
 * opens the page with prepared answers, claims through the sheet that the page's buttons open, and
 * then checks the messages or the fields of the `receive_action` requests. The first test fails a
 * claim and repeats it. The second follows the user's choices of product, cover and address into
 * the claims.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

test('a reward that could not be claimed offline can be claimed by a second try', async () => {
  // The answer to `invite/receive_action` is a function that reads this variable at each request,
  // so the same button fails first and succeeds once the variable is false.
  let isOffline = true
  const reward = {
    id: 4,
    title: '邀请1位好友',
    type: 1,
    name: '口诀',
    image: '',
    finish_num: 2,
    people_num: 1,
  }
  const page = await openPage('/pages/share/share_get', {
    edition: 'web',
    answers: {
      'invite/gift': {
        lists: [
          { ...reward, status: 1, object_type: 1, object_ids: 9 },
          { ...reward, id: 5, status: 0 },
        ],
        total_page: 1,
      },
      'invite/receive_action': () => (isOffline ? 'offline' : {}),
    },
  })
  const claim = () => page.tap('.sheet .submit')
  expect(decodeURIComponent(wechat.offered.link)).toMatch(/practice\?pid=10001$/)
  expect(page.find('未完成')).toBeTruthy()
  expect(page.text()).toMatch(/邀请1位好友\s*口诀\s*成功邀请2人\(2\/1\)/)
  await page.tap('立即领取')
  await claim()
  page.dialog()!.answer('ok')
  await page.settle()
  expect(page.find('已领取')).toBeUndefined()
  isOffline = false
  // The sheet must still be open after the failed claim, as this tap uses its button without
  // tapping "立即领取" again.
  await claim()
  expect(page.toast()).toBe('领取成功!')
  expect(page.find('已领取')).toBeTruthy()
})

test('each reward is claimed with the product that was chosen for it', async () => {
  const reward = (id: number) => ({ id, title: `奖励${id}`, type: 2, status: 1, object_type: 1 })
  const book = { id: 5, name: '口诀', type: 1, status: 1, object_type: 2, object_ids: 9 }
  const page = await openPage('/pages/share/share_get', {
    answers: {
      'invite/gift': ({ fields: { page } }: SentRequest) => ({
        lists: page === '1' ? [book, reward(4)] : [reward(6)],
        total_page: 2,
      }),
      'invite/product': ({ fields: { id } }: SentRequest) => ({
        lists: [1, 2].map(n => ({ id: 10 * id + n, title: `课程${id}${n}`, cover_img: `/${id}${n}.png` })),
      }),
      'invite/spec': { lists: [31, 32].map(id => ({ id, name: `封面${id}` })) },
      'invite/receive_action': null,
    },
  })
  const choices = () => [...page.root.querySelectorAll<HTMLElement>('.choice')]
  const claimLast = () => page.tap('[role=group] article:last-of-type .van-button')
  await claimLast()
  expect([page.toast(), page.find('.sheet .submit')]).toEqual(['请先选择奖励!', undefined])
  // Confirming the picker without moving it takes its first product, whose id is 10 * id + 1: 41
  // for reward 4 and 61 for reward 6.
  for (const choice of choices()) {
    choice.click()
    await page.settle()
    await page.tap('.van-picker__confirm')
  }
  expect(choices().map(choice => choice.textContent)).toEqual(['课程41', '课程61'])
  expect(page.find('[src="/61.png"]')).toBeDefined()
  await vi.waitFor(() => expect(page.find('取消')).toBeUndefined())
  await claimLast()
  await page.tap('.sheet .submit')
  expect(page.sent('receive_action')[0]!.fields).toMatchObject({ id: 6, product_id: 61 })
  await page.tap('[role=group] .van-button')
  // The covers are requested with the book's `object_ids` 9 as `id` and its `object_type` 2 as
  // `type`.
  expect(page.sent('invite/spec')[0]!.fields).toMatchObject({ id: '9', type: '2' })
  await page.tap('封面32')
  await page.tap('.sheet .address')
  // Stands in for a choice on the address page: the id is left in storage, and the page picks it
  // up after `back()`.
  page.storage.set('app_select_address', { id: 3 })
  back()
  await page.settle()
  await page.tap('.sheet .submit')
  expect(page.sent('receive_action')[1]!.fields).toEqual({ id: 5, product_id: 0, address_id: 3, spec_id: 32 })
})
