/*
 * Tests the page that plays the lessons of a video course: which lesson starts and where, when the
 * position is saved, how trials end, how lessons are bought, and the quiz, notes and sharing
 * around the player. `openLessons` opens the page with default answers and returns helpers that
 * move the video and read what was saved. Many tests change a variable that the answers read, so
 * the server's state changes while the page is open. Payments go through a mocked `chooseWXPay`,
 * and faked timers control how long the server takes to learn of them.
 */
import { expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'

/**
 * By default a lesson is 120 seconds long, locked and without a trial. `try_num` is the number of
 * seconds that may be watched free, and a `lock_status` of '1' opens the lesson in full. In a
 * bought course the defaults lock nothing.
 */
const lesson = (id: number, more = {}) => ({
  id,
  name: `第${id}讲`,
  video_length: 120,
  view_rate: '',
  try_num: '0',
  lock_status: '0',
  ...more,
})

const course = { id: 7, title: '内科护理', cover_img: '/c.png', buy_status: '1' }
const notBought = { ...course, buy_status: '0' }
const three = [lesson(1), lesson(2), lesson(3)]
/**
 * The three cases in a course that was not bought: lesson 1 is a trial of 60 seconds, lesson 2 is
 * locked, lesson 3 is open in full.
 */
const offered = [lesson(1, { try_num: '60' }), lesson(2), lesson(3, { lock_status: '1' })]

interface Chapter {
  /** The `chapter_id` in the page's link. */
  chapter_id?: number
  info?: object
  lists?: object[]
  single?: object
}

/**
 * Opens the lesson page and adds helpers for its player. The default `chapter_id` 70 is none of
 * the lesson ids, so the page has to choose the lesson itself. The film of lesson n has the id 900
 * + n and was left at second 30. A test's own `answers` are spread last and replace these
 * defaults.
 */
async function openLessons(
  { chapter_id = 70, info = course, lists = three, single }: Chapter = {},
  { answers, ...options }: PageOptions = {},
) {
  await import('./detail.vue')
  const page = await openPage(`/pages/video_class/detail?course_id=7&chapter_id=${chapter_id}`, {
    edition: 'web',
    answers: {
      'course/chapter_video_child': { info, lists, single },
      'course/video_info': ({ fields }: SentRequest) => ({
        info: { id: 900 + Number(fields.chapter_id), url_type: '0', video_url: '/v.mp4', view_length: '30' },
      }),
      'course/video_study': { rate: '12.5' },
      ...answers,
    },
    ...options,
  })
  // Queried anew on every call, because the page may replace or remove the player.
  const videos = () => page.root.querySelectorAll('video')
  const video = () => videos()[0]!
  return {
    ...page,
    video,
    videos,
    // Sets the position without sending a `seeking` event, so it passes for normal playback;
    // `drag` sends the event.
    watch(seconds: number) {
      video().play()
      video().currentTime = seconds
    },
    /** Drags the video's progress bar to this second. */
    drag(seconds: number) {
      video().currentTime = seconds
      video().dispatchEvent(new Event('seeking'))
      return page.settle()
    },
    current: () => page.root.querySelector('.row.active')?.textContent?.match(/第\d讲/)?.[0],
    saved: () => page.sent('video_study').map(({ fields }) => [fields.id, fields.seconds]),
  }
}

/**
 * What the device remembers of chapter 70 in course 7: the lesson watched last.
 */
const last = (chapterLastId: number) => ({
  storage: { video: [{ course_id: 7, chapter: { id: 70 }, chapterLastId }] },
})

// Lesson 9 isn't in the list, so the first lesson starts instead. If no lesson may be played,
// there is no player, just the course's cover. A trial ignores the saved second 30 and starts at
// 0.
test.each<[string, Chapter, PageOptions, string?, number?]>([
  ['a bought course goes on where it was left', {}, last(3), '第3讲', 30],
  ['the lesson watched last no longer exists', {}, last(9), '第1讲', 30],
  ['the link names a lesson', { chapter_id: 2 }, last(3), '第2讲', 30],
  ['not bought, and no lesson is free', { info: notBought }, {}, undefined, undefined],
  ['not bought, and one lesson is free', { info: notBought, lists: offered.slice(1) }, {}, '第3讲', 30],
  ['not bought, a trial plays from its start', { info: notBought, lists: offered }, {}, '第1讲', 0],
])(
  'a video course begins with the right lesson, at the right second: %s',
  async (_, chapter, options, expected, second) => {
    const { current, videos, video, sent, find } = await openLessons(chapter, options)
    const asked = { course_id: '7', chapter_id: String(chapter.chapter_id ?? 70) }
    expect(sent('chapter_video_child')[0]!.fields).toEqual(asked)
    expect(current()).toBe(expected)
    expect(videos()).toHaveLength(expected ? 1 : 0)
    expect(!!find('.player > img[src="/c.png"]'), 'the cover of the course').toBe(!expected)
    if (!expected) return
    // No film is really loaded here, so the test supplies the length and the event after which the
    // page jumps to the saved second.
    Object.defineProperty(video(), 'duration', { value: 120 })
    video().dispatchEvent(new Event('loadedmetadata'))
    expect(video().currentTime, 'where it was left').toBe(second)
  },
)

test('iPhones offer a choice of video quality and report it to the server; other phones request the video’s key', async () => {
  const answers = {
    'course/video_info': {
      info: { id: 901, url_type: '1', video_id: 'v1', encrypt: 'HLSEncryption', video_url: '' },
      lists: ['流畅', '高清'].map(Definition => ({ Definition, PlayURL: `/${Definition}.mp4` })),
    },
  }
  const other = await openLessons({}, { answers })
  // Without an iPhone as host, the page asks for the encrypted video by its `video_id`.
  expect(other.sent('course/video_url').map(({ fields }) => fields)).toEqual([{ video_id: 'v1' }])

  window.phoneHost = { system: 'ios' }
  const { root, sent, settle } = await openLessons({}, { answers })
  // Removed as soon as the page is open, since later tests would otherwise run as on an iPhone.
  // The open page keeps its choice of quality.
  delete window.phoneHost
  const choice = root.querySelector<HTMLSelectElement>('[aria-label=清晰度]')!
  choice.value = '高清'
  choice.dispatchEvent(new Event('change'))
  await settle()
  expect(decodeURI(root.querySelector('video')!.src)).toContain('/高清.mp4')
  expect(sent('video/definition ').map(({ fields }) => fields)).toEqual([
    { id: 901, video_id: 'v1', definition: '高清' },
  ])
})

test('a lesson that cannot be played shows the reason in place of the player, and a tap tries again', async () => {
  const refusal = { code: 0, msg: '视频正在更新' }
  const { find, tap, sent } = await openLessons({}, { answers: { 'course/video_info': refusal } })
  expect(find('.trouble')!.textContent).toContain(refusal.msg)
  await tap('.trouble')
  expect(sent('course/video_info')).toHaveLength(2)
})

type Lessons = Awaited<ReturnType<typeof openLessons>>

// The same 12.6 seconds are saved as 13 when another lesson of a bought course is tapped in the
// list, but unrounded after a pause, after '下一节' and in a course that was not bought. A locked
// lesson can't replace the running one, so those rows save nothing and stay at lesson 1.
test.each<[string, Chapter, (page: Lessons) => unknown, unknown[], string]>([
  ['a pause', {}, ({ video }) => video().pause(), [[1, 12.6]], '第1讲'],
  ['a change to another lesson', {}, ({ tap }) => tap('第2讲'), [[1, 13]], '第2讲'],
  ['a tap on "下一节"', {}, ({ tap }) => tap('下一节'), [[1, 12.6]], '第2讲'],
  [
    'a change to another free lesson',
    { info: notBought, lists: offered },
    ({ tap }) => tap('第3讲'),
    [[1, 12.6]],
    '第3讲',
  ],
  ['a tap on a locked lesson', { info: notBought, lists: offered }, ({ tap }) => tap('第2讲'), [], '第1讲'],
  [
    'a tap on "下一节" before a locked lesson',
    { info: notBought, lists: offered },
    ({ tap }) => tap('下一节'),
    [],
    '第1讲',
  ],
])(
  'after 12.6 seconds of a video and %s, the position is saved only if the lesson has stopped',
  async (_, chapter, act, saved, current) => {
    const page = await openLessons(chapter)
    page.watch(12.6)
    await act(page)
    await page.settle()
    expect(page.saved()).toEqual(saved)
    expect(page.current()).toBe(current)
    expect(page.videos()).toHaveLength(1)
    // The rate appears once a save has been answered: '12.5' is shown as 12.50%.
    expect(page.text().includes('已学12.50%'), 'what the server made of it').toBe(saved.length > 0)
  },
)

test('a lesson plays on while the page updates the shown progress after some hours', async () => {
  let view_rate = '10'
  const { tap, settle, watch, video, current, text, sent } = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => ({ info: course, lists: [lesson(1), lesson(2, { view_rate })] }),
      },
    },
  )
  await tap('第2讲')
  watch(40)
  const before = video()
  view_rate = '80'
  // Kept before the spy is set, since a mock that called `Date.now` would call itself without end.
  // The clock then reads ten hours later.
  const { now } = Date
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 36_000_000)
  document.dispatchEvent(new Event('visibilitychange'))
  await settle()
  expect(text()).toContain('80')
  // It has to be the very same element; a new player would interrupt the lesson and lose its
  // position.
  expect([video(), video().currentTime, current()]).toEqual([before, 40, '第2讲'])
  // One request for lesson 1 on opening and one for lesson 2; renewing the list adds none.
  expect(sent('course/video_info')).toHaveLength(2)
})

