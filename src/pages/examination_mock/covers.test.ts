/*
 * Walks through the pages around a mock exam: the list of papers, a paper's start page, the login
 * with its seat, the monthly exam and the share page. `open` loads the pages named in `own`, and a
 * test's `answers`, keyed by request path, play the server. The tests then tap texts and compare
 * the page stack, the toast or the shown text. The exam room is mainly a destination here, so what
 * counts is the link that leads to it. The login data in `admission` outlast a newly opened page,
 * so in the login test the order of the openings matters.
 */
import { expect, test, vi } from 'vitest'
import { keeperOf } from '@/modules/answering/answerKeeper'
import { admission, drawNumber, drawPlace } from '@/modules/mock/admission'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

const folder = '/pages/examination_mock'
/**
 * Pages that are loaded with their own code. A page that a test wants to look into must be named
 * here, otherwise `pages` doesn't take it from this folder.
 */
const own = ['examination_mock', 'opening', 'second', 'month', 'month_open', 'share']
/**
 * The entries of this folder come after `emptyPages`, so they replace the empty ones of the same
 * path. The glob yields keys such as `./month.vue`; `slice(2)` drops the `./`, which gives
 * `./pages/examination_mock/month.vue`.
 */
const pages = {
  ...emptyPages,
  ...Object.fromEntries(
    Object.entries(import.meta.glob('./*.vue'))
      .filter(([file]) => own.some(name => file === `./${name}.vue`))
      .map(([file, code]) => [`./pages/examination_mock/${file.slice(2)}`, code]),
  ),
}

/**
 * `options` is spread last, so a test could also pass its own `pages`.
 */
const open = (url: string, options: PageOptions = {}) => openPage(`${folder}/${url}`, { pages, ...options })

const parts = [{ id: 1, name: '第一部分', alias_name: '单选题', exam_num: 5 }]
/**
 * The paper's id is 9, while the links carry `id=7`. The different numbers show which of the two a
 * request or link was built from.
 */
const paper = { id: 9, name: '专业实务', total_score: 120, exam_minutes: 100 }

// Pages and messages for the table below. Each row of the table holds an exam paper, the answers that the server has
// stored for it, and where the two buttons on its page lead.
const room = `${folder}/examDetail?id=7`
const login = `${folder}/second?id=7&types=2`
const usedUp = '今日考试次数已用完！'
const noResult = '暂无考试结果，请先进行考试！'
const mustBuy = '你未购买本课程，无法做题'
const vipOnly = '人机模拟仅限VIP题库用户使用'

// Counters and flags come as numbers or as strings, and both must work. Type 6 ignores
// `surplus_num`: the first row has 0 attempts left and still leads to the login. For type 1, a
// used-up limit wins even over stored progress. A `progress` of '0.00' already counts as a started
// exam and leads to the room. A refusal shows its message if it has no `data`, but with an empty
// list as `data` it means that nothing is stored.
test.each<[object, unknown, string, string]>([
  [
    { type: '6', buy_status: '1', surplus_num: 0, exam_id: 31 },
    { lists: null },
    login,
    `${folder}/exam_result?exam_id=31`,
  ],
  [{ type: 6, buy_status: 1 }, { lists: { progress: '0.00' } }, room, noResult],
  [{ type: 6, buy_status: '0', exam_id: 31 }, {}, mustBuy, mustBuy],
  [{ type: 1, buy_status: 0 }, {}, vipOnly, vipOnly],
  [{ type: 1, buy_status: 1, surplus_num: '0' }, { lists: { progress: 1 } }, usedUp, noResult],
  [{ type: 1, buy_status: 1, surplus_num: '1' }, null, login, noResult],
  [{ type: 1, buy_status: 1 }, [], login, noResult],
  [{ type: 6, buy_status: 1 }, { code: 0, msg: '请稍后再试' }, '请稍后再试', noResult],
  [{ type: 6, buy_status: 1 }, { code: 0, msg: '没有缓存', data: [] }, login, noResult],
])(
  'the buttons of the exam paper %o with the stored answers %o lead to "%s" and "%s"',
  async (info, cache, next, result) => {
    // The page is opened anew for each button, so what the first tap opened can't affect the
    // second.
    for (const [button, wanted] of [
      ['进入人机模拟', next],
      ['查看考试结果', result],
    ] as const) {
      const page = await open('opening?id=7', {
        answers: {
          'machine/subject': { info: { ...paper, ...info }, lists: parts },
          'cache/simulation': cache,
        },
      })
      await page.tap(button)
      // `wanted` is a path, a text on the page or a toast. A text found on the page is accepted at
      // once; otherwise a path is compared with the top of the stack, and anything else with the
      // toast. Only a path may add a second page to the stack.
      const shown = page.find(wanted) ? wanted : undefined
      const leads = wanted.startsWith('/')
      expect(shown ?? (leads ? page.stack().at(-1) : page.toast())).toBe(wanted)
      expect(page.stack()).toHaveLength(leads ? 2 : 1)
      // Stored answers are asked for by the paper's own id, 9, not by the 7 in the link. `every`
      // is also true for an empty list, so a row in which nothing is requested passes as well.
      expect(page.sent('cache/simulation').every(({ fields }) => fields.chapter_id === '9')).toBe(true)
    }
  },
)

