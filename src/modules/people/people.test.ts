/*
 * Tests the pages about people (friends, fans, search and home pages) by opening them with
 * prepared answers and reading the rows, buttons and requests that result. Many cases concern
 * timing: `gates` holds an answer back until the test has tapped something, and `muchLater` moves
 * the clock on before a further tap. The clock is shared by the whole file and only moves forward.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

const person = (id: number, fields = {}) => ({
  id,
  nickname: `考友${id}`,
  avatar: `/${id}.png`,
  num: 0,
  ...fields,
})

/** Each person in a list or sheet with the text of the follow button, like "考友7 已关注". */
const buttons = (root: HTMLElement, place = '.van-list') =>
  [...root.querySelectorAll(`${place} .person`)].map(
    row => `${row.querySelector('b span')!.textContent} ${row.querySelector('.follow')!.textContent!.trim()}`,
  )

const pictures = (root: HTMLElement) =>
  [...root.querySelectorAll('img')].map(picture => picture.getAttribute('src'))

/** Holds back the server's answers: one that waits for `behind(name)` arrives when the test calls `open(name)`. */
function gates() {
  // One entry per name: a second wait under the same name replaces the first, which then never
  // ends. Opening a name for which nothing waits throws an error.
  const waiting = new Map<string, () => void>()
  const open = (name: string) => {
    waiting.get(name)!()
    waiting.delete(name)
  }
  const behind = (name: string) => new Promise<void>(resolve => waiting.set(name, resolve))
  return { open, behind }
}

let time = Date.now()

/**
 * `Date.now()` stands still between calls and jumps by one second with each, so two taps with a
 * call in between are a second apart for the page.
 */
function muchLater() {
  time += 1000
  vi.spyOn(Date, 'now').mockReturnValue(time)
}
beforeEach(muchLater)

const friends = '/pages/message_center/friend'
const fans = '/pages/message_center/fans'

// The three words are the button's text at first, after one tap and after two. A friend of type 2
// starts as 互关 but ends as 已关注, whereas a fan returns to 互关.
test.each([
  [friends, 0, ['未关注', '已关注', '未关注']],
  [friends, 1, ['已关注', '未关注', '已关注']],
  [friends, 2, ['互关', '未关注', '已关注']],
  [fans, 0, ['互关', '回关', '互关']],
  [fans, 1, ['回关', '互关', '回关']],
  [fans, 2, ['互关', '回关', '互关']],
])('%s: taps change the follow button of a person with type %i like this: %j', async (url, type, words) => {
  // The server may send the type as a number or as a string, and both must give the same words.
  for (const sent of [type, String(type)]) {
    // The first word tells the prepared server where to start: 未关注 and 回关 mean that the user
    // doesn't follow the person yet. Each request then flips this state.
    let follows = !['未关注', '回关'].includes(words[0]!)
    const list = { lists: [person(7, { type: sent })], more: 0 }
    const page = await openPage(url, {
      answers: {
        'message/friends': list,
        'message/fans': list,
        'center/follow_action': () => {
          follows = !follows
          // `status` tells whether the user follows the person now. The page must not use `type` for that.
          return { type: 0, status: follows ? '1' : '0' }
        },
      },
    })
    const seen = [buttons(page.root)]
    for (let i = 0; i < 2; i++) {
      muchLater()
      await page.tap('.van-list .follow')
      seen.push(buttons(page.root))
    }
    expect(seen).toEqual(words.map(word => [`考友7 ${word}`]))
  }
})

test('if the user unfollows friends while the next page loads, the list still shows everybody once', async () => {
  // A server that keeps state is needed here: its second page must be worked out after the user
  // has unfollowed three people from the first.
  const server = await createSampleServer()
  let readOn = () => {}
  const reading = new Promise<void>(resolve => {
    readOn = resolve
  })
  const page = await openPage(friends, {
    server: server.fetch,
    answers: {
      'message/friends': ({ fields }: SentRequest) => (fields.page === '2' ? reading : undefined),
    },
  })
  await vi.waitFor(() => expect(buttons(page.root)).toHaveLength(10))
  // The three buttons are looked up before the first click, so that a change to the list can't
  // shift their places.
  const leave = [0, 3, 9].map(i => page.root.querySelectorAll<HTMLElement>('.van-list .follow')[i]!)
  for (const button of leave) button.click()
  await vi.waitFor(() => expect(leave.every(button => button.textContent!.trim() === '未关注')).toBe(true))
  // Page 2 is released only now, when the server has confirmed all three changes. Had the page
  // simply asked for the next ten, three friends could have been skipped.
  readOn()
  await vi.waitFor(() => expect(page.text()).toContain('暂无更多'))
  const rows = buttons(page.root)
  // 28 rows and 28 different ones: nobody is missing or shown twice, and the three unfollowed
  // people keep their rows.
  expect([rows.length, new Set(rows).size]).toEqual([28, 28])
  expect(rows.filter(row => row.endsWith('未关注'))).toHaveLength(3)
})