test('if the address of a video has expired, a tap requests a new one, and the video goes on where it stopped', async () => {
  let version = 1
  const page = await openLessons(
    {},
    {
      answers: {
        'course/video_info': () =>
          version ? { info: { id: 901, url_type: '0', video_url: `/v.mp4?${version}` } } : 'offline',
      },
    },
  )
  const { video, watch, drag, tap, settle } = page
  watch(5)
  await drag(40)
  const film = video()
  Object.defineProperty(film, 'duration', { value: 120 })
  // The loop sets the outer `version`: at 2 the server gives a new address, at 0 it can't be
  // reached.
  for (version of [2, 0]) {
    film.dispatchEvent(new Event('error'))
    await settle()
    // A film that loads again begins at its start, so the 40 expected below has to come from the
    // page's own memory.
    film.currentTime = 0
    await tap('视频加载失败，点击重试')
    film.dispatchEvent(new Event('loadedmetadata'))
    // The second time, the server can't be reached for a new address, so the player tries the old one again.
    expect([film.src.split('/').at(-1), film.currentTime, film.paused]).toEqual(['v.mp4?2', 40, false])
    expect(page.dialog()).toBeUndefined()
  }
})

test('a lesson stops, and its position is saved, when another page opens or the user leaves', async () => {
  const page = await openLessons()
  const { saved, video, watch, settle } = page
  watch(5)
  push('/pages/vip-subject/report?type=1&id=1')
  await settle()
  expect([video().paused, saved()]).toEqual([true, [[1, 5]]])
  back()
  await settle()
  expect(page.sent('video_info'), 'coming back starts nothing anew').toHaveLength(1)

  watch(8)
  dispatchEvent(new Event('pagehide'))
  watch(9)
  back()
  await settle()
  // Three ways of leaving, one save each: another page at second 5, `pagehide` at 8, and going
  // back from the lessons themselves at 9.
  expect(saved()).toEqual([
    [1, 5],
    [1, 8],
    [1, 9],
  ])
})

