/*
 * Covers an invitation from both sides: the sender, who claims rewards for friends, and the
 * friend, who arrives by a link, signs up and may get a gift. Several tests feed the pages fixed
 * answers. The last one runs the whole sign-up against a sample server and then asks that server
 * whether the sender's count has gone up. In between, the sender's id waits in the storage, under
 * a key that depends on the route of the link.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { sampleUser } from '../../../server/users'
import { openPage } from '../../../tests/openPage'
import { nextReward } from './inviteTiers'

// The exact countdown texts would otherwise change while a test runs, and the delays of one or two
// seconds would have to be waited for.
beforeEach(() => {
  vi.useFakeTimers()
})

/** The time that the countdowns begin with, in milliseconds: a day, two hours, three minutes and four seconds. */
const millisecond = 93_784_000

/**
 * The id equals the number of friends needed, so an expected id or title tells which reward is
 * meant.
 */
const tier = (people_num: number) => ({
  id: people_num,
  people_num,
  receive_status: 0,
  receive_type: 0,
  items: [{ title: `奖励${people_num}`, image: `/${people_num}.png`, object_id: 1, object_type: 1 }],
})

// The hint holds how many friends are still missing and the reward's name: with 4 friends and a
// reward at 5, that is 1. The reward at 9 is not announced to someone with 5 friends, who is still
// 4 short. With nothing left to reach there is no hint either.
test.each([
  [0, [1, 3, 5], [1, '奖励1']],
  [1, [2, 3, 5], [1, '奖励2']],
  [2, [1, 3, 5], [1, '奖励3']],
  [4, [1, 3, 5, 9], [1, '奖励5']],
  [5, [1, 3, 5, 9], undefined],
  [3, [1, 3], undefined],
  [0, [], undefined],
])('with %i friends invited and rewards for %j friends, the next reward is %j', (invited, needed, hint) => {
  const next = nextReward(needed.map(tier), invited)
  expect(next && [next.num, next.goods_name]).toEqual(hint)
})

// Claimable rewards go first: with 5 friends and the rewards for 1 and 3 claimed, the one for 5 is
// ready. Once that is claimed too, the page counts on to the next, 9 - 5 = 4, although
// `nextReward` gives nothing at that distance.
test.each([
  [5, [], '可立即领取'],
  [5, [1, 3], '可立即领取'],
  [5, [1, 3, 5], '邀请 4 位好友即可领取「奖励9」'],
  [9, [1, 3, 5, 9], '已全部领取奖励'],
])('with %i friends and the rewards %j claimed, the page says "%s"', async (invite_num, claimed, hint) => {
  const lists = [1, 3, 5, 9].map(needed => ({
    ...tier(needed),
    receive_status: Number(claimed.includes(needed)),
  }))
  const page = await openPage('/pages/invite/index', {
    answers: { 'gift/index': { info: { invite_num, millisecond }, share: {} }, 'gift/invite': { lists } },
  })
  expect(page.root.querySelector('.hint')?.textContent).toBe(hint)
  expect(page.text()).toContain('1天02时03分04秒')
  expect(page.find('邀请9人')).toBeDefined()
  expect(page.root.querySelectorAll('[src="/9.png"]'), 'above, and where it is claimed').toHaveLength(2)
  expect(page.text()).toContain(`奖励3(${invite_num}/3)`)
  expect(page.find('新用户注册礼'), 'for newcomers alone').toBeUndefined()
})