// The answer holds both ids, 21 and 22, so the opened course shows which one was used: type 6
// sells `course_id`, type 1 sells `vip_id`.
test.each([
  [6, '立即购买', 21],
  [1, '了解一下', 22],
])('a paper of type %i that isn’t bought is offered: "%s" opens course %i', async (type, buy, course) => {
  const bank = { vip_title: '护士题库', chapter_num: 12, exam_num: 900, price: '68', original_price: '99' }
  const info = { ...paper, ...bank, type, buy_status: 0, course_id: 21, vip_id: 22 }
  const page = await open('opening?id=7', { answers: { 'machine/subject': { info } } })
  await page.tap('进入人机模拟')
  await page.tap('取消')
  expect(page.stack()).toEqual([`${folder}/opening?id=7`])
  // Cancelling must leave the page usable: the same button has to bring up the offer a second
  // time.
  await page.tap('进入人机模拟')
  expect(/护士题库包含12个科目，共900道.*￥68/.test(page.text())).toBe(type === 1)
  expect(page.text().includes('今日剩余考试次数'), 'a limit').toBe(type === 1)
  await page.tap(buy)
  expect(page.stack().at(-1)).toBe(`/pages/course_purchase/course?id=${course}`)
})

// Fake timers let the 1.5 seconds before the page closes pass at once. After a network error the
// page has to survive the same delay, because the user can still try again there.
test('if the server refuses to send an exam paper, its page closes; after a network error, it stays open', async () => {
  vi.useFakeTimers()
  for (const [answer, left] of [
    [{ code: 0, msg: '试卷不存在' }, true],
    ['offline', false],
  ] as const) {
    const page = await open('opening?id=7', { answers: { 'machine/subject': answer } })
    await vi.advanceTimersByTimeAsync(1500)
    expect(page.stack()[0] !== `${folder}/opening?id=7`).toBe(left)
  }
})

test('after an exam, its start page shows how many attempts are left today', async () => {
  // The server's answer below is a function that reads this variable at each request, so the
  // request made after `back()` gets the new number.
  let surplus_num = 1
  const page = await open('opening?id=7', {
    answers: {
      'machine/subject': () => ({
        info: {
          ...{ ...paper, course_title: '护士题库', simulation_rule: '<p>每天两次</p>', type: 1, surplus_num },
          ...{ exam_number: 3, average_score: 60, last_score: 72 },
        },
        lists: [...parts, { id: 2, alias_name: '多选题', exam_num: 8 }],
      }),
      'cache/simulation': { lists: null },
    },
  })
  expect(page.text()).toContain('3次考试，平均60分，上次72分')
  // The expected text has no gaps between the cells: first the `alias_name` of both parts, then
  // their counts, 5 and 8.
  expect(page.text()).toMatch(/护士题库总分：120.*时间：100分钟.*单选题多选题数量5题8题考试科目：专业实务/)
  await page.tap('进入人机模拟')
  // Set before `back()`, because the page asks the server again when the user returns to it.
  surplus_num = 0
  back()
  await page.settle()
  expect(page.text()).toContain('今日剩余考试次数：0次')
  await page.tap('[aria-label=考试剩余次数说明]')
  expect(page.find('.rules')!.textContent).toContain('每天两次')
})