test('the list of chapters loads only after the position in the lesson has been saved', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const { answer, next } = held()
  const page = await openLessons({}, { answers: { 'course/video_study': answer } })
  page.watch(5)
  push('/pages/video_class/video_class?id=7')
  await page.settle()
  // The new page is already open but holds its request back; a list loaded now could still show
  // the progress from before the save.
  expect(page.sent('course/chapter_video')).toEqual([])
  next({ rate: '12.5' })
  await page.settle()
  expect(page.sent('course/chapter_video')).toHaveLength(1)
})

test('of several tapped lessons the last one opens; if no answer comes, the current one stays', async () => {
  const { answer, waiting } = held()
  const page = await openLessons({}, { answers: { 'course/video_study': answer } })
  page.watch(12)
  await page.tap('第2讲')
  await page.tap('第3讲')
  // The second save is answered first, and with a refusal. That is enough for the lesson tapped
  // last to open.
  waiting[1]!({ code: 0, msg: '' })
  await page.settle()
  expect(page.current()).toBe('第3讲')
  // The older answer still brings its progress, but it must not open lesson 2.
  waiting[0]!({ rate: '12.5' })
  await page.settle()
  expect(page.current()).toBe('第3讲')
  expect(page.text()).toContain('已学12.50%')

  page.watch(12)
  await page.tap('第1讲')
  // Unlike a refusal, no answer at all keeps the running lesson in the player.
  waiting[2]!('offline')
  await page.settle()
  expect(page.current()).toBe('第3讲')
  expect(page.videos()).toHaveLength(1)
  await page.tap('下一节')
  expect(page.toast()).toBe('已经是最后一个视频了~')
})

