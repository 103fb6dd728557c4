/*
 * Checks pages whose content is closed when they load and opens while they are on screen. Two
 * tables keyed by request path drive the first two tests: `states` gives the page, the control and
 * both answers, `refusals` the message for the paths that have their own. `openState` passes the
 * server a function that reads a variable of the test, so assigning this variable changes the
 * answer to the next request. The last test follows one exam page through slow answers.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from './held'
import { emptyPages, openPage } from './openPage'

/**
 * Which `status` counts as open differs by request: closed and open are 0 and 1 in the two covers,
 * 2 and 3 for `examination/index`, 1 and 2 for `examination/middle`.
 */
const exam = (status: number) => ({ id: 7, chapter_id: 9, tid: 5, title: '第一场', name: '第一场', status })
const cover = (status: number) => ({
  info: exam(status),
  lists: [{ id: 1, name: '单选题', alias_name: '单选题', exam_num: 5 }],
})
const lesson = { id: 3, avatar: '', nickname: '陈静老师', play_time: '19:30', er_code: '/room.svg' }
const sale = (less_time: number) => ({ info: { less_time }, lists: [{ object_type: 1, object_id: 1 }] })
const days = (can_status: number) => ({
  lists: [{ name: '第一天', children: [{ id: 1, can_status, section_name: '2027-04-05' }] }],
})
const set = { id: 5, name: '第一章', node_type: 0, exam_num: 9, try_num: 0, share_status: 1 }
const bank = (lock_status: number) => ({
  info: { id: 7, type: 1, buy_status: 0 },
  lists: [{ ...set, lock_status }],
})
/**
 * The rows' key is a parameter because the two answers differ in it: `free/index` has them in
 * `videos`, `free/more` in `lists`.
 */
const zone = (status: number, list = 'videos') => ({
  info: { mid: 3 },
  [list]: [{ id: 5, course_id: 7, name: '第一课', status }],
})
const book = (lock_status: number) => ({ info: { id: 7, buy_status: 0 }, lists: [{ ...set, lock_status }] })

afterEach(() => vi.useRealTimers())

/**
 * By request path: a page, the control that leads to its content, and the server's answers while this content is still
 * closed and once it is open.
 */
const states: Record<string, [url: string, tapped: string, closed: unknown, open: unknown]> = {
  'examination/exam': ['/pages/subscribe/toexam?id=7&gid=3', '进入考试', cover(0), cover(1)],
  'examination/middle_exam': ['/pages/subscribe/toexam2?id=7&tid=5', '进入考试', cover(0), cover(1)],
  'examination/index': ['/pages/subscribe/subscribe', '第一场', { lists: [exam(2)] }, { lists: [exam(3)] }],
  'examination/middle': [
    '/pages/subscribe/subscribe2?tid=5',
    '第一场',
    { info: { tid: 5 }, lists: [exam(1)] },
    { info: { tid: 5 }, lists: [exam(2)] },
  ],
  'other/schedule': [
    '/pages/timetable/timetable',
    '.timetable .row',
    { info: {}, lists: [{ id: 5, title: '今天', items: [{ ...lesson, status: 0 }] }] },
    { info: {}, lists: [{ id: 5, title: '今天', items: [{ ...lesson, status: 1 }] }] },
  ],
  'act/wed/index': ['/pages/activity/seckill/index', '.item', sale(0), sale(600)],
  'act/dragon/index': ['/pages/activity/spring/index?st=1', '视频精讲', days(0), days(1)],
  // The content of the following pages opens as soon as a friend has followed a link that the user shared.
  'course/chapter': ['/pages/vip-subject/list?id=7', '.row', bank(0), bank(1)],
  'course/chapter_child': ['/pages/vip-subject/catalog?course_id=7&chapter_id=9', '.row', bank(0), bank(1)],
  'ebook/chapter': ['/pages/books_index/books_index?id=7', '.row', book(0), book(1)],
  'ebook/chapter_second': [
    '/pages/books_index/books_section?course_id=7&chapter_id=9',
    '.row',
    book(0),
    book(1),
  ],
  'free/index': ['/pages/free/free', '.row', zone(0), zone(1)],
  'free/more': ['/pages/free/more?id=7', '.row', zone(0, 'lists'), zone(1, 'lists')],
}

/** By request path, the message that a tap shows while the content is closed, or if the server doesn't answer. */
const refusals: Record<string, string> = {
  'other/schedule': '未开播，扫码提前关注',
  'course/chapter': '你未购买本课程，无法做题',
  'course/chapter_child': '你未购买本课程，无法做题',
  'ebook/chapter': '你当前未购买本文档，无法阅读\n(本章节可分享后阅读)',
  'ebook/chapter_second': '你当前未购买本文档，无法阅读\n(本章节可分享后阅读)',
  'free/index': '每位好友仅可助力一次',
  'free/more': '成功点击后即可免费学习',
}

