/*
 * Walks through the free zone: its main page, the full list of a course's chapters, the articles
 * and the explaining picture. Chapters are unlocked by sharing a link that names the user and the
 * chapter, so many tests compare the link offered to the simulated WeChat with the ids in the
 * server's answer. The open helper supplies the same zone and course each time and adds shared()
 * to read that link; tests that need other data call openPage themselves.
 */
import { expect, test, vi } from 'vitest'
import type { Edition } from '@/config/edition'
import { back } from '@/runtime/stack'
import { renewScreen } from '@/runtime/visits'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

const pages = {
  ...emptyPages,
  './pages/free/free.vue': () => import('./free.vue'),
  './pages/free/more.vue': () => import('./more.vue'),
  './pages/free/testSite.vue': () => import('./testSite.vue'),
}

/**
 * Status 0 is a locked chapter, which a tap offers for sharing. Chapters with status 1 or 2 open
 * at once.
 */
const chapter = (id: number, status: number, more = {}) => ({
  id,
  course_id: 9,
  name: `第${id}章`,
  status,
  ...more,
})

/**
 * The ids are all different, so a mix-up shows: the user is 7, the exam course is 9 and the video
 * course is 8. The nickname contains "&", which must reach the title of the shared link unchanged.
 */
const zone = {
  info: {
    nickname: '外科&护理',
    mid: 7,
    exam_course_id: 9,
    video_course_id: 8,
    left_icon: '/left.png',
    right_icon: '/right.png',
    left_name: '题库',
    left_url: '/pages/free/freeNav',
    right_name: '危险',
    right_url: 'javascript:alert(1)',
  },
  exams: [chapter(1, 1), chapter(2, 0), chapter(3, 0), chapter(4, 2)],
  videos: [chapter(5, 1, { view_rate: '40', done_num: '3' })],
}

/**
 * In this list, type 3 marks a chapter that opens as a video lesson. unlock_num comes as a string
 * and is shown as the number of people who have unlocked the chapter.
 */
const course = {
  info: { nickname: '小林', mid: 7, course_id: 9, text: '题库' },
  lists: [
    chapter(1, 1, { type: 3, view_rate: '40' }),
    chapter(2, 0, { unlock_num: '6' }),
    chapter(5, 2, { type: 3 }),
  ],
}

function open(url: string, edition: Edition = 'web') {
  const answers = { 'free/index': zone, 'free/more': course }
  return openPage(url, { edition, pages, answers }).then(page => ({
    ...page,
    // The offer is read at the time of the call, because each tap on a locked chapter replaces it.
    // Only the part after "#" is compared, which leaves out the host and the parameters before it.
    shared: () => {
      const { title, link } = wechat.offered
      return [title, link.split('#')[1]]
    },
  }))
}

test('the ids in a friend’s link are sent to the server and copied into the user’s own link, but the login code isn’t', async () => {
  const query = 'sid=3&cid=2&course_id=9&code=qadusample-user&avatar=/a.png&nickname=x'
  const { sent, shared, storage } = await open(`/pages/free/free?${query}`)
  // Only sid, cid and course_id go to the server and into the link. The code, avatar and nickname
  // from the address are dropped, since the user's own link goes to other people.
  expect(sent('free/index')[0]!.fields).toEqual({ sid: '3', cid: '2', course_id: '9' })
  expect(shared()).toEqual(['岚川邀你一起免费学', '/pages/free/free?sid=3&cid=2&course_id=9'])
  expect(storage.get('page')).toContain('/pages/free/free?sid=3&cid=2')
})

test('a tap on a locked chapter asks the user to share it, and a tap on an unlocked chapter opens it', async () => {
  const { tap, find, settle, shared, stack } = await open('/pages/free/free')
  // Both outcomes must close the hint, and two chapters in a row show that the offer changes with
  // each tap. The link then names the user's own id, 7, as sid, with the chapter as cid.
  for (const end of ['success', 'cancel'] as const)
    for (const id of [2, 3]) {
      await tap(`第${id}章`)
      expect(shared()).toEqual(['外科&护理邀你一起免费学', `/pages/free/free?sid=7&cid=${id}`])
      expect(find('每位好友仅可助力一次')).toBeDefined()
      wechat.offered[end]()
      await settle()
      expect(find('每位好友仅可助力一次')).toBeUndefined()
    }
  // Neither sharing nor the button with the script address may open a page, so the stack still
  // holds one entry.
  expect(stack()).toHaveLength(1)
  await tap('危险')
  expect(stack()).toHaveLength(1)
  await tap('第4章')
  await settle()
  expect(stack().at(-1)).toBe('/pages/vip-subject/detail?course_id=9&chapter_id=4')
})