test('the button below the QR code claims the last tapped reward', async () => {
  const lists = [1, 3, 9].map(n => ({
    ...tier(n),
    // The first reward comes by post.
    items: [{ object_type: n === 1 ? 2 : 1, object_id: 10 + n, basic_type: 5, subtitle: `第${n}份礼` }],
  }))
  const page = await openPage('/pages/invite/index', {
    answers: {
      'gift/index': {
        info: { invite_num: 5, er_code: '/code.png', gift_status: 2, invite_rule: '<p>活动至月底</p>' },
        share: {},
      },
      'gift/invite': { lists: [...lists, { ...tier(4), receive_status: 1, receive_type: 3 }] },
      'gift/logs': { lists: [{ nickname: '小周', avatar: '/zhou.png' }] },
      'gift/gifts': {
        info: { wx_code: '/welcome.png', millisecond },
        lists: [{ title: '新人课程', remark: '七天有效' }],
      },
      'invite/receive_product': { info: { title: '教材' } },
      'invite/receive_action'() {
        // The answer of gift/invite holds this same object, so the next load of the list shows the
        // reward as claimed.
        lists[1]!.receive_status = 1
        return null
      },
    },
  })
  expect(page.find('新人课程'), 'for who has just come').toBeDefined()
  // This countdown has no days: a day and two hours are shown as 26 hours.
  expect(page.root.textContent).toContain('26时03分04秒')
  await page.tap('[aria-label=新人课程]')
  expect(page.root.querySelectorAll('[src="/welcome.png"]')).toHaveLength(2)
  expect(page.text()).toContain('小周接受了你的邀请')
  expect(page.find('暂无邀请记录')).toBeUndefined()
  expect(page.root.querySelectorAll('[src="/zhou.png"]'), 'one of them in a seat').toHaveLength(2)
  await page.tap('[aria-label=关闭]')
  await vi.waitFor(() => expect(page.find('七天有效')).toBeUndefined())
  await page.tap('.newcomer')
  for (const told of ['七天有效', '第9份礼', '5元', '活动至月底']) expect(page.find(told), told).toBeDefined()
  const lines = [...page.root.querySelectorAll('.line')].map(line => line.textContent)
  // The third line belongs to the reward for 9 friends, 9 - 5 = 4 short, the fourth to the one for
  // 4, already claimed.
  expect(lines.slice(2)).toEqual(['成功邀请4位好友 即可领取', '已邀请5位好友 已领取奖品'])
  await page.tap('待领取')
  expect(page.toast()).toBe('快去邀请好友吧~')
  for (const [button, opened] of [
    ['已经领取', '/pages/order/order_list'],
    ['查看红包', '/pages/share/share'],
  ] as const) {
    await page.tap(button)
    expect(page.opened()).toBe(opened)
    back()
    await page.settle()
  }
  // Reward 1 is tapped first, then reward 3. Neither tap claims anything while there is a code to
  // scan; the button below the code then claims reward 3, whose object is 10 + 3.
  for (const reward of [...page.root.querySelectorAll<HTMLElement>('article button')].slice(0, 2)) {
    reward.click()
    await page.settle()
  }
  expect(page.sent('receive_action')).toHaveLength(0)
  expect(page.find('[src="/code.png"]')).toBeDefined()
  await page.tap('.scanned button')
  expect(page.sent('receive_action').map(({ fields }) => fields)).toMatchObject([{ id: 3, object_id: 13 }])
  // Gives the page time to load the list again, where reward 3 joins reward 4 as claimed.
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  expect(page.text().match(/已经领取/g)).toHaveLength(2)
  expect(page.find('扫描下方二维码')).toBeUndefined()
  // Reward 1 comes by post, so the button below the code leads to the product here.
  await page.tap('.frame article button')
  await page.tap('.scanned button')
  expect(page.find('教材')).toBeDefined()
})

test('if there is no QR code to scan, a tap claims the reward at once', async () => {
  const page = await openPage('/pages/invite/index', {
    answers: {
      'gift/index': { info: { invite_num: 1 }, share: {} },
      'gift/invite': { lists: [{ ...tier(1), items: [{ object_id: 11, object_type: 1, basic_type: 5 }] }] },
    },
  })
  await page.tap('立即领取')
  expect(page.sent('receive_action')[0]!.fields).toMatchObject({ id: 1, object_id: 11 })
})

// A `receive_status` of 0 is a gift that this user can't get, 1 can be claimed and 2 has been.
// Gifts with `object_type` 2 are sent by post.
test('newcomers get the variant of a gift that they chose; users who aren’t new get no gift', async () => {
  const gift = (id: number, object_type: number, receive_status: number) => ({
    id,
    object_type,
    receive_status,
    image: `/${id}.png`,
    remark: `赠品${id}`,
    fresh_num: 100 + id,
    items: [1, 2].map(n => ({ id: 10 * id + n, title: `选项${id}${n}` })),
  })
  const page = await openPage('/pages/invite/get', {
    answers: {
      'gift/fresh': {
        lists: [gift(3, 2, 1), gift(4, 1, 0), gift(5, 2, 2), gift(6, 1, 1), gift(7, 1, 2)],
      },
      'invite/gift_spec': { info: { title: '教材' } },
    },
  })
  expect(page.text()).toContain('已有：106人领取')
  expect(page.find('[src="/6.png"]')).toBeDefined()
  const posted = [...page.root.querySelectorAll('article')].filter(row => row.textContent!.includes('包邮'))
  expect(posted.map(row => row.textContent!.match(/赠品\d/)?.[0])).toEqual(['赠品3', '赠品5'])
  await page.tap('.done')
  expect(page.opened()).toBe('/pages/order/order_list')
  back()
  await page.settle()
  await page.tap('选项41')
  await page.tap('非新用户不可领取')
  await page.tap('选项62')
  await page.tap('立即领取')
  // There is one request in all, so the tap on gift 4 sent nothing. Variant 62 is the second one
  // of gift 6: 10 * 6 + 2.
  expect(page.sent('fresh_action').map(({ fields }) => fields)).toEqual([
    { id: 6, spec_id: 62, address_id: 0 },
  ])
  await vi.advanceTimersByTimeAsync(2000)
  await page.settle()
  await page.tap('.frame article footer button')
  expect(page.find('教材'), 'what is sent, and where').toBeDefined()
  await page.tap('已领取')
  expect(page.opened()).toBe('/pages/study/study')
})

