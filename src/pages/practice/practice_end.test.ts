/*
 * Opens the result of practice 15 and checks sharing, rewards, reminders, rankings and the links
 * that lead away from the page. `openResult` supplies the result and the group, and a test adds or
 * replaces the answers it needs. Some tests hold a reply back, with `held()` or a promise of their
 * own, so that taps, reloads or other replies can come first. Tests that share put a fake
 * `phoneHost` on `window` and delete it at the end, so that later tests don't find it.
 */
import { expect, test, vi } from 'vitest'
import { pressBack } from '@/runtime/backKey'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

const info = { share_status: 0, day: '2027-03-07', correct_rate: 70, every_tips: '<p>再做一遍</p>' }
const members = ['阿美', '小周', '大白', '糖糖', 'Lucky'].map((nickname, id) => ({
  id,
  nickname,
  avatar: '',
}))
const group = {
  name: '上岸加油站',
  signature: '天天都练',
  group_desc: '<p>每天十题</p>',
  level: 2,
  members,
  undone_num: 2,
  remind_status: 0,
}
const level = {
  status: 2,
  correct_num: 1000,
  next_num: 1000,
  need_num: 0,
  next_level: '黄金',
  next_icon: '/gold.png',
}

const openResult = (answers: PageOptions['answers'] = {}, options: PageOptions = {}) =>
  openPage('/pages/practice/practice_end?id=15', {
    answers: { 'every/fruit': { info, group }, ...answers },
    ...options,
  })

test('the analysis opens only when the user has shared the practice and the server knows it', async () => {
  const share = vi.fn(async () => false)
  window.phoneHost = { share }
  let share_status = 0
  // The server first refuses to record the share. The second time it records it, but the reply
  // gets lost, so only a new answer from `every/fruit` with `share_status` 1 can tell the page.
  const replies = [
    () => ({ code: 0, msg: '请稍后再试' }),
    () => {
      share_status = 1
      return 'offline'
    },
  ]
  const { tap, text, toast, sent, settle, stack } = await openResult({
    'every/fruit': () => ({ info: { ...info, share_status }, group }),
    'every/share_action': () => replies.shift()!(),
  })
  async function shareNow() {
    await tap('查看解析并提醒组员做题')
    await vi.waitFor(() => tap('微信好友'))
    await settle()
  }
  await shareNow()
  expect(toast()).toBe('分享失败')
  expect(sent('every/share_action')).toHaveLength(0)
  expect(share).toHaveBeenCalledWith(
    'friend',
    expect.objectContaining({
      title: '小林同学邀请你加入每日一练',
      href: `${location.origin}/#/?sid=10001`,
    }),
  )

  share.mockResolvedValue(true)
  await shareNow()
  expect(text()).not.toContain('重做一遍')
  // The share itself has succeeded, so this tap only reports it again. That makes two requests to
  // `every/share_action`, while `share` stays at two calls, one that gave false and one that gave
  // true.
  await tap('查看解析并提醒组员做题')
  expect(text(), 'though the answer was lost').toContain('重做一遍')
  expect(sent('every/share_action').map(({ fields }) => fields)).toEqual([{ type: 1 }, { type: 1 }])
  expect(share).toHaveBeenCalledTimes(2)
  await tap('查看解析')
  expect(stack()).toEqual(['/pages/practice/analysis?id=15'])
  delete window.phoneHost
})