// Several openings share one stored record here. The first one creates it, the next ones check who
// gets to see it, and the last one deletes it by logging in again.
test('the exam login assigns a random seat, keeps the data for this paper only, and opens the exam room', async () => {
  const answers = {
    'simulation/info': { info: { ...paper, id: 7, chapter_id: 9, surplus_num: 0, sex: '1' }, lists: parts },
  }
  // `tid=null` is the text "null", not a missing value. It must not reach the link to the exam
  // room, which is why the link expected further down has `gid=3` but no `tid`.
  const url = 'second?id=7&chapter_id=9&type=1&gid=3&tid=null'
  const page = await open(url, { edition: 'web', answers })
  const desk = page.text()
  await page.tap('登录')
  expect(page.toast()).toBe('请输入准考证号')
  await page.type('input', '0042')
  await page.tap('登录')
  await page.tap('取消')
  // The record is written only after the confirmation. A cancelled login must leave nothing
  // behind.
  expect(admission.get()).toBeUndefined()
  await page.tap('登录')
  await page.tap('确认')
  const kept = admission.get()!
  expect(kept).toMatchObject({ number: '0042', sex: '男', name: '小林同学', id: '7', cardNumber: '' })
  expect(desk).toContain(`座位号：${kept.set}`)

  // The server now sends another `sex`, yet the page has to show the stored 男, along with the time
  // slot and room drawn before. A new draw would give the candidate another seat.
  const again = await open(url, {
    edition: 'web',
    answers: { 'simulation/info': { info: { ...paper, sex: 0 }, lists: parts } },
  })
  expect(again.text()).toContain('姓名小林同学性别男准考证号0042')
  expect(again.text()).toContain(`当前场次${kept.changci}所在试室第${kept.shishi}试室`)

  const machine = { 'machine/subject': { info: { ...paper, id: 7 }, lists: parts } }
  // Another id, or the same id for another kind of exam (`types=2` instead of `type=1`), must show
  // the empty login form and not the data of this candidate.
  for (const paperOfOther of ['id=8', 'id=7&types=2']) {
    const other = await open(`second?${paperOfOther}`, {
      edition: 'web',
      answers: { ...answers, ...machine },
    })
    expect(other.find('欢迎使用本系统'), paperOfOther).toBeDefined()
  }
  // Without `type=1`, these keys name the other kind of exam with id 7, so the record has to stay.
  admission.remove({ id: '7' })
  expect(admission.get()).toEqual(kept)

  const last = await open(url, { edition: 'web', answers })
  await last.tap('开始考试')
  for (const shown of ['本试卷共一部分组成', '第一部分：单选题']) expect(last.find(shown)).toBeDefined()
  await last.tap('知道了')
  // The stack holds a single entry: the exam room replaces the login, so going back doesn't lead
  // to the form again.
  expect(last.stack()).toEqual([`${folder}/examDetail?id=7&gid=3&chapter_id=9&type=1`])

  const left = await open(url, { edition: 'web', answers })
  await left.tap('重新登录')
  expect(admission.get()).toBeUndefined()
  expect(left.root.querySelector('input')!.value).toBe('')
})