test('a quiz that arrives after another lesson was opened stays closed; an open quiz pauses its lesson', async () => {
  const { answer, next } = held()
  const { tap, root, settle, watch, video, saved, sent, storage } = await openLessons(
    {},
    {
      ...last(1),
      answers: { 'detect/exams': answer },
    },
  )
  // Taps the quiz, then the texts in `meanwhile`, and lets the questions arrive after that.
  // Returns whether the quiz is open.
  const open = async (...meanwhile: string[]) => {
    await tap('小结测试')
    for (const text of meanwhile) await tap(text)
    next({ lists: [{ id: 1, type: 1, name: '题干', answer: 'A', option: [] }] })
    await settle()
    return !!root.querySelector('.quiz')
  }
  expect(await open('第2讲')).toBe(false)
  watch(5)
  expect(await open()).toBe(true)
  // Lesson 1 was left without having been started, so the save of lesson 2 is the first one.
  expect([video().paused, saved()]).toEqual([true, [[2, 5]]])
  expect(storage.get('video'), 'where the course goes on').toMatchObject(last(2).storage.video)
  await tap('查看测验结果')
  expect(sent('detect/exams').map(({ fields }) => fields.chapter_id)).toEqual(['1', '2'])
  expect(sent('detect/detect_action')[0]!.fields.chapter_id).toBe(2)
})

test.each([
  ['refused', { code: 0, msg: '视频不存在' }],
  ['empty', { info: { id: 901, url_type: '0', video_url: '' } }],
])(
  'a lesson without length and film (%s) is a quiz, opened by a tap in place of the player',
  async (_, noFilm) => {
    // No lesson has a usable length, yet lessons 1 and 2 have a film and play. Lesson 3 is a quiz
    // because its film is missing, too.
    const lists = ['0', undefined, '0'].map((video_length, i) => lesson(i + 1, { video_length }))
    const question = { id: 1, type: 1, name: '题干', answer: 'A', option: [] }
    const film = { info: { id: 902, url_type: '0', video_url: '/v.mp4' } }
    const { tap, text, root, videos, toast, sent, settle } = await openLessons(
      { lists },
      {
        answers: {
          'course/video_info': ({ fields }: SentRequest) => (fields.chapter_id === '3' ? noFilm : film),
          'detect/exams': { lists: [question] },
        },
      },
    )
    expect(text()).not.toContain('分钟')
    for (const name of ['第1讲', '第2讲']) {
      await tap(name)
      expect(videos(), 'never measured').toHaveLength(1)
    }
    await tap('第3讲')
    expect([videos().length, toast()]).toEqual([0, undefined])
    await tap('本节是小结测试，点击开始')
    expect(root.querySelector('.quiz')?.textContent).toContain('题干')
    dispatchEvent(new Event('online'))
    await settle()
    expect(sent('course/chapter_video_child')).toHaveLength(2)
    // One request per lesson opened: tapping lesson 1, which is already in the player, adds none.
    expect(sent('course/video_info'), 'a renewed list leaves the quiz alone').toHaveLength(3)
  },
)

