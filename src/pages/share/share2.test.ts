/*
 * Checks the invitation page: rewards for invited friends, the newcomer's gift, shared links and
 * posters. Claims are verified by the fields the page sends, since the marks on screen and the
 * item claimed must agree. Time is faked for all tests, so delays and fading sheets move on only
 * when a test advances the clock or waits with `vi.waitFor`. The tests that share a link also read
 * what the page has offered to WeChat.
 */
import codes from 'qrcode'
import { beforeEach, expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

beforeEach(() => {
  vi.useFakeTimers()
})

/** A course that can be claimed without an address, as no books are sent with it. */
const item = (object_id: number) => ({
  title: `课程${object_id}`,
  image: `/${object_id}.png`,
  object_id,
  object_type: '1',
  basic_type: '5',
})

/**
 * Item ids carry the reward's id: reward 1 has 11 to 13, reward 2 has 21 to 23. A claimed id
 * therefore shows which reward it came from.
 */
const tier = (id: number, people_num: string) => ({
  id,
  name: `奖励${id}`,
  people_num,
  receive_status: '0',
  receive_type: '0',
  items: [1, 2, 3].map(n => item(10 * id + n)),
})

/**
 * Ten invited friends are enough for the rewards that need 5 and 9, but not for the one that needs
 * 11.
 */
const info = { mid: 7, invite_num: '10', gift_status: '0' }

test('a reward is claimed only once, with the item that the user marked, and the marks on other rewards stay', async () => {
  // `receive_val` names the item that was taken, so course 42 has to appear as marked.
  const claimed = { ...tier(4, '3'), receive_status: '1', receive_type: '1', receive_val: '42' }
  const page = await openPage('/pages/share/share2', {
    edition: 'web',
    answers: {
      'invite/index': { info, share: { title: '邀请' } },
      'invite/invite': ({ fields: { type, page } }: SentRequest) => ({
        lists:
          type === '2'
            ? [
                tier(1, '5'),
                tier(2, '9'),
                { ...tier(3, '11'), items: null, title: '神秘礼物', image: '/secret.png' },
                claimed,
              ]
            : Array.from({ length: page === '1' ? 10 : 2 }, (_, i) => ({
                nickname: `好友${page}${i}`,
                invite_num: 8,
                day: '1月5日',
              })),
      }),
      'invite/receive_action': { code: 1, msg: '领取成功' },
    },
  })
  const claims = () => page.sent('receive_action').map(({ fields }) => fields.object_id)
  const buttons = () => [...page.root.querySelectorAll<HTMLElement>('.card footer button')]
  // Page 1 brings ten friends and page 2 two more. The set counts each name once, even if it is
  // shown repeatedly.
  expect(new Set(page.text().match(/好友\d+/g))).toHaveLength(12)
  expect(page.find('1月5日')).toBeDefined()
  await page.tap('实时榜单')
  expect(page.text()).toContain('成功邀请 8 个朋友')
  expect(page.find('[aria-label=第2名]')).toBeDefined()
  await page.tap('邀请奖励')
  expect(buttons().map(button => button.textContent)).toEqual(['立即领取', '立即领取', '立即邀请', '已领取'])
  // Reward 3 has no items and falls back to its own title and picture.
  for (const shown of ['奖励2', '[src="/22.png"]', '神秘礼物', '[src="/secret.png"]'])
    expect(page.find(shown), shown).toBeDefined()
  expect(page.text()).toContain('邀请人数：10/5')
  expect(page.find('课程42')!.closest('[aria-pressed=true]')).toBeTruthy()

  await page.tap('立即邀请好友')
  expect(page.find('点击右上角分享到朋友圈')).toBeDefined()
  // Reward 3 is still out of reach: its button must not send a claim, which the exact list of
  // claims below confirms.
  buttons()[2]!.click()
  await page.tap('课程12')
  await page.tap('课程23')
  // The scripted server keeps calling reward 1 unclaimed, so it is the page that has to hold back
  // the second and third press.
  for (let i = 0; i < 3; i++) {
    buttons()[0]!.click()
    await page.settle()
  }
  expect(claims()).toEqual([12])
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  buttons()[1]!.click()
  await page.settle()
  // The mark on course 23 was set before reward 1 was claimed and has to survive that claim.
  expect(claims()).toEqual([12, 23])
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  buttons()[3]!.click()
  await page.settle()
  expect(page.opened()).toBe('/pages/study/study')
})

test('a newcomer gets the gift and option marked on screen, not one marked before', async () => {
  const gift = (id: number, object_type: number, items: number[]) => ({
    id,
    title: `礼物${id}`,
    image: '',
    object_type,
    items: items.map(n => ({ id: n, title: `选项${n}` })),
  })
  // While claims are refused the sheet stays open, so several choices can be tried in a row.
  let refuses = true
  const page = await openPage('/pages/share/share2', {
    edition: 'web',
    answers: {
      'invite/index': { info: { ...info, gift_status: '1', qrcode: '/qr.png' }, share: { title: '邀请' } },
      'invite/invite': { lists: [] },
      'invite/gift_receive': { lists: [gift(1, 1, [11, 12]), gift(2, 1, []), gift(3, 2, [])] },
      'invite/gift_spec': { info: { title: '礼物3', image: '' }, specs: [{ id: 31, name: '蓝色' }] },
      'invite/gift_action': () => (refuses ? { code: 0, msg: '稍后再试' } : {}),
    },
  })
  const claims = () => page.sent('gift_action').map(({ fields }) => fields)
  const submit = () => page.tap('.van-popup .van-button')
  await submit()
  expect(page.toast()).toBe('请选择新手福利')
  await page.tap('礼物1')
  await submit()
  expect(page.toast()).toBe('请选择规格')
  await page.tap('选项12')
  expect(page.find('.chips .chosen')?.textContent?.trim()).toBe('选项12')
  await submit()
  await page.tap('礼物2')
  await submit()
  // Tapping an option also selects its gift: the choice goes from gift 2 back to gift 1 without a
  // tap on gift 1.
  await page.tap('选项12')
  await submit()
  // Gift 2 has no options and is sent with `spec_id` 0, not with the 12 marked earlier under gift
  // 1.
  expect(claims()).toEqual([
    { id: 1, spec_id: 12, address_id: 0 },
    { id: 2, spec_id: 0, address_id: 0 },
    { id: 1, spec_id: 12, address_id: 0 },
  ])

  // Gift 3 differs in `object_type` and has no options in the list; its sheet replaces the list of
  // gifts.
  await page.tap('礼物3')
  await submit()
  // Waits until the sheet with the list of gifts has faded out.
  await vi.advanceTimersByTimeAsync(500)
  expect(page.find('礼物1')).toBeUndefined()
  await page.tap('重新选择')
  await vi.waitFor(() => expect(page.find('重新选择')).toBeUndefined())
  // Option 12 is still marked under gift 1, so the claim below carries it without another tap.
  await page.tap('礼物1')
  refuses = false
  await submit()
  expect(claims().at(-1)).toEqual({ id: 1, spec_id: 12, address_id: 0 })
  expect(page.root.textContent).toContain('已领取新手福利 等待激活')
  await vi.waitFor(() => expect(page.find('选项12')).toBeUndefined())
  expect(page.find('[src="/qr.png"]')).toBeDefined()
})

test('if the answer to a newcomer’s claim was lost, the next try shows the claimed gift', async () => {
  // Used up in order: the first claim gets no answer, the second is refused because the gift has
  // already been claimed.
  const answers: unknown[] = ['offline', { code: 0, msg: '您已领取过新手福利' }]
  let gift_status = 1
  const page = await openPage('/pages/share/share2', {
    edition: 'web',
    answers: {
      'invite/index': () => ({
        info: { ...info, gift_status, qrcode: '/qr.png' },
        invite: { title: '礼物1', image: '/gift.png', receive_type: 2 },
        share: { title: '邀请' },
      }),
      'invite/invite': { lists: [] },
      'invite/gift_receive': { lists: [{ id: 1, title: '礼物1', image: '', object_type: 1, items: [] }] },
      'invite/gift_action': () => answers.shift(),
    },
  })
  await page.tap('礼物1')
  await page.tap('立即领取')
  await page.tap('确定')
  // From here on, the server's data says that the lost claim was made. The refusal must then lead
  // to the claimed gift, not to an error.
  gift_status = 2
  await page.tap('立即领取')
  expect(page.text()).toContain('等待激活')

  gift_status = 3
  // Makes the page load again, which is how it learns that the gift is now activated.
  renewScreen()
  await page.settle()
  expect(page.find('.activated [src="/gift.png"]')).toBeDefined()
  expect(page.find('.activated')!.textContent).toContain('礼物1')
  await page.tap('立即查看')
  expect(page.opened()).toBe('/pages/order/order_list')
  back()
  await page.settle()
  await vi.waitFor(() => expect(page.find('礼品激活成功')).toBeUndefined())
})

test.each([
  ['pages/invite/index', '点击邀请好友'],
  ['pages/share/share2', '马上邀请好友'],
])('a link shared on %s names the user who shares it, not their inviter', async (route, button) => {
  // The same index answers both routes. Its `mid` 7 is the current user, while 5 in the address is
  // the one who invited them; the link must carry 7.
  const index = { info, share: { title: '邀请' } }
  const page = await openPage(`/${route}?invite_id=5`, {
    edition: 'web',
    answers: { 'gift/index': index, 'gift/invite': { lists: [] }, 'invite/index': index },
  })
  await page.tap(button)
  expect(page.find('点击右上角分享到朋友圈')).toBeDefined()
  expect(wechat.offered.link).toContain(`#/${route}?invite_id=7`)
})

test('the QR codes on both posters name the user who invites', async () => {
  // The spy still calls the real function, so posters are drawn as usual. It works although the
  // page loads the library later, because both get the same module object.
  const code = vi.spyOn(codes, 'toDataURL')
  const page = await openPage('/pages/share/share2?active=5', {
    answers: {
      'invite/index': {
        info: {
          ...info,
          gift_status: '1',
          avatar: '/me.png',
          achieve_name: '达人',
          next_num: '20',
          next_name: '领袖',
          invite_rule: '<p>满十人有礼</p>',
        },
      },
      'invite/gift_receive': { lists: [{ id: 1, title: '礼物1', object_type: 1 }] },
    },
  })
  expect(page.sent('invite/index')[0]!.fields.active).toBe('5')
  // The gift sheet opens by itself for a newcomer and has to be gone before the rest is used.
  await page.tap('[aria-label=关闭]')
  await vi.waitFor(() => expect(page.find('礼物1')).toBeUndefined())
  await page.tap('邀请奖励')
  expect(page.text()).toContain('我的成就：达人邀请20人可解锁[领袖]')
  expect(page.find('[src="/me.png"]')).toBeDefined()
  for (const poster of ['我的邀请海报', '我的成就海报']) {
    // Otherwise the call made for the first poster would satisfy the check for the second.
    code.mockClear()
    await page.tap(poster)
    await vi.waitFor(() => expect(code.mock.calls[0]?.[0]).toContain('#/pages/share/share2?invite_id=7'))
  }
  await page.tap('规则')
  expect(page.find('满十人有礼')).toBeDefined()
  await page.tap('.round[aria-label=首页]')
  expect(page.stack()).toEqual(['/pages/index/index'])
})