test('if the list was requested before a tap on a follow button, its answer doesn’t reset the button', async () => {
  const { open, behind } = gates()
  const answers: PageOptions['answers'] = {
    'message/fans': { lists: [person(7, { type: 1, num: '3' })], more: 0 },
    'message/people': {
      lists: [person(7, { status: 0 }), person(8, { status: '0', label: '同乡', unit_school: '省医院' })],
    },
    'center/follow_action': { type: 1, status: 1 },
  }
  const page = await openPage(fans, { answers })
  // The list is taken out first because the next line puts a function in its place, which returns
  // this list once the gate opens.
  const { 'message/fans': list } = answers
  answers['message/fans'] = () => behind('fans').then(() => list)
  // Makes the page request its list again. The tap comes while that request waits, so the answer
  // still has the old type 1, which alone would show 回关.
  page.top().run('show')
  await page.tap('.van-list .follow')
  open('fans')
  await page.settle()
  expect(buttons(page.root)).toEqual(['考友7 互关'])
  expect(page.text()).toContain('有3人关注了ta')
  // The sheet's own data say that the user doesn't follow 7. The follow made in the list has to
  // override this.
  await page.tap('.strip')
  expect(buttons(page.root, '.sheet'), 'whoever is followed below is followed here').toEqual([
    '考友7 已关注',
    '考友8 关注',
  ])
  expect(page.text()).toMatch(/考友8同乡省医院\s*关注\s*一键关注/)
  expect(pictures(page.root), 'in the strip, its sheet and the list').toEqual(
    [7, 8, 7, 8, 7].map(id => `/${id}.png`),
  )
  muchLater()
  await page.tap('.sheet .person:nth-child(2) .follow')
  expect(buttons(page.root, '.sheet')).toEqual(['考友7 已关注', '考友8 已关注'])
})

test('"一键关注" follows everybody with one request, and can be tapped again if that fails', async () => {
  const { open, behind } = gates()
  // The answer reads `code` when the gate opens. The loop below assigns to this same variable, so
  // the first round fails and the second succeeds.
  let code = 0
  const page = await openPage(friends, {
    answers: {
      'message/friends': { lists: [], more: 0 },
      'message/people': { lists: [10, 12, 15].map(id => person(id, { status: id === 10 ? '1' : '0' })) },
      'message/follow_patch': () => behind('patch').then(() => ({ code })),
    },
  })
  await page.tap('.strip')
  const all = () => page.root.querySelector<HTMLElement>('.sheet footer button')!
  for (code of [0, 1]) {
    expect(all().textContent!.trim()).toBe('一键关注')
    // The second click and the tap on person 12 must have no effect: `followAll` marks 12 and 15
    // as under way before it waits for the server, and `toggleFollow` returns at once for such a
    // person.
    all().click()
    all().click()
    await page.tap('.sheet .person:nth-child(2) .follow')
    open('patch')
    await page.settle()
  }
  expect(all().textContent!.trim()).toBe('已全部关注')
  expect(buttons(page.root, '.sheet').every(row => row.endsWith('已关注'))).toBe(true)
  // One request per round, without person 10, whom the user follows already.
  expect(page.sent('follow_patch').map(({ method, fields }) => [method, fields])).toEqual(
    Array(2).fill(['POST', { ids: '12,15' }]),
  )
  expect(page.sent('follow_action'), 'a tap meanwhile would end the follow').toEqual([])
  // One request came from opening the page and one from the successful round; the failed round
  // causes none.
  expect(page.sent('message/friends'), 'the list below is loaded anew').toHaveLength(2)
})