test('a trial ends at its limit, also when the user drags past it; a lesson bought singly has no limit', async () => {
  const { tap, drag, watch, video, find, current } = await openLessons({ info: notBought, lists: offered })
  watch(10)
  await drag(100)
  // Second 100 is past the 60 free ones, so the video is put back to the limit and stopped.
  // Playing on from there stops it again.
  expect([video().currentTime, video().paused]).toEqual([60, true])
  await tap('取消')
  video().play()
  expect(video().paused).toBe(true)
  await tap('第1讲')
  expect(find('你未购买本课程，无法观看')).toBeDefined()

  await tap('第3讲')
  watch(10)
  await drag(100)
  expect([current(), video().currentTime, video().paused]).toEqual(['第3讲', 100, false])
})

const prepay = {
  timeStamp: 1790000000,
  nonceStr: 'n',
  package: 'prepay_id=1',
  signType: 'MD5',
  paySign: 's',
  appId: 'wx1',
}

test.each([
  ['chooseWXPay:ok', '支付成功！'],
  ['chooseWXPay: cancel', '取消支付！'],
  ['chooseWXPay:cancel', '取消支付！'],
  ['chooseWXPay:fail', '支付失败！'],
])('a payment that WeChat ends with "%s" shows "%s"', async (errMsg, said) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // Until the payment this is false, so the answer leaves `page` alone. The first request comes
  // while `page` has no value yet, and reading it then would throw.
  let bought = false
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => {
          // The lesson in the player plays on during the request.
          if (bought && !page.video().paused) page.video().currentTime++
          return {
            info: notBought,
            lists: [offered[0], lesson(2, { lock_status: bought ? '1' : '0' })],
            single: { remaining_price: '9.90' },
          }
        },
        'course/single_action': { prepay },
      },
    },
  )
  const pay = vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) => {
    bought = errMsg === 'chooseWXPay:ok'
    complete({ errMsg })
  })
  page.watch(5)
  await page.tap('第2讲')
  await page.tap('购买本节课程')
  expect(page.sent('single_action').map(({ fields }) => fields)).toEqual([{ id: 7, chapter_id: 2 }])
  // The server's numeric time goes to WeChat as a string, under both spellings of the name.
  expect(pay).toHaveBeenCalledWith({
    ...prepay,
    timeStamp: '1790000000',
    timestamp: '1790000000',
    complete: expect.any(Function),
  })
  expect(page.toast()).toBe(said)
  vi.advanceTimersByTime(2000)
  await page.settle()
  expect(page.current()).toBe(bought ? '第2讲' : '第1讲')
})

test.each([
  ['a second', 1000, '第2讲'],
  ['half a minute', 30_000, '第1讲'],
])('if the server learns of a payment %s late, the running lesson plays on', async (_, delay, watched) => {
  vi.useFakeTimers()
  // Infinity plus a delay stays Infinity, so the server knows of no payment until one is made.
  let paidAt = Infinity
  const knows = () => Date.now() >= paidAt + delay
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => ({
          info: notBought,
          lists: offered.map(one => (knows() ? { ...one, lock_status: '1' } : one)),
          single: { remaining_price: '9.90' },
        }),
        'course/remaining_action': { prepay },
        'course/info': () => ({ info: { buy_status: knows() ? 1 : 0 } }),
      },
    },
  )
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    await page.settle()
  }
  vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) => {
    paidAt = Date.now()
    complete({ errMsg: 'chooseWXPay:ok' })
  })
  await page.tap('第2讲')
  await page.tap('购买剩余课程 ¥9.90')
  await pass(2500)
  // If the server knows after one second, the page has moved to the bought lesson by now. If it
  // takes half a minute, lesson 1 is still in the player, and the later news must not replace it.
  expect(page.current()).toBe(watched)
  page.watch(30)
  const before = page.video()
  await pass(60_000)
  expect([page.video(), before.currentTime, page.current()]).toEqual([before, 30, watched])
  expect(page.root.querySelectorAll('.van-icon-lock')).toHaveLength(0)

  // Lesson 1 began as a trial. Now that it is bought, it plays past the end of the trial, too.
  await page.drag(100)
  expect([page.current(), page.video().paused, page.find('试看已结束，购买后继续学习')]).toEqual([
    watched,
    false,
    undefined,
  ])
})

