/*
 * Runs the study plans inside WeChat and inside the app: chapters unlocked by sharing, days
 * unlocked by a teacher, and their quizzes and videos. A tap on a locked chapter asks for a share,
 * whose result comes through `wechat.offered` or a signal of the app. The page reports it to the
 * server, and once that is accepted, the next tap opens the chapter. Lists of answers are used up
 * from the front, one per request, so the order of taps decides which request gets which answer.
 */
import { expect, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { back } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { emptyPages, openPage, type PageOptions } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

/**
 * Set up once for the whole file. `offered` holds what the page offers for sharing; calling its
 * `success` or `cancel` plays the part of the user who shares or gives up.
 */
const wechat = insideWechat()

/**
 * The entries after the spread override those of `emptyPages`, so that these pages are the real
 * ones.
 */
const pages = {
  ...emptyPages,
  './pages/course_share/course_share.vue': () => import('./course_share.vue'),
  './pages/course_share/course_share_2.vue': () => import('./course_share_2.vue'),
  './pages/course_share/course_share_3.vue': () => import('./course_share_3.vue'),
  './pages/course_share/video.vue': () => import('./video.vue'),
}
const open = (url: string, options: PageOptions) =>
  openPage(`/pages/course_share/${url}`, { edition: 'web', pages, ...options })

/**
 * Decodes before splitting, because an encoded '#' would not be found. The part after it is the
 * path within the app.
 */
const linkOffered = () => decodeURIComponent(wechat.offered.link).split('#')[1]

/**
 * In these tests a chapter with status '3' asks for a share, '2' opens at once, and '0' is still
 * to come.
 */
const chapter = (id: number, status: string) => ({ id, name: `第${id}章`, status, node_type: '1' })

/**
 * Lesson 11 shows as 1分钟: its length of 89 seconds is rounded down to full minutes.
 */
const planAnswers = {
  'activity/index': { info: { course_id: '9', type: '2' } },
  'course/chapter_video': {
    info: { title: '计划' },
    // The server gives the second chapter the type of a lesson. It must work like the other chapters all the same.
    lists: [chapter(1, '3'), { ...chapter(2, '3'), node_type: '2' }, chapter(3, '0')],
  },
  'course/chapter_video_child': {
    lists: [
      { id: 11, name: '第一课', video_length: 89, view_rate: '' },
      { id: 12, name: '小测', video_length: 0, done_num: 3, exam_num: 5, done_rate: 60 },
    ],
  },
}

test('a share unlocks the chapter for which the user was asked to share, if the server accepts it', async () => {
  // The first report is refused. When the list is used up, `?? null` accepts the later ones.
  const shares: unknown[] = [{ code: 0, msg: '稍后再试' }]
  const { tap, text, sent, settle, stack, root, dialog } = await open('course_share', {
    answers: { ...planAnswers, 'activity/spring_share': () => shares.shift() ?? null },
  })
  expect(root.querySelectorAll('.head .van-icon-lock')).toHaveLength(3)
  const shared = () => sent('spring_share').map(({ fields }) => fields.id)
  // Ends a share either way. The link is checked each time, as it must lead to the whole plan
  // whichever chapter was tapped.
  const end = async (result: 'success' | 'cancel') => {
    expect(linkOffered()).toBe('/pages/course_share/course_share?pid=10001')
    wechat.offered[result]()
    await settle()
  }
  await end('success')
  expect(shared(), 'nobody asked for a chapter yet').toEqual([])

  await tap('第1章')
  expect(text()).toContain('该章节需要分享解锁')
  await tap('我要分享')
  await end('cancel')
  expect(shared()).toEqual([])
  // This report is refused, so chapter 1 stays locked and the next tap offers 我要分享 again.
  await end('success')
  await tap('第1章')
  expect(text(), 'refused').not.toContain('第一课')

  await tap('我要分享')
  // The user is about to unlock chapter 1 by sharing. Other chapters tapped meanwhile must not be unlocked instead.
  await tap('第2章')
  await tap('取消')
  await tap('第3章')
  expect(dialog()!.text, 'still to come').toContain('未开启')
  await end('success')
  // Both reports are for chapter 1: the refused one and the one just accepted.
  expect(shared()).toEqual([1, 1])
  await tap('第1章')
  expect(text()).toMatch(/护士资格 备考冲刺.*1分钟，已学0%.*做题数 3\/5，正确率60%/)
  expect(text()).not.toContain('暂无课程内容')
  await tap('第2章')
  // The one request is that of chapter 1. Chapter 2 is still locked, so the tap on it loads no
  // lessons.
  expect(sent('chapter_video_child')).toHaveLength(1)
  await tap('[aria-label=首页]')
  expect(stack()).toEqual(['/pages/index/index'])
})

test('if reporting a share fails, the next tap reports it again, so that the user needn’t share twice', async () => {
  // A report that never got through stays due and is sent again by a tap on its chapter. A refusal
  // settles it, and the user has to share anew.
  const answers: unknown[] = ['offline', { code: 0, msg: '稍后再试' }]
  const { tap, find, sent, settle } = await open('course_share', {
    answers: { ...planAnswers, 'activity/spring_share': () => answers.shift() },
  })
  const shared = () => sent('spring_share').map(({ fields }) => fields.id)
  await tap('第1章')
  await tap('我要分享')
  wechat.offered.success()
  await settle()
  await tap('第2章')
  expect(shared(), 'not for this one').toEqual([1])
  await tap('取消')
  // `click()` doesn't wait, so the tap after it comes while the report may still be on its way.
  // Two quick taps must send one report.
  find('第1章')!.click()
  await tap('第1章')
  expect(shared()).toEqual([1, 1])
  await tap('第1章')
  expect(shared(), 'refused').toEqual([1, 1])
  await tap('[aria-label=联系老师]')
  expect(find('扫码添加老师微信')).toBeDefined()
})

test('a chapter whose lessons couldn’t be loaded stays closed, and the next tap loads them again', async () => {
  // The first two answers are failures and leave the chapter closed. `lists: null` is a proper
  // answer without lessons, so the chapter opens and says 暂无课时.
  const answers: unknown[] = ['offline', { code: 0, msg: '稍后再试' }, { lists: null }]
  const { tap, find, sent } = await open('course_share', {
    answers: {
      ...planAnswers,
      'course/chapter_video': { info: { title: '计划' }, lists: [chapter(1, '2')] },
      'course/chapter_video_child': () => answers.shift(),
    },
  })
  for (const isOpen of [false, false, true]) {
    await tap('第1章')
    expect(find('.head')!.getAttribute('aria-expanded')).toBe(String(isOpen))
  }
  expect(find('暂无课时')).toBeDefined()
  expect(sent('chapter_video_child')).toHaveLength(3)
})

test('inside the app, a locked chapter can be opened once the app reports that the page was shared', async () => {
  const { tap, text, hearApp, sent } = await open('course_share', {
    insideApp: true,
    answers: { ...planAnswers, 'activity/spring_share': null },
  })
  await tap('第2章')
  await tap('我要分享')
  // The user has agreed to share, but the app hasn't confirmed it yet, so the chapter must stay
  // closed.
  await tap('第2章')
  expect(text()).not.toContain('第一课')
  await hearApp({ signal: 'shared', result: 1 })
  await tap('第2章')
  expect(text()).toContain('第一课')
  await tap('第2章')
  expect(text()).not.toContain('第一课')
  expect(sent('spring_share')[0]!.fields).toEqual({ id: 2 })
  // The course id is the one in the answer of `activity/index`, so that answer has to arrive
  // before the chapters can be requested.
  expect(sent('course/chapter_video')[0]!.fields).toEqual({ id: '9' })
  expect(sent('chapter_video_child')[0]!.fields).toEqual({ course_id: '9', chapter_id: '2' })
})

test('the time left is shown until the study plan ends', async () => {
  const timeLeft = async (url: string, end: string) => {
    // Both dates get the same value, so the helper needn't know which of them a page reads.
    Object.assign(settings, { newYearPlanEnd: end, teacherPlanEnd: end })
    const { root } = await open(url, { answers: planAnswers })
    return root.querySelector('.left')?.textContent
  }
  for (const url of ['course_share', 'course_share_2?tid=7']) {
    // The year 2999 is more than 100,000 days away, hence six digits. Hours, minutes and seconds
    // follow with two digits each.
    expect(await timeLeft(url, '2999/01/01')).toMatch(/\d{6}天(\d\d(:|小时|分|秒|$)){3}/)
    // Once the end has passed, the element is absent, not merely at zero.
    expect(await timeLeft(url, '2022/02/08')).toBeUndefined()
  }
})

const result = { correct_rate: '50', correct_num: '1', error_num: '1' }
const option = ['A', 'B'].map(value => ({ name: value, value, text: `选项${value}` }))
/**
 * `done_num` is 2 - 1 = 1 for the first day, which shows as 已学习, and 0 for the second. The lesson
 * ids 10 and 20 tell which day a request belongs to.
 */
const days = [1, 2].map(id => ({
  id,
  name: `第${id}天`,
  children: [{ id: 10 * id, video_length: '0', done_num: 2 - id }],
}))

test.each([
  ['course_share_2', 'welfare_index', 'mobile/', 1],
  // A tap on a locked day requests this plan a second time, because the teacher may have unlocked the day by now.
  ['course_share_3', 'welfare', 'second/mobile/', 2],
])('%s hands its quiz in again after a refusal or an empty answer', async (url, plan, base, timesAsked) => {
  // Replies to the same sheet: a refusal, an answer without a result, and a result. Only the last
  // may end the quiz.
  const answers: unknown[] = [{ code: 0, msg: '没有收到', data: null }, {}, result]
  const { tap, text, find, requests, sent, root, settle } = await open(`${url}?tid=7`, {
    answers: {
      [`teacher/${plan}`]: {
        info: { course_id: 9, type: 3, status: '0', wx_code: '/teacher.png' },
        lists: days,
      },
      'detect/exams': { lists: [{ id: 5, type: 1, name: '题', option, answer: 'A', analyze: '', star: 0 }] },
      'detect/detect_action': () => answers.shift(),
    },
  })
  expect(sent(`teacher/${plan}`)[0]!.fields).toEqual({ tid: '7' })
  expect(text()).toMatch(/初级护师.*第1天.*已学习.*第2天.*尚未学习/)
  expect(text()).not.toContain('暂无课程内容')
  expect([...root.querySelectorAll('h2:has([aria-label=未解锁])')].map(day => day.textContent)).toEqual([
    '第2天',
  ])
  const tiles = root.querySelectorAll<HTMLElement>('.tile')
  // With `status` '0' the second day is locked while the first can be opened.
  tiles[1]!.click()
  await settle()
  expect(sent('detect/exams'), 'the second day is locked').toEqual([])
  expect(sent(`teacher/${plan}`)).toHaveLength(timesAsked)
  if (url === 'course_share_2') expect(find('img[src="/teacher.png"]')).toBeDefined()
  await tap('确定')
  await vi.waitFor(() => expect(find('确定')).toBeUndefined())

  await tap('.tile')
  await tap('选项A')
  for (let i = 0; i < 2; i++) {
    await tap('查看测验结果')
    expect(text()).toContain('小结测试')
  }
  await tap('查看测验结果')
  // The rate is the server's 50%, although the only question was answered correctly: the page must
  // not work it out itself.
  expect(find('50%')).toBeDefined()
  // Filters by the full path, so a sheet sent under another base would be missing from the list
  // and fail the check.
  const handedIn = requests.filter(({ path }) => path === `${base}detect/detect_action`)
  const sheet = { chapter_id: 10, right_num: 1, exams: [{ id: 5, answer: 'A' }] }
  expect(handedIn.map(({ fields }) => fields)).toEqual([sheet, sheet, sheet])
})

test('days that the teacher has unlocked can be opened; a shared link leads to the same teacher’s plan', async () => {
  const { root, tap, find, settle, sent } = await open('course_share_3?tid=7', {
    answers: {
      'teacher/welfare': { info: { course_id: 9, status: '1' }, lists: days },
      'base/teacher': { teacher: { er_code: '/teacher.png' } },
    },
  })
  // With `status` '1' the same tile opens, and its lesson id, 20, goes out as `chapter_id`.
  root.querySelectorAll<HTMLElement>('.tile')[1]!.click()
  await settle()
  expect(sent('detect/exams')[0]!.fields).toEqual({ course_id: '9', chapter_id: '20' })
  // The link leads to `course_share_2` instead of the page it is shared from, and keeps the `tid`.
  expect(linkOffered()).toBe('/pages/course_share/course_share_2?tid=7')
  await tap('[aria-label=联系老师]')
  expect(find('img[src="/teacher.png"]')).toBeDefined()
})

test('the position in a video is sent once, when the user leaves it', async () => {
  const { tap, sent, settle, root } = await open('course_share', {
    answers: {
      ...planAnswers,
      'course/chapter_video': { info: { title: '计划' }, lists: [chapter(1, '2')] },
      'course/video_info': { info: { video_url: '/a.webm', cover_img: '' } },
    },
  })
  // Opens the lesson, sets the position by hand and leaves. The video page is imported on demand,
  // so its element may appear some time after the tap.
  const watch = async (seconds: number) => {
    await tap('1分钟，已学0%')
    await vi.waitFor(() => expect(root.querySelector('video')).not.toBeNull())
    root.querySelector('video')!.currentTime = seconds
    back()
    await settle()
  }
  await tap('第1章')
  // Leaving at position 0 must send nothing, and neither must the renewal of the screen that
  // follows.
  await watch(0)
  renewScreen()
  await settle()
  await watch(12.3)
  expect(sent('video_info')[0]!.fields).toEqual({ chapter_id: '11' })
  const told = sent('video_study').map(({ path, fields }) => [path, fields])
  // The single report comes from the second visit, with 12.3 seconds rounded up to 13.
  expect(told).toEqual([['second/mobile/course/video_study', { id: '11', seconds: 13 }]])
})
