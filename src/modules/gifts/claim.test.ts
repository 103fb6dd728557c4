/*
 * Drives the claiming of gifts through opened pages with stubbed server answers, and checks the
 * requests that go out and what the user then sees. The first two tests mount a page of their own
 * that hands out its `useClaim` state, so they can start claims made by `tierClaim` and
 * `newcomerClaim` directly. The first sends a table of gifts through that one state, one after
 * another, so that leftovers of an earlier claim would show up in the next request. The later
 * tests open the app's own pages and begin with what the server says about a gift or reward.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { h } from 'vue'
import { addressesChanged } from '@/modules/address/addresses'
import { studyChanges } from '@/modules/study/studyChanged'
import { emptyPages, openPage } from '../../../tests/openPage'
import ClaimSheet from './ClaimSheet.vue'
import { type NewcomerGift, newcomerClaim, type TierItem, tierClaim } from './claims'
import { type Claim, type ClaimState, useClaim } from './useClaim'

// The tests move the clock themselves, for example past the 1500 ms that `useClaim` waits before
// it reloads the page's data.
beforeEach(() => {
  vi.useFakeTimers()
})

/**
 * With the default `basic_type` of 0, `item(1)` is a course with books and needs an address, while
 * `item(1, 5)` is claimed at once.
 */
const item = (object_type: number, basic_type = 0): TierItem => ({
  title: '奖励',
  image: '',
  object_id: 5,
  object_type,
  basic_type,
})
const gift = (object_type: number, options: number[] = []): NewcomerGift => ({
  id: 9,
  title: '礼品',
  image: '',
  object_type,
  items: options.map(id => ({ id, title: `选项${id}` })),
})

/**
 * The ids tell where an address came from. 3: the server sent it with the sheet. 7: it was picked
 * earlier for something else. 8: it was picked for this gift.
 */
const home = { id: 3, province: '江苏省', city: '南京市', district: '', address: '', name: '', mobile: '' }
const specs = [
  { id: 21, name: '蓝色' },
  { id: 22, name: '红色' },
]
/**
 * `option` is the version marked on the card. With 31 marked, the claim sends 31, unless the sheet
 * brings specs of its own: then the choice starts again at 0 and the user is asked for one.
 */
const fresh = (one: NewcomerGift, option?: number) => newcomerClaim('gift/fresh_action', one, option, {})

/**
 * The kinds of gifts. Each has a name, the claim, what the server sends for the sheet, what the user does in the sheet,
 * and the fields that the app must then send.
 */
const kinds: [string, Claim, { specs?: typeof specs; address?: typeof home }, string[], object][] = [
  [
    'goods',
    tierClaim(1, item(2), {}),
    { address: home },
    [],
    { id: 1, object_id: 5, object_type: 2, spec_id: 0, address_id: 3 },
  ],
  [
    'goods in two colours',
    tierClaim(1, item(3), {}),
    { specs, address: home },
    ['请选择规格', '红色', '+地址'],
    { id: 1, object_id: 5, object_type: 3, spec_id: 22, address_id: 8 },
  ],
  [
    'a course with books',
    tierClaim(1, item(1), {}),
    {},
    ['请选择地址', '+地址'],
    { id: 1, object_id: 5, object_type: 1, spec_id: 0, address_id: 8 },
  ],
  [
    'a course',
    tierClaim(1, item(1, 5), {}),
    {},
    [],
    { id: 1, object_id: 5, object_type: 1, spec_id: 0, address_id: '' },
  ],
  [
    'a tier without items',
    tierClaim(1, undefined, {}),
    {},
    [],
    { id: 1, object_id: 0, object_type: '', spec_id: 0, address_id: '' },
  ],
  ["a newcomer's course", fresh(gift(1)), {}, [], { id: 9, spec_id: 0, address_id: 0 }],
  [
    "a newcomer's course of three",
    fresh(gift(1, [31, 32]), 32),
    {},
    [],
    { id: 9, spec_id: 32, address_id: 0 },
  ],
  [
    "a newcomer's goods, marked on the card",
    fresh(gift(2, [31, 32]), 31),
    { address: home },
    [],
    { id: 9, spec_id: 31, address_id: 3 },
  ],
  [
    "a newcomer's goods, whose colours come before the mark",
    fresh(gift(2, [31, 32]), 31),
    { specs, address: home },
    ['请选择规格', '蓝色'],
    { id: 9, spec_id: 21, address_id: 3 },
  ],
]

/**
 * `useClaim` has to run in the setup of a page, so a small component takes the place of
 * `invite/get`. `claims` is set only when that setup runs, which is why it is read after
 * `openPage`.
 */
async function openClaims(answers: Record<string, () => unknown>) {
  let claims!: ClaimState
  const own = {
    setup() {
      claims = useClaim()
      return () => h(ClaimSheet, { claim: claims })
    },
  }
  const page = await openPage('/pages/invite/get', {
    pages: { ...emptyPages, './pages/invite/get.vue': async () => ({ default: own }) },
    answers,
  })
  return { page, claims }
}