test.each([
  ['id=7&types=2', {}, 'id=7'],
  ['id=7&chapter_id=9&type=1&tid=5', { chapter_id: 9 }, 'id=7&tid=5&chapter_id=9&type=1'],
])('the login %s opens its own exam room, with the candidate’s data', async (query, more, room) => {
  // Answers only requests for paper 7. For another id the result is `false` instead of a paper, so
  // a page that sent a wrong id couldn't get through the login.
  const answer = ({ fields }: SentRequest) =>
    fields.id === '7' && { info: { ...paper, id: 7, ...more }, lists: parts }
  const page = await open(`second?${query}`, {
    edition: 'web',
    answers: { 'machine/subject': answer, 'simulation/info': answer },
  })
  await page.type('input', '0042')
  // The paper names no `sex`, so a first confirmation is followed by the choice of one, and only
  // then does the login go through.
  for (const button of ['登录', '确认', '请选择性别', '男', '确认', '开始考试', '知道了'])
    await page.tap(button)
  expect(page.stack()).toEqual([`${folder}/examDetail?${room}`])
  // `forRoom` gets the query of the room's own link, which shows that the record is found by
  // exactly the keys that the login passed on.
  expect(admission.forRoom(page.top().query)).toMatchObject({ number: '0042', sex: '男' })
})

// `Math.random` can return 0 but never 1, so 0 and 0.999 stand for both ends. A single draw from a
// million would turn 0.999 into 999000; the expected 999999 takes a draw for each digit.
test('the random seat and time slot range from 01 to 99, the exam room from 一 to 九', () => {
  const chance = vi.spyOn(Math, 'random')
  for (const [drawn, place, room, number] of [
    [0, '01', '一', '000000'],
    [0.999, '99', '九', '999999'],
  ] as const) {
    chance.mockReturnValue(drawn)
    expect([drawPlace(), drawNumber()]).toEqual([{ set: place, changci: place, shishi: room }, number])
  }
})

// Only a real zero, as number or text, in both counters closes the login. A missing `bu_num`, or
// null and an empty text, count as no limit. Type 6 has no limit either, unless the link says
// `type=1`: the same counters are then refused.
test('the exam login is refused only if a limited paper has no attempts left, not even make-up ones', async () => {
  const table: [object, boolean, string?][] = [
    [{ surplus_num: '0', bu_num: '0' }, true],
    [{ surplus_num: 0, bu_num: 0, type: 1 }, true],
    [{ surplus_num: 0, bu_num: 0, type: '6' }, false],
    [{ surplus_num: 0, bu_num: 0, type: '6' }, true, 'type=1'],
    [{ surplus_num: 0, bu_num: 1 }, false],
    [{ surplus_num: 0 }, false],
    [{ surplus_num: null, bu_num: '' }, false],
  ]
  for (const [counters, closed, kind = 'types=2'] of table) {
    const answer = { info: { ...paper, ...counters }, lists: parts }
    const page = await open(`second?id=7&${kind}`, {
      answers: { 'machine/subject': answer, 'simulation/info': answer },
    })
    // Fills in the form first, since a login without a number would stop at another message and
    // never reach the check of the attempts.
    await page.tap('自动填写')
    await page.tap('登录')
    expect(page.toast() === '考试次数已用完！', JSON.stringify(counters)).toBe(closed)
  }
})

// Plays both sides in turn: the app page that holds the exam room in an iframe, and the web page
// inside it. The `&` in the name would cut the link short if it weren't encoded.
test('the link to the exam room carries the candidate’s data; when the exam ends, the app deletes them', async () => {
  const record = {
    number: '0042',
    set: '07',
    changci: '12',
    shishi: '三',
    sex: '',
    name: '小&林',
    id: '7',
    cardNumber: '',
  } as const
  const shell = () => openPage(room, { storage: { mock: record } })
  const link = (await shell()).root.querySelector('iframe')!.getAttribute('src')!
  expect(link).toContain('/examDetail?id=7&code=qadusample-user&mock=')

  // The storage holds another number, 999999, so the comparison below proves that the record from
  // the link takes precedence.
  const web = await open(link.split('/').at(-1)!, {
    edition: 'web',
    insideApp: true,
    storage: { mock: { ...record, number: '999999' } },
  })
  expect(admission.forRoom(web.top().query)).toEqual(record)
  const told = vi.spyOn(window.parent, 'postMessage')
  admission.remove(web.top().query)
  const [signal] = told.mock.calls.at(-1)!

  // Opening the app page again puts the record back into storage. If it is gone after the message,
  // the message removed it.
  const source = (await shell()).root.querySelector('iframe')!.contentWindow
  dispatchEvent(new MessageEvent('message', { data: signal, source, origin: location.origin }))
  expect(admission.get()).toBeUndefined()
})