test('an invitation opened by a signed-in user doesn’t count for somebody who signs up later on the same phone', async () => {
  for (const route of ['pages/invite/index', 'pages/share/share2']) {
    const page = await openPage(`/${route}?invite_id=5`, { edition: 'web' })
    // The two routes store the sender under different keys, so both keys are checked after each.
    expect([page.storage.get('invite_id'), page.storage.get('invite_id_2')]).toEqual([undefined, undefined])
  }
})

test.each([
  ['pages/invite/index', 'invite_id_2', '/pages/invite/register', '口袋大小，随时翻看'],
  ['pages/share/share2', 'invite_id', '/pages/share/register', '注册即可领取新手福利'],
])('a friend who signs up by the link %s counts for its sender', async (route, key, form, promised) => {
  const server = await createSampleServer()
  const friends = async () => {
    const headers = { authorization: sampleUser.token }
    const answer = await server.request('/mobile/gift/index', { headers })
    return (await answer.json()).data.info.invite_num
  }
  const before = await friends()
  // The sender's details fail to load at first, to show that a retry recovers. Afterwards,
  // undefined leaves the request to the sample server.
  let isLost = true
  const page = await openPage(`/${route}?invite_id=${sampleUser.id}`, {
    edition: 'web',
    user: null,
    server: request => server.fetch(request),
    answers: { 'authorize/invite': () => (isLost ? 'offline' : undefined) },
  })
  await vi.waitFor(() => expect(page.opened()).toBe('/pages/login/login'))
  expect(page.storage.get(key)).toBe(String(sampleUser.id))
  await vi.waitFor(() => page.tap('.van-checkbox__icon'))
  await page.tap('微信登录')
  await page.tap('允许（新用户）')
  await vi.waitFor(() => expect(page.opened()).toContain(`${form}?invite_id=${sampleUser.id}&lid=`))
  await vi.waitFor(() => expect(page.text()).toContain('加载失败'))
  isLost = false
  await page.tap('加载失败，点击重试')
  await vi.waitFor(() => expect(page.text()).toContain(sampleUser.nickname))
  expect(page.text()).toContain(promised)
  expect(page.storage.get(key), 'for who steps out and comes back').toBe(String(sampleUser.id))

  const submit = () => page.tap('立即绑定')
  await submit()
  expect(page.toast()).toBe('请输入手机号')
  // Twelve digits are one too many. The form checks phone number, code and subject in this order,
  // so each gap filled below brings up the next message.
  await page.type('input[type=tel]', '137001370001')
  await submit()
  expect(page.toast()).toBe('请输入正确手机号')
  // This is the sender's own number: it passes the checks of the form, but the server refuses it
  // at the end.
  await page.type('input[type=tel]', sampleUser.mobile)
  await submit()
  expect(page.toast()).toBe('请输入验证码')
  await page.type('input[autocomplete=one-time-code]', '123456')
  await submit()
  expect(page.toast()).toBe('请选择学科')
  await page.tap('我的学科')
  await page.tap('确认')
  await submit()
  await vi.waitFor(() => expect(page.toast()).toBe('该手机号已绑定其他微信'))

  await page.type('input[type=tel]', '137 0013 7000')
  // The refused attempt has already been sent, so the three quick clicks are counted from here and
  // may add just one request.
  const asked = page.sent('wechat_mobile').length
  for (let i = 0; i < 3; i++) page.find('.card .van-button')!.click()
  await vi.waitFor(() => expect(page.toast()).toBe('绑定成功'))
  await vi.advanceTimersByTimeAsync(1000)
  await page.settle()
  expect(page.sent('wechat_mobile')).toHaveLength(asked + 1)
  expect(page.opened()).toBe(`/${route}`)
  expect(await friends()).toBe(before + 1)
  // The stored sender is gone once the friend is bound, but not earlier: it was still there while
  // the form was open.
  expect(page.storage.get(key)).toBeUndefined()
})