test.each([
  ['by itself', [], 10_000],
  ['by a tap before the app has asked again', ['购买'], 2000],
])(
  'a lesson whose payment reaches the server after half a minute isn’t sold twice, and opens %s',
  async (_, taps, ms) => {
    vi.useFakeTimers()
    let isKnown = false
    const page = await openLessons(
      {},
      {
        answers: {
          'course/chapter_video_child': () => ({
            info: notBought,
            lists: [offered[0], lesson(2, { lock_status: isKnown ? '1' : '0' })],
            single: { remaining_price: '9.90' },
          }),
          'course/single_action': { prepay },
        },
      },
    )
    const pass = async (ms: number) => {
      await vi.advanceTimersByTimeAsync(ms)
      await page.settle()
    }
    vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) =>
      complete({ errMsg: 'chooseWXPay:ok' }),
    )
    const confirming = '已支付，正在确认，请稍候'
    // The middle value counts the orders and has to stay at 1 to the end.
    const state = () => [page.toast(), page.sent('single_action').length, page.current()]
    await page.tap('购买')
    expect(page.toast()).toBe('支付成功！')
    await pass(2000)
    expect(state()).toEqual([confirming, 1, '第1讲'])
    for (const target of ['购买', '第2讲']) {
      await pass(1600)
      await page.tap(target)
      expect(state()).toEqual([confirming, 1, '第1讲'])
    }
    // Brings the time without confirmation to about 30 seconds: 2000 + 2 * 1600 + 24,800 ms. After
    // that the page either finds out by itself within 10 seconds or is made to ask sooner by a
    // tap.
    await pass(24_800)
    isKnown = true
    for (const target of taps) await page.tap(target)
    expect(page.current()).toBe('第1讲')
    await pass(ms)
    expect(state()).toEqual([undefined, 1, '第2讲'])
  },
)

test('while a payment is being confirmed, a tap on the paid lesson says so, and the others can still be bought', async () => {
  vi.useFakeTimers()
  // The ids of the lessons whose payment has reached the server. It stays empty until both are
  // paid, so two confirmations are pending together.
  const known: number[] = []
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => ({
          info: notBought,
          lists: offered.map(one => (known.includes(one.id) ? { ...one, lock_status: '1' } : one)),
          single: { remaining_price: '9.90' },
        }),
        'course/single_action': { prepay },
      },
    },
  )
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    await page.settle()
  }
  vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) =>
    complete({ errMsg: 'chooseWXPay:ok' }),
  )
  const isOffered = () => !!page.find('购买本节课程')
  const buy = async (name: string) => {
    await page.tap(name)
    expect(isOffered()).toBe(true)
    await page.tap('购买本节课程')
    await pass(3600)
  }
  await buy('第2讲')
  page.watch(10)
  await page.drag(100)
  // Lesson 1 has to remain for sale when its trial ends, although lesson 2 is still being
  // confirmed.
  expect(page.find('试看已结束，购买后继续学习')).toBeDefined()
  await page.tap('取消')
  await buy('第1讲')
  for (const name of ['第1讲', '第2讲', '第1讲']) {
    await page.tap(name)
    expect([page.toast(), isOffered()]).toEqual(['已支付，正在确认，请稍候', false])
    await pass(1600)
  }
  known.push(1)
  await page.tap('第1讲')
  // Two orders for two lessons; the extra taps made none.
  expect([page.toast(), page.current(), page.sent('single_action').length]).toEqual([undefined, '第1讲', 2])
})

