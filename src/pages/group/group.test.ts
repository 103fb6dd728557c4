/*
 * Checks the study group's page for users with and without a group: its actions, invitations,
 * rankings and medals. `openGroup` supplies a group with two medals and an empty board, and each
 * test replaces the answers it needs. Several answers are functions that read a variable at each
 * request, so the server's state can change while the page is open. A `visibilitychange` event
 * then stands for the user's return and makes the page load again.
 */
import { expect, test, vi } from 'vitest'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

/**
 * The numbers fit together: 2 members of the 5 that the next level needs leave a gap of 3, and one
 * member still has practice to do.
 */
const group = {
  name: '夜班小分队',
  signature: '一起上岸',
  group_desc: '<p>五人升级</p>',
  edit_status: '1',
  avatars: ['/group.png'],
  level: '1',
  num: '2',
  next_level_num: '5',
  next_level_gap: '3',
  total_done_num: '9',
  day_rate: '50',
  undone_num: '1',
  remind_status: '0',
  medal_num: '0',
}
const medal = (id: number) => ({
  id,
  icon: '/medal.png',
  name: `勋章${id}`,
  status: '0',
  value: '0',
  un_value: '0',
  un_desc: `还差${id}天`,
  remark: `第${id}关`,
})

/**
 * The caller's answers come last and so replace the defaults of the same name.
 */
const openGroup = (answers: PageOptions['answers'] = {}, query = '', edition?: PageOptions['edition']) =>
  openPage(`/pages/group/group${query}`, {
    edition,
    answers: {
      'group/index': { group, medals: [medal(1), medal(2)] },
      'group/board': { lists: [], more: '0', mine: null },
      ...answers,
    },
  })

test('reminding, renaming and quitting report success only once the server has confirmed it', async () => {
  const refused = { code: 0, msg: '稍后再试' }
  // All three actions answer with this variable, so one assignment changes the outcome of each.
  let answer: unknown = refused
  const reply = () => answer
  // Quitting uses one address for two things: GET only fetches the figures for the question, and
  // any other method really quits.
  const { find, tap, type, text, root, sent, stack, top } = await openGroup({
    'group/remind': reply,
    'group/edit': reply,
    'group/quit': ({ method }: SentRequest) => (method === 'GET' ? { day: '3', done_num: '20' } : answer),
  })
  expect(text()).toMatch(/一起上岸.*LV\.1.*2\/5.*仅需要3人.*2小组人数9小组总做题数50%日完成率/)
  await tap('仅需要3人可提升小组等级')
  expect(text()).toContain('五人升级')
  await tap('[aria-label=关闭]')
  // Remembered to tell later whether this very page is still open or a new one has taken its
  // place.
  const { id } = top()
  // The loop assigns to the outer `answer`, which stays 'offline' afterwards. The renaming and
  // quitting that follow therefore fail too.
  for (answer of [refused, 'offline']) {
    await tap('一键提醒')
    expect(text()).toContain('还有1名成员未完成每日一练')
  }
  await tap('[aria-label=修改信息]')
  const field = () => root.querySelector<HTMLInputElement>('input')!
  expect(field().value).toBe('夜班小分队')
  await type('input', '新名字')
  await tap('[type=submit]')
  // After the failure the form keeps what was typed, while the page still shows the old name.
  expect(field().value).toBe('新名字')
  expect(text()).toContain('夜班小分队')

  await tap('[aria-label=退出小组]')
  expect(text()).toContain('你已在小组3天,累计做题20题')
  await tap('再想想')
  // The dialog takes a moment to disappear, hence the wait. The single request to `group/quit` is
  // the one for the figures.
  await vi.waitFor(() => expect(find('再想想')).toBeUndefined())
  expect(sent('group/quit')).toHaveLength(1)
  // This attempt to quit fails, so the same page must remain.
  await tap('button.van-button--plain')
  expect(top().id).toBe(id)

  // An answer without an error code counts as success, and the same three actions now go through.
  answer = {}
  await tap('一键提醒')
  expect(text()).toContain('已提醒小组成员完成每日一练')
  expect(sent('group/remind').at(-1)!.method).toBe('POST')
  await tap('[type=submit]')
  expect(text()).toContain('新名字')
  expect(sent('group/edit').at(-1)).toMatchObject({
    method: 'POST',
    fields: { name: '新名字', signature: '一起上岸' },
  })
  await tap('button.van-button--plain')
  expect(top().id, 'the page of who has none').not.toBe(id)
  // The new page replaces the old one, so no way back leads to the group just left.
  expect(stack()).toEqual(['/pages/group/group'])
})