test('the list shows the subject tapped last, but the first one again when the user returns to the page', async () => {
  // Holds, for each subject id, the function that lets its delayed answer through. The test can
  // thus choose the order in which answers arrive.
  const waiting: Record<string, () => void> = {}
  let slow = false
  let subjects: unknown = 'offline'
  const page = await open('examination_mock', {
    edition: 'web',
    answers: {
      'machine/index': () => subjects,
      'machine/info': async ({ fields: { id } }: any) => {
        if (slow) await new Promise<void>(resolve => (waiting[id] = resolve))
        return {
          info: { buy_status: id === '1' ? '1' : '0', vip_id: 5 },
          lists: id === '3' ? [] : [60, 70].map(ten => ({ id: ten + Number(id), name: `${ten}试卷${id}` })),
        }
      },
    },
  })
  page.dialog()?.answer('ok')
  subjects = { lists: [1, 2, 3].map(id => ({ id: String(id), title: `科目${id}` })) }
  await page.tap('加载失败，点击重试')
  slow = true
  await page.tap('科目3')
  await page.tap('科目2')
  // Subject 2, tapped last, gets its answer first. The late answer for subject 3 must not replace
  // it on the page.
  waiting[2]!()
  await page.settle()
  waiting[3]!()
  await page.settle()
  slow = false
  expect(page.find('.current')!.textContent?.trim()).toBe('科目2')

  // Only subject 1 is bought. Exam mode opens the start page even for an unbought subject;
  // practice mode then offers the course from `vip_id` instead. Paper ids are the ten plus the
  // subject, so 70试卷2 has the id 72.
  for (const [subject, paper, mode, leads] of [
    ['科目2', '70试卷2', '考试模式', `${folder}/opening?id=72`],
    ['科目1', '70试卷1', '练习模式', `${folder}/detail?id=71`],
    ['科目2', '60试卷2', '练习模式', '/pages/course_purchase/course?id=5'],
  ] as const) {
    await page.tap(subject)
    await page.tap(paper)
    await page.tap(mode)
    if (leads.includes('course')) await page.tap('了解一下')
    expect(page.stack().at(-1)).toBe(leads)
    back()
    await page.settle()
    expect([page.find('.current')?.textContent?.trim(), !!page.find('70试卷1')]).toEqual(['科目1', true])
  }
})

test('an exam resumes if the phone has unsent answers, but not from answers left over after a hand-in', async () => {
  vi.useFakeTimers()
  // This object is changed further down while the page is open, so that a later request finds
  // other stored answers.
  const answers: PageOptions['answers'] = {
    'machine/subject': { info: { ...paper, type: 6, buy_status: 1 }, lists: parts },
    'cache/simulation': ({ method }: SentRequest) => (method === 'POST' ? 'offline' : { lists: null }),
    'cache/simulation_del': 'offline',
  }
  const { tap, stack, settle } = await open('opening?id=7', { answers })
  // The keeper is addressed with the paper's id 9. With the 7 from the link, the page wouldn't
  // find the unsent answer.
  const keeper = keeperOf('simulation', 9)
  keeper.save({ exam_id: 11, answer: 'A' })
  await settle()
  await tap('进入人机模拟')
  expect(stack().at(-1)).toBe(room)
  back()
  await settle()

  // The server still lists an answer, and the deletion fails offline. The phone has to remember
  // that these answers are done with, or the next exam would start with old ones.
  answers['cache/simulation'] = { lists: { 11: 'A' } }
  keeper.clear({ quiet: true })
  await settle()
  await tap('进入人机模拟')
  expect(stack().at(-1)).toBe(login)
})

