/*
 * Plays through the score pages as a user would, by taps, typing and picked pictures, and compares
 * toasts, sent requests and the stack of pages. The server is an `answers` object that is handed
 * to `openPage`. It is read at each request, so a test can replace an entry midway and let the
 * same button first fail and then succeed.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../tests/openPage'

vi.mock('@/modules/pictures/shrink', () => ({ shrink: async (file: File) => file }))
// Also runs after a failed test, so that fake timers don't leak into the last test, which waits in
// real time.
afterEach(() => vi.useRealTimers())

const titles = [
  {
    title: '护士资格',
    type: 1,
    scores: [
      { name: '实务', score: 0 },
      { name: '实践', score: '0' },
    ],
  },
  { title: '初级护师', type: 2, scores: [{ name: '基础', score: 0 }] },
]

// The messages appear in the order of the checks: `submit` calls `check` for the phone number
// first, then `whatIsMissing` looks at the title, its scores and the picture.
test('a score is sent as typed, and stays in the form until the server accepts it', async () => {
  vi.useFakeTimers()
  const answers: Record<string, unknown> = {
    'act/achievement/publish': { lists: titles },
    'base/upload': { code: 0, msg: '图片太大了' },
    'act/achievement/publish_mobile': { code: 0, msg: '暂停上传' },
  }
  const page = await openPage('/pages/activity/achievement/teacher', { edition: 'web', answers })
  const says = async (text: string) => {
    await page.tap('立即上传')
    expect(page.toast()).toBe(text)
  }
  // Fake timers stand still, so the clock is moved on for whatever the picker delays.
  const choose = async (title: string) => {
    await page.tap('职称名称')
    await page.tap(title)
    await page.tap('确认')
    await vi.advanceTimersByTimeAsync(1000)
    await page.settle()
  }

  await says('请输入手机号')
  await page.type('[type=tel]', '12800138000')
  await says('请输入正确手机号')
  await page.type('[type=tel]', '138 0013 8000')
  await says('请选择职称')
  await choose('护士资格')
  expect(page.text()).toMatch(/实务.*实践/s)
  // The server sent the number 0 for this part. `apply` turns it into an empty text, so it counts
  // as not filled in.
  await says('请填写职称实务分数')
  await page.type('[type=number]', '0')
  await says('请填写职称实践分数')
  await page.type('label:nth-child(2) > [type=number]', '88.5')
  await choose('初级护师')
  await says('请填写职称基础分数')
  renewScreen()
  await page.settle()
  // Back at the first title, the next message is about the picture, which is checked last. So both
  // typed scores outlived the other title and the renewed screen.
  await choose('护士资格')
  await says('请上传成绩截图')
  await page.pick()
  expect(page.toast()).toBe('图片太大了')
  // The refused upload left no picture. Of two accepted ones, the later replaces the earlier.
  for (const url of ['/blurred.png', '/score.png']) {
    answers['base/upload'] = { url }
    await page.pick()
  }
  expect(page.find('[alt=成绩截图]')?.getAttribute('src')).toBe('/score.png')

  await says('暂停上传')
  // Only a success makes the form leave after 1500 ms. After the refusal it must still be there,
  // filled in.
  await vi.advanceTimersByTimeAsync(1500)
  answers['act/achievement/publish_mobile'] = { code: 1, msg: '上传成功' }
  await says('上传成功')
  // `isPublished` keeps the form busy after the success, so this tap sends nothing. That leaves
  // two requests: the refused one and the accepted one.
  await page.tap('立即上传')
  const sent = page.sent('act/achievement/publish_mobile').map(({ fields }) => fields)
  expect(sent).toEqual(
    Array(2).fill({
      type: 1,
      scores: [
        { name: '实务', score: '0' },
        { name: '实践', score: '88.5' },
      ],
      image: '/score.png',
      mobile: '13800138000',
    }),
  )

  // There is no page to go back to, so `backOr` opens the form's own address again. It asks for
  // the phone number and the title anew, so nothing of the last student is left.
  await vi.advanceTimersByTimeAsync(1500)
  await page.settle()
  expect(page.stack(), 'the next student').toEqual(['/pages/activity/achievement/teacher'])
  await says('请输入手机号')
  await page.type('[type=tel]', '13800138001')
  await says('请选择职称')
})

// Both ways must end with the wall alone on the stack: it takes the place of a form opened by a
// link, and otherwise the form closes above it.
test.each(['a link', 'the score wall'])(
  'after publishing a score, a user who came from %s sees the score wall',
  async way => {
    vi.useFakeTimers()
    const wall = '/pages/activity/achievement/index'
    const form = '/pages/activity/achievement/publish'
    const answers = {
      'act/achievement/publish': { lists: titles.slice(1) },
      'base/upload': { url: '/score.png' },
      'act/achievement/publish_action': {},
    }
    const page = await openPage(way === 'a link' ? form : wall, { edition: 'web', answers })
    if (way !== 'a link') push(form)
    await page.settle()
    await page.tap('职称名称')
    await page.tap('确认')
    await page.type('[type=number]', '90')
    await page.pick()
    await page.tap('立即上传')
    await vi.advanceTimersByTimeAsync(1500)
    expect(page.stack()).toEqual([wall])
  },
)

test('a heart lights up only when the server accepts the like, and each score can be liked only once', async () => {
  const entry = {
    id: 7,
    nickname: '阿宁',
    basic_name: '护士资格',
    score_json: [{ score: 90 }],
    like_num: 3,
    like_status: 0,
  }
  const answers: Record<string, unknown> = {
    'act/achievement/index': { types: [{ title: '点赞榜', type: 0 }], info: {}, share: {} },
    'act/achievement/rank': { lists: [entry, { ...entry, id: 8 }, { ...entry, id: 9 }], more: 0 },
    'act/achievement/like_action': { code: 0, msg: '点赞太频繁' },
  }
  const page = await openPage('/pages/activity/achievement/index', { edition: 'web', answers })
  const heart = () => [page.find('.like')?.textContent, page.find('.like')?.getAttribute('aria-pressed')]
  await page.tap('.like')
  expect([page.toast(), ...heart()]).toEqual(['点赞太频繁', '3', 'false'])
  answers['act/achievement/like_action'] = { code: 1, msg: '点赞成功' }
  await page.tap('.like')
  await page.tap('.like')
  expect([page.toast(), ...heart()]).toEqual(['点赞成功', '4', 'true'])
  // Three taps make two requests: the refused like, which may be tried again, and the accepted
  // one. The third tap finds the heart already lit.
  expect(page.sent('act/achievement/like_action')).toHaveLength(2)
  await page.tap('点赞榜')
  // The list was requested again, and this test never changed its answer from 3 likes. The user's
  // own like must still show.
  expect(heart()).toEqual(['4', 'true'])
  expect(page.sent('act/achievement/rank')).toHaveLength(2)

  // `click` doesn't wait, so the second round hits hearts whose requests are still under way.
  // Scores 8 and 9 are sent once each, and 7 not again.
  for (const _ of [1, 2]) for (const like of document.querySelectorAll<HTMLElement>('.like')) like.click()
  await page.settle()
  expect(page.sent('act/achievement/like_action').map(({ fields }) => fields.id)).toEqual([7, 7, 8, 9])
  expect(document.querySelectorAll('.like[aria-pressed=true]')).toHaveLength(3)

  await page.tap('分享赚现金')
  expect(page.stack().at(-1)).toBe('/pages/activity/achievement/share')
})