test('a chest can be claimed once, and shows the points that the server gives', async () => {
  const claim = held()
  const { tap, text, find, sent, settle, root } = await openResult({
    'every/box_level': {
      box: { box_icon: '/box.png', left_num: 2, right_num: 3, continua_num: 5 },
      level: { icon: '/l.png', percentage: 100 },
      tasks: [
        { id: 1, name: '3天', value: 3, status: 2 },
        { id: 2, name: '5天', value: '5', status: 1 },
        { id: 3, name: '新任务', icon: '/new.png', value: 0, status: 0 },
      ],
    },
    'every/level': { info: level },
    'every/box_action': claim.answer,
    'every/level_action': claim.answer,
  })
  const shows = (words: string) => text().includes(words)
  // The button is looked up at each use, since the list loads again during the test. Index 1 is
  // the chest for 5 days, which has status 1 and can be claimed.
  const claimButton = () => [...root.querySelectorAll<HTMLElement>('.task .van-button')][1]!

  expect(text()).toContain('2/3')
  await tap('[src="/box.png"]')
  // The last task has a `value` of 0, and a progress divided by it would be NaN or Infinity.
  expect(root.innerHTML).not.toMatch(/NaN|Infinity/)
  // `continua_num` is 5, but the progress of a task stops at its own value, so the chest for 3
  // days shows 3/3 and not 5/3.
  expect(text()).toContain('3天3/3')
  expect(text(), 'reached').not.toContain('5/5')
  const last = find('[src="/new.png"]')!.parentElement!
  expect(last.querySelector('button')!.disabled, 'not reached yet').toBe(true)
  // Both clicks happen before Vue renders again, so a button that is disabled only by the next
  // rendering wouldn't stop the second one. The three clicks of this test must lead to two
  // requests, one before the refusal and one after it.
  claimButton().click()
  claimButton().click()
  claim.next({ code: 0, msg: '活动已结束' })
  await settle()
  expect(shows('获得奖励')).toBe(false)
  claimButton().click()
  // The list of chests loads again before the server answers the claim. The answer must still mark the right chest.
  dispatchEvent(new Event('online'))
  await settle()
  claim.next({ score: 10 })
  await settle()
  expect(sent('every/box_action').map(({ fields }) => fields)).toEqual([{ id: 2 }, { id: 2 }])
  expect(text()).toContain('获得奖励：10积分')
  // The server's list still has status 1 for this chest, so the page itself has to mark it as
  // claimed.
  expect(claimButton().textContent).toContain('已领取')

  const asked = sent('every/level').length
  await tap('.chest')
  expect(sent('every/level')).toHaveLength(asked + 1)

  // The server refuses to open the chest for the user's level. The pop-up with the chest can still be closed.
  await tap('[alt=做题等级]')
  expect(text()).toContain('已累计答对题数：1000题升级为黄金')
  expect(find('[src="/gold.png"]')).toBeDefined()
  await tap('开启宝箱')
  await tap('.van-button--loading')
  claim.next({ code: 0, msg: '还没有达到' })
  await settle()
  expect(sent('every/level_action')).toHaveLength(1)
  expect(shows('获得奖励')).toBe(false)
  // The last overlay in the document belongs to the pop-up opened last. Once it is closed,
  // `pressBack` finds nothing more to close and returns false.
  const overlay = [...root.querySelectorAll<HTMLElement>('.van-overlay')].at(-1)!
  overlay.click()
  await settle()
  expect(pressBack()).toBe(false)
  await tap('[alt=做题等级]')
  expect(pressBack(), 'it opens again').toBe(true)
})

test('a tap on the level shows how many right answers are missing for the next one', async () => {
  // The figures fit together: 800 of the 1000 in `next_num` are reached and 200 are missing, which
  // makes the 80% on the badge.
  const figures = { done_num: 950, correct_rate: 84, correct_num: 800, need_num: 200 }
  const { tap, text, find, root } = await openResult({
    'every/box_level': { level: { icon: '/l.png', percentage: 80 } },
    'every/level': { info: { ...level, ...figures, status: 1, icon: '/now.png', next_icon: '/next.png' } },
  })
  expect(text()).toContain('80%')
  await tap('[src="/l.png"]')
  expect(find('.van-loading')).toBeUndefined()
  expect(text()).toContain('总做题数950题正确率84%')
  const icons = [...root.querySelectorAll('.now img')].map(icon => icon.getAttribute('src'))
  expect(icons.slice(0, 2)).toEqual(['/now.png', '/next.png'])
  expect(text()).toContain('再答对200题晋级下一等级800/1000')
})

test('two taps send one reminder, and only one that has arrived is shown as sent', async () => {
  const reminder = held()
  const { tap, text, sent, settle, find } = await openResult({
    'group/remind': reminder.answer,
  })
  expect(text()).toContain('还有2名成员未完成zure')
  // Not all five members are named on the page: the third, 大白, is shown, but the fourth, 糖糖,
  // isn't.
  expect([find('大白'), find('糖糖')].map(Boolean)).toEqual([true, false])
  await tap('[aria-label=小组说明]')
  expect(find('每天十题')).toBeDefined()
  const button = find('一键提醒')!
  button.click()
  button.click()
  await settle()
  expect(text()).toContain('发送中...')
  // After a lost request the button offers 一键提醒 again, and the next tap sends the second of the
  // two requests counted below.
  reminder.next('offline')
  await settle()
  await tap('一键提醒')
  reminder.next({ code: 1 })
  await settle()
  expect(text()).toContain('已提醒')
  expect(sent('group/remind')).toHaveLength(2)
})