test('a search shows only the results for the text in the field, even if an older answer comes late', async () => {
  const { open, behind } = gates()
  const page = await openPage('/pages/message_center/followSerch', {
    answers: {
      'message/people': { lists: [person(1, { status: 0, type: 0 })] },
      'message/people_search': ({ fields: { keyword } }: SentRequest) =>
        behind(keyword).then(() => ({ lists: [person(keyword.length, { type: 0 })], more: 0 })),
      'center/follow_action': { type: 1, status: 1 },
    },
  })
  const shown = () => page.text().match(/查找结果|你可能认识的人|考友\d|未关注|已关注/g)
  await page.type('input', '小')
  await page.type('input', '小林 ')
  // The answers arrive in reverse order. The late one for 小 must not replace 考友2.
  open('小林')
  await page.settle()
  open('小')
  await page.settle()
  expect(shown()).toEqual(['查找结果', '考友2', '未关注'])
  await page.tap('.follow')
  expect(shown()).toEqual(['查找结果', '考友2', '已关注'])
  muchLater()
  await page.type('input', '林')
  // The field is cleared while the search for 林 is under way. Its result would be 考友1 as well, so
  // the heading is what shows that the late answer was ignored.
  await page.type('input', '')
  open('林')
  await page.settle()
  expect(shown()).toEqual(['你可能认识的人', '考友1', '未关注'])
  await page.tap('.follow')
  expect(shown()).toEqual(['你可能认识的人', '考友1', '已关注'])
  // The space after 小林 is dropped, and clearing the field sends no search.
  expect(page.sent('people_search').map(({ fields }) => fields.keyword)).toEqual(['小', '小林', '林'])
})

test('the page remembers the user’s hospital, even if the server’s later answers leave it out', async () => {
  let answer: object = { lists: [], more: 0, info: { unit_id: 5, school_id: '' } }
  const page = await openPage(fans, { answers: { 'message/fans': () => answer } })
  // From here on the answers lack `info`, so the texts on the next two tabs depend on what the
  // page kept from the first.
  answer = { lists: [], more: 0 }
  await page.tap('同事')
  expect(page.text()).toContain('邀请同事关注')
  await page.tap('校友')
  await page.tap('选择学校')
  expect(page.opened()).toBe('/pages/me/profile')
  expect(page.sent('message/fans').map(({ fields }) => fields.type)).toEqual(['0', '1', '2'])
})

test('the link that invites friends to follow the user opens the user’s home page', async () => {
  const page = await openPage(fans, { answers: { 'message/fans': { lists: [], more: 0 } } })
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  await page.tap('邀请好友关注')
  await vi.waitFor(() => page.tap('微信好友'))
  // Removed before the check, so that a failing check doesn't leave the fake host to later tests.
  delete window.phoneHost
  expect(JSON.stringify(share.mock.calls)).toContain('/#/pages/personal/personal?id=10001&pid=10001')
})

test('a home page shows the person, the number of followers and the notes', async () => {
  const names = { avatar: '/face.png', nickname: '阿美', level_name: '见习', group_name: '夜班小分队' }
  const info = { id: 7, ...names, level: 3, followed_num: 5, follow_num: 2 }
  const about = { object_name: '气胸的急救', chapter_name: '急救护理' }
  const note = { ...about, avatar: '/face.png', nickname: '阿美', create_time: '昨天', content: '先吸氧' }
  const page = await openPage('/pages/personal/personal?id=7', {
    answers: {
      'other/person': { info, medals: ['/medal.png'] },
      'other/comment': { lists: [note], total_page: 1 },
    },
  })
  expect(page.text()).toMatch(
    /阿美\s*见习Lv\.3.*夜班小分队\s*5\s*关注TA的人2\s*TA关注的人.*阿美\s*昨天\s*先吸氧\s*气胸的急救\s*急救护理/,
  )
  // The person's picture, the medal, then the picture beside the note.
  expect(pictures(page.root)).toEqual(['/face.png', '/medal.png', '/face.png'])
  expect(page.sent('other/comment')[0]!.fields.member_id).toBe('7')

  // The answer for the user's own page has no `medals`, which brings up the text about medals
  // still to be collected.
  const own = await openPage('/pages/me/personal', {
    answers: { 'center/main': { info }, 'center/comment': { lists: [], more: 0 } },
  })
  expect(own.text()).toContain('勋章待领取')
})