test('after buying one lesson, the user can buy more as soon as the list shows that lesson as bought', async () => {
  vi.useFakeTimers()
  let isKnown = false
  const preview = { final_price: '99.00', total_price: '99.00', coupon_money: '0', member_money: '0' }
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => ({
          info: notBought,
          lists: [lesson(2, { lock_status: isKnown ? '1' : '0' }), lesson(4)],
          single: { remaining_price: isKnown ? '9.90' : '19.80' },
        }),
        'course/info': { info: { buy_status: 0 } },
        'course/payment': { info: preview },
        'course/single_action': { prepay },
        'course/remaining_action': { prepay },
        'course/payment_action': { order_id: 1, type: 1, prepay },
      },
    },
  )
  const pass = async (ms: number) => {
    await vi.advanceTimersByTimeAsync(ms)
    await page.settle()
  }
  // The first payment takes this 'ok'; the array is empty after that, and later payments are
  // cancelled.
  const outcomes = ['ok']
  vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) =>
    complete({ errMsg: `chooseWXPay:${outcomes.pop() ?? 'cancel'}` }),
  )
  const buy = async (button: string) => {
    await page.tap('第4讲')
    await page.tap(button)
    await pass(100)
    return [page.toast(), page.sent('remaining_action').length, page.sent('payment_action').length]
  }
  await page.tap('第2讲')
  await page.tap('购买本节课程')
  await pass(90_000)
  // 19.80 is the price of two lessons at 9.90, one of them already paid, so no order may go out
  // while the list still counts both.
  expect(await buy('购买剩余课程 ¥19.80')).toEqual(['上一笔支付正在确认，请稍候', 0, 0])

  isKnown = true
  renewScreen()
  await pass(100)
  // The list now shows lesson 2 as bought and the price has dropped to 9.90, so the order is made,
  // and it is the payment that gets cancelled.
  expect(await buy('购买剩余课程 ¥9.90')).toEqual(['取消支付！', 1, 0])
  await buy('购买整套课程')
  await page.tap('立即付款')
  await pass(100)
  expect([page.toast(), page.sent('payment_action').map(({ fields }) => fields.id)]).toEqual([
    '取消支付！',
    ['7'],
  ])
})

test('the offer to buy a lesson closes once the lesson is unlocked', async () => {
  let lock_status = '0'
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => ({
          info: notBought,
          lists: [offered[0], lesson(2, { lock_status })],
          single: { remaining_price: '9.90' },
        }),
      },
    },
  )
  await page.tap('第2讲')
  expect(page.find('购买本节课程')).toBeDefined()
  lock_status = '1'
  renewScreen()
  await page.settle()
  // False means that there was no layer left to close: the offer has gone away by itself.
  expect(page.top().closeLayer()).toBe(false)
})

test('if another page covers the lessons during a payment, they load again on the way back, and none is sold twice', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  vi.spyOn(window.wx!, 'chooseWXPay').mockImplementation(({ complete }) =>
    complete({ errMsg: 'chooseWXPay:ok' }),
  )
  const chapter = { info: notBought, lists: offered, single: { remaining_price: '9.90' } }
  // After the payment, the page requests the chapter a second time, to learn whether the lesson counts as bought.
  const answers = [chapter, chapter, 'offline', chapter]
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => answers.shift(),
        'course/single_action': { prepay },
      },
    },
  )
  await page.tap('第2讲')
  await page.tap('购买本节课程')
  push('/pages/vip-subject/report?type=1&id=1')
  vi.advanceTimersByTime(2000)
  await page.settle()
  expect(page.sent('chapter_video_child')).toHaveLength(2)
  back()
  await page.settle()
  // This third request ends as 'offline', so the payment is still unconfirmed and a second order
  // has to be refused.
  expect(page.sent('chapter_video_child')).toHaveLength(3)
  await page.tap('购买')
  expect([page.toast(), page.sent('single_action').length]).toEqual(['已支付，正在确认，请稍候', 1])
})