// Every one of these empty values must lead to the page for users without a group, though `[]` and
// `{}` are truthy in JavaScript.
test.each([null, false, [], {}])('%j in place of a group means that the user has none', async none => {
  const { text, find } = await openGroup({ 'group/index': { group: none } })
  expect(text()).toMatch(/还差1人组队成功.*小林同学\s*添加组员/)
  expect([find('邀请组员'), find('学习小组')?.textContent]).toEqual([undefined, '学习小组'])
})

test.each([
  ['邀请组员', group],
  ['添加组员', null],
])('“%s” sends an invitation with the user’s id', async (button, group) => {
  const { tap, opened } = await openGroup({ 'group/index': { group } })
  const share = vi.fn(async () => true)
  // Must be set before the tap, as the invitation goes out through the phone's own share function.
  // It is removed right after use so that later tests run without it.
  window.phoneHost = { share }
  await tap(button)
  // The choice of WeChat may not be on screen yet, so the tap is repeated until it succeeds.
  await vi.waitFor(() => tap('微信好友'))
  delete window.phoneHost
  // The closing quote is part of the check: the link must end with the user's id.
  expect(JSON.stringify(share.mock.calls)).toContain('/#/pages/group/group?sid=10001"')
  await tap('进入每日一练')
  expect(opened()).toMatch(/^\/#\/pages\/practice\/practice\?type=0&/)
})

test('the hint that points to WeChat’s menu disappears once the invitation is sent', async () => {
  const { find, settle, tap } = await openGroup({}, '', 'web')
  await tap('邀请组员')
  expect(find('.hint')).toBeDefined()
  // Reports the share as sent, which is the moment the hint has served its purpose.
  wechat.offered.success()
  await settle()
  expect(find('.hint')).toBeUndefined()
})

test('when the user returns, the page shows a friend who has joined the group meanwhile', async () => {
  const none = { name: '夜班', num: 3, medal_num: 0, avatars: [], level: 1 }
  const member = { avatar: '/member.png', unit_school: '省医院', done_num: 8 }
  // Switches both answers at once: before, no group and a ranking of groups, afterwards the group
  // with its members.
  let isJoined = false
  const answers = {
    'group/index': () => ({ group: isJoined ? group : null, medals: [medal(1)] }),
    'group/board': ({ fields: { page } }: SentRequest) => ({
      lists: [isJoined ? { ...member, id: page, nickname: `小周${page}` } : none],
      more: Number(isJoined && page < 2),
    }),
  }
  const { find, text, settle, sent } = await openGroup(answers, '?sid=7')
  expect(sent('group/board')[0]!.fields).toMatchObject({ page: '1', type: '0', group: '1' })
  expect(text()).toMatch(/还差1人组队成功.*夜班.*3人LV.1/)
  isJoined = true
  document.dispatchEvent(new Event('visibilitychange'))
  await settle()
  // The board has two pages, since `more` is 1 for page 1 and 0 for page 2. The row 小周2 appears
  // only after the second request, hence the wait.
  await vi.waitFor(() => expect(text()).toMatch(/夜班小分队.*我的小组.*周榜\s*1小周1省医院\s*8题.*小周2/))
  for (const picture of ['/group.png', '/medal.png', '/member.png'])
    expect(find(`img[src="${picture}"]`), picture).toBeDefined()
  // The inviter's id goes out with the first request only. Returning to the page must not send it
  // again.
  expect(
    sent('group/index').map(({ fields }) => fields.sid),
    'an invitation counts once',
  ).toEqual(['7', undefined])
})

test('the members and the rankings are loaded again when the group’s name or its number of answered questions changes', async () => {
  // A copy, because the answers change it and the other tests share `group`.
  const own = { ...group }
  const { text, tap, type, settle, find } = await openGroup({
    'group/index': () => ({ group: own }),
    'group/board': ({ fields }: SentRequest) =>
      fields.type === '0'
        ? { lists: [{ id: 1, nickname: '小周', done_num: own.total_done_num }] }
        : { lists: [{ name: own.name, num: '2', medal_num: '0', avatars: [], done_num: '9' }] },
    'group/edit': ({ fields }: SentRequest) => {
      own.name = fields.name
    },
  })
  expect(text()).toContain('9题')
  // Changes only the server's side. The page learns of it through the event below, and 19 in the
  // members' list shows that the board was asked again too.
  Object.assign(own, { total_done_num: '19', undone_num: '0' })
  document.dispatchEvent(new Event('visibilitychange'))
  await settle()
  expect(text()).toContain('19题')
  expect(find('一键提醒'), 'nobody is left to remind').toBeUndefined()
  expect(text()).toContain('小组成员已全部完成每日一练')

  await tap('日榜')
  await tap('[aria-label=修改信息]')
  await type('input', '新名字')
  await tap('[type=submit]')
  // Two matches are needed, one from the group itself and one from the ranking. A single one would
  // mean that the ranking still has the old name.
  expect(text().match(/新名字/g)).toHaveLength(2)
})

test('rows that arrive late for one tab never show under another tab', async () => {
  // Keeps one release function per type of board, so the test can answer the tabs in any order.
  const replies: Record<string, (board: unknown) => void> = {}
  const { tap, text, settle } = await openGroup({
    'group/board': ({ fields }: SentRequest) => new Promise(resolve => (replies[fields.type] = resolve)),
  })
  replies[0]!({ lists: [{ id: 1, nickname: '小周', done_num: '8' }], more: '0' })
  await settle()
  expect(text()).toContain('小周')
  await tap('日榜')
  expect(text()).not.toContain('小周')
  await tap('周榜')
  const board = (name: string) => ({
    lists: [{ name, num: '3', medal_num: '6', avatars: [], done_num: '7' }],
    mine: { rank_num: '4', done_num: '2' },
  })
  replies[2]!(board('周冠军'))
  await settle()
  // The answer for the tab left behind comes last. Taking it would put its rows under the tab now
  // open.
  replies[1]!(board('日冠军'))
  await settle()
  expect(text()).toMatch(/4夜班小分队2人每日一练做题2.*周冠军6勋章3人每日一练做题7/)
  expect(text()).not.toContain('日冠军')
})

test('a tap on a medal opens this medal in its newest state', async () => {
  // The swipe moves by the width of a slide, so 390 px per medal makes its position predictable.
  vi.spyOn(HTMLElement.prototype, 'offsetWidth', 'get').mockReturnValue(390)
  // The list gives medal 2 status '0', and this newer answer gives '1' with a date. The date on
  // screen proves that the newer one is used.
  const { find, tap, text, sent, top } = await openGroup({
    'group/medal_info': { info: { ...medal(2), status: '1', get_time: '3月1日达成' } },
  })
  await tap('[alt=勋章2]')
  expect(sent('group/medal_info').map(({ fields }) => fields.id)).toEqual(['2'])
  expect(find('3月1日达成')).toBeDefined()
  expect(text()).toMatch(/勋章1\s*第1关.*还差1天/)
  expect(find('.medal img')!.getAttribute('src')).toBe('/medal.png')
  // One width to the left is the second slide, the medal that was tapped.
  expect(find('.van-swipe__track')!.style.transform).toContain('-390px')
  await tap('.van-swipe-item')
  // Zero means that nothing lies open above the page any more.
  expect(top().presses, 'a tap beside the medal closes it').toBe(0)
})