test('each picture, row and button of the free zone leads to its own page', async () => {
  const { tap, text, stack, settle } = await open('/pages/free/free')
  // The view_rate '40' of the video chapter appears as a percentage.
  expect(text()).toMatch(/第5章\s*已解锁\s*观看：40%/)
  // A picture and the button with its name can lead to different pages: the left picture opens
  // share2, while "题库" follows left_url. Chapter 5 is opened with its own course_id 9, not with
  // the video course 8 that "查看更多" uses.
  for (const [target, address] of [
    ['img[src="/left.png"]', '/pages/share/share2'],
    ['img[src="/right.png"]', '/pages/free/testSite'],
    ['第5章', '/pages/video_class/detail?course_id=9&chapter_id=5'],
    // The button of the video lessons.
    ['查看更多', '/pages/free/more?id=8'],
    ['题库', '/pages/free/freeNav'],
    ['img[src$="/free/nav.gif"]', '/pages/free/freeNav'],
  ] as const) {
    await tap(target)
    expect(stack().at(-1), target).toBe(address)
    back()
    await settle()
  }
  await tap('img[src$="/free/home.png"]')
  // The home button clears the stack instead of adding to it, so the free zone is no longer below
  // the start page.
  expect(stack()).toEqual(['/pages/index/index'])
})

test('a course can be shared as a whole; in the phone app, a share menu opens instead of the hint for WeChat’s menu', async () => {
  const web = await open('/pages/free/more?id=9')
  // Before any tap, the link leads to the plain free zone. The button then adds the user's id and
  // the course but no cid, since no single chapter is meant.
  expect(web.shared()[1]).toBe('/pages/free/free')
  expect(web.text()).toMatch(/第1章\s*已解锁\s*观看：40%\s*第2章分享解锁6人已解锁第5章一键分享题库/)
  await web.tap('一键分享题库')
  expect(web.shared()).toEqual(['小林邀你一起免费学', '/pages/free/free?sid=7&course_id=9'])
  expect(web.sent('free/more')[0]!.fields).toEqual({ id: '9' })
  await web.tap('第5章')
  expect(web.stack().at(-1)).toBe('/pages/video_class/detail?course_id=9&chapter_id=5')

  const app = await open('/pages/free/more?id=9', 'app')
  await app.tap('第2章')
  // The menu may take a moment to appear, so the test polls for it before checking that the hint
  // is absent.
  await vi.waitFor(() => expect(app.text()).toContain('微信好友'))
  expect(app.text()).not.toContain('点击右上角分享')
})

test('articles load by category and page, and pages that arrive late for another category are dropped', async () => {
  // Each request for a second page waits until the test calls its resolver, so the test decides
  // when the late answer arrives.
  const late: (() => void)[] = []
  const { sent, text, tap, find, settle, stack } = await openPage('/pages/free/testSite', {
    pages,
    answers: {
      'material/category': {
        lists: [
          { id: 4, name: '高频' },
          { id: 6, name: '易错' },
        ],
      },
      'home/material': async ({ fields: { type, page } }: SentRequest) => {
        if (page === '2') await new Promise<void>(resolve => late.push(resolve))
        return {
          lists: [{ id: 5, title: `文章${type}-${page}`, label: '外科', read_num: 1 }],
          total_page: type === '4' ? 3 : 1,
        }
      },
    },
  })
  const asked = () => sent('home/material').map(({ fields: { type, page } }) => `${type}-${page}`)
  expect(asked()).toEqual(['4-1', '4-2'])
  await tap('易错')
  expect(find('[aria-current=true]')!.textContent).toBe('易错')
  // The answer for 4-2 arrives only now, after the user has switched to category 6. It must
  // neither add articles nor cause another request.
  late[0]!()
  await settle()
  expect(asked()).toEqual(['4-1', '4-2', '6-1'])
  renewScreen()
  await settle()
  expect(text(), 'also after a while').toContain('文章6-1外科阅读：1')
  expect(text()).not.toContain('文章4')
  await tap('文章6-1')
  expect(stack().at(-1)).toBe('/pages/point/point?id=5')
})

// Unlike the script address in the zone data, an https address in left_url is opened.
test('a button of the free zone may lead to a web page', async () => {
  const info = { ...zone.info, left_url: 'https://web.example/gift' }
  const { tap, opened } = await openPage('/pages/free/free', {
    pages,
    answers: { 'free/index': { ...zone, info } },
  })
  await tap('题库')
  expect(opened()).toBe(info.left_url)
})

test('the page that explains the free zone shows a picture', async () => {
  const { find } = await openPage('/pages/free/freeNav')
  expect(find('img[src$="/free/guide.png"]')).toBeDefined()
})

// Sharing needs the id of a user, so a guest gets the login page instead of the hint.
test('a guest who taps a locked chapter is led to the login page first', async () => {
  const { tap, stack } = await openPage('/pages/free/free', {
    edition: 'web',
    user: null,
    answers: { 'free/index': zone },
  })
  await tap('第2章')
  expect(stack().at(-1)).toBe('/pages/login/login')
})