test('each tab shows its own ranking, even if that of the other tab arrives later', async () => {
  const replies: ((reply: unknown) => void)[] = []
  const ranks = (name: string) => ({
    lists: Array.from({ length: 4 }, (_, i) => ({
      name: i ? name : '',
      num: 2,
      avatars: ['/a.png', '/b.png'],
      done_num: 9 - i,
    })),
    total_page: 2,
  })
  const { tap, text, sent, settle, root, top } = await openResult({
    'group/board': ({ fields }: SentRequest) =>
      new Promise(resolve => replies.push(() => resolve(ranks(`第${fields.type}组`)))),
  })
  top().scroller!.scrollTop = 900
  await tap('周榜')
  expect(top().scroller!.scrollTop).toBe(0)
  // The reply for the tab now open arrives first, then the one for the tab that the user has left.
  // The late one must not replace the ranking on screen.
  replies[1]!(0)
  replies[0]!(0)
  await settle()
  expect(text()).toContain('第2组')
  expect(text()).toContain('本周做题数9')
  expect(text()).not.toContain('第1组')
  expect(text()).toContain('未命名小组')
  expect(root.querySelectorAll('svg.place')).toHaveLength(3)
  expect(root.querySelector('b.place')!.textContent).toBe('4')
  expect(root.querySelectorAll('.cluster')[0]!.querySelectorAll('i')).toHaveLength(2)
  expect(sent('group/board').map(({ fields }) => fields.type)).toEqual(['1', '2'])
})

// All four values mean that there is no group. `{}` and `[]` are truthy in JavaScript, so a plain
// check for truthiness would take them for a group.
test.each([[null], [false], [{}], [[]]])('without a group (%j) the user can found one', async none => {
  const { text, tap, opened } = await openResult({
    'every/fruit': { info: { ...info, share_status: '1' }, group: none },
  })
  expect(text()).toContain('还差1人组队成功')
  await tap('重做一遍')
  expect(opened()).toBe('/pages/practice/practice?type=1&date=2027-03-07')
})

test('an invitation links to the user’s own study group, and a tap on the advert opens the page that it names', async () => {
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  const { tap, text, opened, sent, find } = await openResult({
    'every/fruit': {
      info: {
        ...info,
        every_er_code: '/code.png',
        button_name: '/offer.png',
        button_url: '/pages/free/free',
      },
      group,
    },
  })
  expect(sent('every/fruit')[0]!.fields).toEqual({ id: '15' })
  expect(text()).toContain('正确率70%再做一遍')
  expect(find('img[src="/code.png"]')).toBeDefined()
  await tap('添加组员')
  await vi.waitFor(() => tap('微信好友'))
  expect(share).toHaveBeenCalledWith(
    'friend',
    expect.objectContaining({ href: `${location.origin}/#/pages/group/group?sid=10001` }),
  )
  // `button_name` holds the address of a picture and not a label, so the advert is found by its
  // `src`.
  await tap('[src="/offer.png"]')
  expect(opened()).toBe('/pages/free/free')
  delete window.phoneHost
})

test('in a browser, the note about points closes, and the hint to share below it stays open', async () => {
  const { tap, top } = await openResult({}, { edition: 'web' })
  await tap('添加组员')
  await tap('怎么样一天赚1000积分？')
  // Two layers are open, the hint and the note above it. 知道了 must close only the upper one, which
  // takes the count from 2 to 1.
  expect(top().presses).toBe(2)
  await tap('知道了')
  expect(top().presses).toBe(1)
})

test('a friend who has joined meanwhile is shown when the user returns', async () => {
  const result: Record<string, unknown> = { info, group: null }
  const { text, settle } = await openResult({ 'every/fruit': () => result })
  // The server's answer is this same object at each request, so the page learns of the group only
  // when `visibilitychange` makes it load the result again.
  result.group = group
  document.dispatchEvent(new Event('visibilitychange'))
  await settle()
  expect(text()).toContain('上岸加油站Lv.2天天都练')
})

test('if the level can’t load, the next tap tries again; just after a reward, it fails without an error', async () => {
  let answer: unknown = 'offline'
  const { tap, text, dialog, find } = await openResult({
    'every/box_level': { level: { icon: '/l.png', percentage: 100 } },
    'every/level': () => answer,
    'every/level_action': { score: 50 },
  })
  const badge = '[alt=做题等级]'
  await tap(badge)
  expect(dialog()?.title).toBe('出错啦！')
  dialog()!.answer('ok')
  expect(pressBack(), 'nothing is left open').toBe(false)
  answer = { info: level }
  await tap(badge)
  // The level is requested again after the reward, and from here on that request fails. The user
  // has the points already and must see neither an error nor a chest that looks ready to open.
  answer = 'offline'
  await tap('开启宝箱')
  expect(text()).toContain('获得奖励：50积分')
  await tap('.chest')
  expect([dialog(), !!find('.ready')]).toEqual([undefined, false])
})