test('a claim sends the address and spec on screen, not those of a gift that was claimed before', async () => {
  let sheet = {}
  const { page, claims } = await openClaims({
    'invite/receive_product': () => ({ info: { title: '奖励', image: '' }, ...sheet }),
    'invite/gift_spec': () => ({ info: { title: '礼品', image: '' }, ...sheet }),
  })
  // This gift needs no sheet, so `start` goes straight to `send`, which stops at the missing
  // choice between 31 and 32 and posts nothing.
  await claims.start(fresh(gift(1, [31, 32])))
  expect(page.toast()).toBe('请选择规格')

  const sent = () => page.requests.filter(({ method }) => method === 'POST')

  for (const [name, claim, answer, steps, fields] of kinds) {
    // The stubs are functions that read `sheet` when a request arrives, so this must be set before
    // the claim starts.
    sheet = answer
    const before = sent().length
    claims.start(claim)
    await page.settle()
    expect(claims.show, name).toBe(claim.shipped)
    for (const step of steps) {
      // A step that begins with '请' is the message expected when the user taps the button too
      // early.
      if (step.startsWith('请')) {
        await page.tap('立即领取')
        expect(page.toast(), name).toBe(step)
      } else if (step === '+地址') {
        // An address that was picked before, for something else, must not be used for this gift.
        page.storage.set('app_select_address', { ...home, id: 7 })
        await page.tap('.address')
        expect(page.opened()).toBe('/pages/setting/address')
        expect(page.storage.get('app_select_address')).toBeUndefined()
        page.storage.set('app_select_address', { ...home, id: 8 })
        history.back()
        await vi.advanceTimersByTimeAsync(500)
        await page.settle()
      } else {
        await page.tap(step)
        expect(page.find('.product p')!.textContent, name).toContain(step)
      }
    }
    // The steps, with their early taps, must not have posted anything. A gift without a sheet is
    // left out because `start` has already sent its claim.
    if (claim.shipped) expect(sent(), name).toHaveLength(before)
    // Two clicks without a pause between them must lead to a single request, since `alone` lets
    // only one claim run at a time.
    for (let i = 0; claim.shipped && i < 2; i++) page.find('立即领取')!.click()
    await page.settle()
    expect(
      sent()
        .slice(before)
        .map(request => request.fields),
      name,
    ).toEqual([fields])
    await vi.advanceTimersByTimeAsync(500)
  }
})

test('an edited address is updated; if the server’s answer to a claim is lost, the page checks the claim', async () => {
  const answers: unknown[] = ['offline', { code: 0, msg: '您已领取过该奖励' }]
  const { page, claims } = await openClaims({
    'invite/receive_product': () => ({ info: { title: '奖励', image: '' }, address: home }),
    'center/address': () => ({ lists: [{ ...home, city: '苏州市' }] }),
    'invite/receive_action': () => answers.shift(),
  })
  // `send` calls `reload` itself only after code 1, which never comes here. So both counted calls
  // are the check that follows a claim without a clear success. The sheet stays open after the
  // first, as `isClaimed` is still false, and closes after the second.
  const reload = vi.fn()
  let isClaimed = false
  claims.start(tierClaim(1, item(2), { reload, isClaimed: () => isClaimed }))
  await page.settle()
  await page.tap('.address')
  // Stands for an edit in the address book. No address is picked, so on return only the changed
  // counter makes `useClaim` load the address with id 3 again.
  addressesChanged()
  history.back()
  await vi.advanceTimersByTimeAsync(500)
  await page.settle()
  expect(page.text()).toContain('苏州市')

  await page.tap('立即领取')
  expect([reload.mock.calls.length, claims.show]).toEqual([1, true])
  await page.tap('确定')
  isClaimed = true
  await page.tap('立即领取')
  expect(page.toast()).toBe('您已领取过该奖励')
  expect([reload.mock.calls.length, claims.show]).toEqual([2, false])
})

test('a newcomer’s gift that isn’t active yet shows the QR code of the group that activates it', async () => {
  const page = await openPage('/pages/share/share2', {
    answers: { 'invite/index': { info: { gift_status: 2, qrcode: '/qr.png' } } },
  })
  expect(page.find('img[src="/qr.png"]')!.closest('.van-popup')!.textContent).toContain('等待激活')
})

// The pairs agree with the `places` that `openReward` looks up.
test.each([
  [1, '/pages/study/study'],
  [3, '/pages/order/order_list'],
  [4, '/pages/members/members'],
])('the button for a claimed gift of type %i opens %s', async (receive_type, place) => {
  const page = await openPage('/pages/share/share2', {
    answers: { 'invite/index': { info: { gift_status: 3 }, invite: { image: '', receive_type } } },
  })
  await page.tap('立即查看')
  expect(page.opened()).toBe(place)
})

test('among the rewards, only goods have the mark "包邮"', async () => {
  const page = await openPage('/pages/invite/index', {
    answers: {
      'gift/index': { info: { invite_num: 0 } },
      'gift/invite': { lists: [1, 2].map(type => ({ id: type, people_num: type, items: [item(type)] })) },
    },
  })
  // The first tile is a course with books. It comes by post, too, but `isGoods` is false for it,
  // so it has no mark.
  expect([...page.root.querySelectorAll('.tiles li')].map(tile => tile.textContent)).toEqual([
    '奖励',
    '包邮奖励',
  ])
})

test('a claimed reward can’t be claimed again', async () => {
  let receive_status = 0
  const page = await openPage('/pages/invite/index', {
    answers: {
      'gift/index': { info: { invite_num: 1 } },
      'gift/invite': () => ({ lists: [{ id: 1, people_num: 1, receive_status, items: [item(1, 5)] }] }),
      'invite/receive_action': () => {
        // From now on, `gift/invite` reports the reward as claimed, which the page learns only by
        // loading its data again.
        receive_status = 1
      },
    },
  })
  const before = studyChanges.value
  await page.tap('立即领取')
  expect(studyChanges.value, 'the lists of study read it').toBeGreaterThan(before)
  // Passes the 1500 ms for which the message stays before the reload.
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  expect(page.find('已经领取')).toBeDefined()
})