test('an unfinished monthly exam goes on where the user left it; a new one begins with the login', async () => {
  let lists: unknown = { progress: '20.00' }
  const answers = {
    'simulation/info': { info: { ...paper, id: 6, chapter_id: 9, surplus_num: '2' }, lists: parts },
    'cache/simulation': () => ({ lists }),
  }
  // The keys expected in both links. `chapter_id` comes from the server's answer and `type=1` is
  // added by the page, while `isApp`, `code` and `nickname` must not be passed on.
  const keys = 'id=6&chapter_id=9&type=1'
  const page = await open('month_open?id=6&isApp=1&code=qaduT&nickname=x', { edition: 'web', answers })
  await page.tap('进入每月模考')
  expect(page.stack().at(-1)).toBe(`${folder}/examDetail?${keys}`)
  lists = null
  back()
  await page.settle()
  await page.tap('进入每月模考')
  expect(page.stack().at(-1)).toBe(`${folder}/second?${keys}`)

  const inBrowser = await open('month_open?id=6', { edition: 'web', answers })
  await inBrowser.tap('进入每月模考')
  expect(inBrowser.stack().at(-1)).toBe(`${folder}/second?${keys}`)

  expect(page.sent('cache/simulation')[0]!.fields.chapter_id).toBe('9')

  // With no attempts left the button only shows a toast, but the last result stays reachable, and
  // its link carries `type=1`.
  const last = { chapter_id: 9, surplus_num: 0, exam_id: 31, score: 72 }
  const over = await open('month_open?id=6', {
    answers: { 'simulation/info': { info: { ...paper, ...last }, lists: parts } },
  })
  await over.tap('进入每月模考')
  expect([over.toast(), over.stack().length]).toEqual(['考试次数已用完！', 1])
  expect(over.text()).toContain('72分')
  await over.tap('查看考试结果')
  expect(over.stack().at(-1)).toBe(`${folder}/exam_result?exam_id=31&type=1`)

  const none = await open('month_open?id=6', {
    edition: 'web',
    answers: { 'simulation/info': { info: null, lists: [] } },
  })
  expect(none.find('月考暂未开始')).toBeDefined()
})

// The two editions get the same answers, so the links differ only by edition: the app adds the
// session's code, nickname and avatar, the browser adds only the id.
test('in the app, the link to a monthly exam carries the user’s session; in a browser it doesn’t', async () => {
  const answers = {
    'simulation/month': {
      info: { title: '十二月模考', course_img: '/qr.png', teacher_img: '/teacher.png' },
      lists: [5, 6].map(id => ({ id, name: `第${id}场` })),
    },
  }
  const app = await open('month', { answers })
  for (const shown of ['十二月模考', 'img[src="/qr.png"]', 'img[src="/teacher.png"]'])
    expect(app.find(shown), shown).toBeDefined()
  await app.tap('第6场')
  expect(app.opened()).toBe(
    `/#${folder}/month_open?id=6&isApp=1&code=qadusample-user&nickname=小林同学&avatar=/a.png`,
  )
  const web = await open('month', { edition: 'web', answers })
  await web.tap('第6场')
  expect(web.opened()).toBe(`${folder}/month_open?id=6`)
  back()
  await web.settle()
  await web.tap('[aria-label=联系老师]')
  expect(web.find('扫码添加老师微信')).toBeDefined()
  await web.tap('[aria-label=首页]')
  expect(web.opened()).toBe('/pages/index/index')
})

test('the share page shows the server’s poster', async () => {
  const { find } = await open('share', { answers: { 'simulation/share': { url: '/poster.png' } } })
  expect(find('img[src="/poster.png"]')).toBeDefined()
})