async function openState(path: string, answer: () => unknown) {
  const [url] = states[path]!
  // Cuts the query to get the key that the page loader looks up: "/pages/free/more?id=7" becomes
  // "./pages/free/more.vue". All other routes stay empty pages, so a tap can open them without
  // loading their code.
  const file = `.${url.replace(/\?.*/, '')}.vue`
  const page = await openPage(url, {
    edition: 'web',
    pages: { ...emptyPages, [file]: () => import(/* @vite-ignore */ `../src/${file}`) },
    answers: {
      'base/basic': { info: { id: 3 }, lists: [{ id: 1 }, { id: 3, title: '护师' }] },
      'simulation/personal': { info: { username: '林一', mobile: '13712345678' } },
      [path]: answer,
    },
  })
  // Content opens either as a second page on the stack or within the same page, where one of these
  // two texts then appears.
  const isIn = () => page.stack().length > 1 || !!(page.find('扫码直接进入直播间') ?? page.find('练习模式'))
  return { ...page, isIn }
}

test.each(Object.entries(states))(
  '%s: the first tap after the content has opened leads to it, without a reload',
  async (path, [, tapped, closed, open]) => {
    let answer = closed
    const { isIn, ...page } = await openState(path, () => answer)
    // `settle` only awaits promises and Vue's ticks. A real timeout of 0 also lets work run that
    // the page has put off to a later task.
    const nextTask = () => new Promise(resolve => setTimeout(resolve))
    await nextTask()
    // An arbitrary mark: if the refused tap reset the page's scroll position, the 9 would be gone
    // below.
    page.top().offset = 9
    await page.tap(tapped)
    await nextTask()
    expect([isIn(), page.top().offset], 'the page stays where it is').toEqual([false, 9])

    answer = 'offline'
    await page.tap(tapped)
    // Paths in `refusals` show their own message even without a network, so no dialog is expected
    // for them. The others must report the failed request in a dialog, which has to be answered
    // before the next tap.
    const said = path in refusals ? undefined : expect.stringContaining('网络请求失败')
    expect([isIn(), page.dialog()?.text], 'nobody knows').toEqual([false, said])
    page.dialog()?.answer('ok')

    answer = open
    await page.tap(tapped)
    expect(isIn()).toBe(true)
  },
)

test.each(Object.entries(refusals))(
  '%s: a tap is refused if the answer is lost or slow, and needs no answer if the content was open before',
  async (path, refusal) => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
    const [, tapped, closed, open] = states[path]!
    // Each lost answer comes with the time after which the refusal must show: at once if the
    // request fails, after 5 seconds if the promise never settles.
    for (const [lost, ms] of [
      ['offline', 0],
      [new Promise(() => {}), 5000],
    ] as const) {
      let answer = closed
      const { find, settle, tap } = await openState(path, () => answer)
      answer = lost
      await tap(tapped)
      // With `ms` 0 the message is already there; with 5000 it must not be there before the fake
      // clock moves on.
      expect(!!find(refusal)).toBe(!ms)
      await vi.advanceTimersByTimeAsync(ms)
      await settle()
      expect(find(refusal)).toBeDefined()
    }
    // The content is open from the first load, so the single request counted here is that load and
    // the tap has added none.
    const { isIn, sent, tap } = await openState(path, () => open)
    await tap(tapped)
    expect([isIn(), sent(path).length]).toEqual([true, 1])
  },
)

test('however slow the server is, one tap opens an exam that has begun, unless the user has left', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const url = '/pages/subscribe/toexam?id=7&gid=3'
  const file = './pages/subscribe/toexam.vue'
  let answer: unknown = cover(0)
  const { find, loading, root, sent, settle, stack, tap } = await openPage('/pages/index/index', {
    pages: { ...emptyPages, [file]: () => import('../src/pages/subscribe/toexam.vue') },
    answers: {
      'simulation/personal': { info: { username: '林一', mobile: '13712345678' } },
      'examination/exam': () => answer,
    },
  })
  // Each round starts with only the index page on the stack; `push` makes it two pages, and the
  // opened exam three.
  for (const end of ['comes', 'comes too late', 'is overtaken']) {
    answer = cover(0)
    push(url)
    await settle()
    // Requests add up over the rounds, so the count after loading is subtracted later and only
    // those since the tap remain.
    const before = sent('examination/exam').length
    const late = held()
    answer = late.answer()
    await tap('进入考试')
    await vi.advanceTimersByTimeAsync(50_000)
    // While the page waits for the server, only the back arrow can be tapped.
    const isFree = (target: string) => !find(target)!.closest('[inert]')
    // An empty title means that the loading sign is still up after 50 seconds; `undefined`, as
    // expected further down, means that there is none.
    expect([loading(), isFree('.frame:last-of-type .back'), isFree('进入考试')]).toEqual(['', true, false])
    const isLeft = end === 'comes too late'
    const isOvertaken = end === 'is overtaken'
    if (isLeft) await tap('.frame:last-of-type .back')
    if (isOvertaken) {
      // The held answer is never given in this round. Only the repeated request gets one, so two
      // requests are counted and the exam must still open just once.
      answer = cover(1)
      // The phone finds another network, so the page sends its request again.
      dispatchEvent(new Event('online'))
    } else late.next(cover(1))
    await settle()
    // Leaving first gives one request and a stack of 1, as the late answer must not open the exam.
    // Otherwise the stack is 3.
    expect([sent('examination/exam').length - before, stack().length, loading()], end).toEqual([
      isOvertaken ? 2 : 1,
      isLeft ? 1 : 3,
      undefined,
    ])
    expect(root.querySelector('[inert]')).toBeNull()
    // Goes back from three pages to the index page, where the next round begins. After leaving,
    // the stack is already there.
    if (!isLeft) back(2)
    await settle()
  }
})