test('outside WeChat no order is made; web pages inside the app leave the sale to the app', async () => {
  const info = { ...notBought, single_price: '9.90' }
  const chapter = { info, lists: offered, single: { remaining_price: '19.80' } }
  const page = await openLessons(chapter)
  const { wx } = window
  window.wx = undefined
  await page.tap('第2讲')
  expect(page.find('.sheet h3')!.textContent).toBe('第2讲')
  await page.tap('购买本节课程 ¥9.90')
  // Put back before the checks, so a failing one can't leave later tests without `wx`.
  window.wx = wx
  expect(page.toast()).toBe('当前环境无法支付！')
  expect(page.sent('single_action')).toHaveLength(0)

  const inside = await openLessons(chapter, { insideApp: true })
  // Of these taps and the two after them, six reach the app. Those on '第2讲' and '小结测试' just open
  // something on the page, and '购买' in the list asks for the same single lesson as the button on
  // the sheet.
  for (const target of [
    '购买',
    '第2讲',
    '购买本节课程 ¥9.90',
    '购买剩余课程 ¥19.80',
    '购买整套课程',
    '购买课程',
  ])
    await inside.tap(target)
  // The quiz is sold only with the whole course.
  await inside.tap('小结测试')
  await inside.tap('立即购买')
  const course = ['购买课程', { id: '7' }]
  expect(inside.posted().map(({ title, data }) => [title, JSON.parse(data)])).toEqual([
    ['单节支付', { id: 7, chapter_id: 2 }],
    ['单节支付', { id: 7, chapter_id: 2 }],
    ['剩余课程支付', { id: 7, price: '19.80' }],
    course,
    course,
    course,
  ])
  // A `video_length` of 120 is shown as two minutes, and lesson 1 is marked as a trial in its row.
  expect(inside.text()).toMatch(/第1讲2分钟\s*已学0\.00%\s*可试看/)
  expect(inside.root.querySelector('.row:has(.van-icon-lock)')!.textContent).toContain('第2讲')
  expect(inside.text(), 'for buyers').not.toContain('心得')
})

test('a new price is shown before anything is ordered', async () => {
  let single_price = '9.90'
  const page = await openLessons(
    {},
    {
      answers: {
        'course/chapter_video_child': () => ({
          info: { ...notBought, single_price },
          lists: offered,
          single: { remaining_price: '19.80' },
        }),
      },
    },
  )
  await page.tap('第2讲')
  // The offer on screen still says 9.90 when the price changes. A minute later, the tap has to ask
  // the server again before it orders anything.
  single_price = '12.00'
  const { now } = Date
  vi.spyOn(Date, 'now').mockImplementation(() => now() + 60_000)
  await page.tap('购买本节课程 ¥9.90')
  expect(page.toast()).toBe('价格已更新，请确认后再支付')
  expect(page.find('购买本节课程 ¥12.00')).toBeDefined()
  expect(page.sent('single_action')).toEqual([])
})

test('a shared link names the lesson in the player and the user who sends it, and the teacher can be reached', async () => {
  const page = await openLessons(
    {},
    {
      insideApp: true,
      answers: { 'base/teacher': { teacher: { phone: '4008', er_code: '/teacher.png' } } },
    },
  )
  await page.tap('第2讲')
  await page.tap('分享')
  const [{ data }] = page.posted()
  // `cid=2` is the lesson tapped just before, not the one the page began with; `id=7` is the
  // course.
  expect(JSON.parse(data).href).toBe('pages/course_purchase/course?sid=10001&pid=10001&cid=2&id=7')
  await page.tap('联系老师')
  expect(page.text()).toContain('4008')
  expect(page.find('img[src="/teacher.png"]')).toBeDefined()
})

test('notes belong to the lesson in the player', async () => {
  const { tap, type, sent, find } = await openLessons(
    {},
    {
      ...last(2),
      answers: { 'talk/video_heart': { lists: [{ id: 5, member_id: 9, content: '口诀好记' }], total: 1 } },
    },
  )
  await tap('心得')
  await tap('口诀好记')
  expect(find('举报')).toBeDefined()
  await tap('取消')
  await tap('下一节')
  await tap('写心得')
  await type('textarea', ' 讲得好 ')
  await tap('发送')
  // The notes of lesson 2 are requested first, then twice those of lesson 3, after '下一节'. The film
  // ids follow from 900 plus the lesson's id.
  expect(sent('video_heart').map(({ fields }) => [fields.chapter_id, fields.video_id])).toEqual([
    ['2', '902'],
    ['3', '903'],
    ['3', '903'],
  ])
  // The spaces around the typed text are cut off.
  expect(sent('heart_action')[0]!.fields).toEqual({ chapter_id: 3, content: '讲得好' })
  // The list of lessons gives way to the notes until '目录' is tapped.
  expect(find('第3讲')).toBeUndefined()
  await tap('目录')
  expect(find('第3讲')).toBeDefined()
})
