/*
 * Checks many activity pages with tables: which link a page offers for sharing, which pictures it
 * shows, where its buttons lead, and what it sends when users choose an exam or open an offer. In
 * each case `openPage` opens a real page with a simulated server answer, and the test then looks
 * at the offered link, the shown elements, the sent requests or the opened route. Two tests at the
 * end follow one page through several steps. To cover a further page, it's usually enough to add a
 * row to the fitting table.
 */
import { expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

/**
 * An exam that users can choose. `try_id` is the id of its trial lesson.
 */
const exam = { type: 2, title: '护士', try_id: 31 }
/** `mid` and `sid` are the ids of the user who reads the page, not of the friend who sent the link. */
const answer = {
  info: { id: 1, tid: 4, type: 2, title: '领', mid: 8 },
  types: [exam],
  share: { title: '领', mid: 7, sid: 15 },
}

// Each row: the opened address, the endpoint that gets `answer`, and the route of the shared link.
// A link must carry the id of the user who shares it now, so `sid=3` from the opened address turns
// into 15, 7 or 8, depending on which field of the answer the page uses. `sce=s` stays as it is.
// Pages where users collect something lead friends to the main page of the activity instead.
test.each([
  ['pages/activity/achievement/index?sid=3', 'achievement/index', 'pages/activity/achievement/index?sid=15'],
  ['pages/activity/achievement/share', 'achievement/recruit', 'pages/activity/achievement/member?sid=15'],
  ['pages/activity/activity/get', 'year/books_receive', 'pages/activity/activity/index'],
  ['pages/activity/activity/index?sce=s', 'year/books', 'pages/activity/activity/index?sce=s'],
  ['pages/activity/christmas/get', 'year/receive', 'pages/activity/christmas/index'],
  ['pages/activity/double11/get', 'eleven/receive', 'pages/activity/double11/index'],
  ['pages/activity/fall/get', 'fall/receive', 'pages/activity/fall/index'],
  ['pages/activity/fall/index', 'fall/index', 'pages/activity/fall/index'],
  ['pages/activity/free/get', 'normal/try', 'pages/activity/free/video'],
  ['pages/activity/lantern/get', 'year/lantern_receive', 'pages/activity/lantern/index'],
  ['pages/activity/midsummer/index', 'july/index', 'pages/activity/midsummer/index'],
  ['pages/activity/moon/index?sce=s', 'moon/vip', 'pages/activity/moon/index?sce=s'],
  ['pages/activity/national/index?sce=s', 'moon/national', 'pages/activity/national/index?sce=s'],
  ['pages/activity/presale/index', 'normal/presale', 'pages/activity/presale/index'],
  ['pages/activity/presale/presale?sce=s', 'year/new_year', 'pages/activity/presale/presale?sce=s'],
  ['pages/activity/qixi/index', 'qxi/index', 'pages/activity/qixi/index'],
  ['pages/activity/seckill/get', 'wed/courses', 'pages/activity/seckill/index'],
  ['pages/activity/seckill/index?sce=s', 'wed/index', 'pages/activity/seckill/index?sce=s'],
  ['pages/activity/spring/get', 'dragon/receive', 'pages/activity/spring/index'],
  [
    'pages/activity/spring/problem_spring?id=1',
    'dragon/exams',
    'pages/activity/spring/problem_spring?id=1&tid=4',
  ],
  ['pages/activity/summer/get', 'summer/dough', 'pages/activity/summer/index?sid=7'],
  ['pages/activity/summer/index?sid=3', 'summer/index', 'pages/activity/summer/index?sid=7'],
  ['pages/activity/summer/scan?sid=3', 'summer/scan', 'pages/activity/summer/index?sid=8'],
  ['pages/activity/teacher/index', 'teachers/index', 'pages/activity/teacher/index'],
  ['pages/activity/thanks/get', 'thanks/receive', 'pages/activity/thanks/index'],
  ['pages/activity/thanks/index?sce=s', 'thanks/index', 'pages/activity/thanks/index?sce=s'],
  ['pages/activity/weekLottery/index', 'summer/lottery', 'pages/activity/weekLottery/index'],
  ['pages/activity/welfare/get', 'moon/welfare', 'pages/activity/welfare/index'],
  ['pages/activity/welfare/scan?sid=3', 'moon/scan', 'pages/activity/welfare/index'],
])('the link that is shared on %s (%s) leads to %s', async (url, path, link) => {
  await openPage(`/${url}`, { edition: 'web', answers: { [`act/${path}`]: answer } })
  // Only the route after "#/" is compared, so the rows don't depend on the address of the site.
  expect(wechat.offered.link.split('#/')[1]).toBe(link)
})

/** Each row: a page, its endpoint, and the server's answer, whose pictures have the addresses "/1", "/2" and so on. */
test.each([
  ['pages/activity/activity/index', 'act/year/books', { info: { back_img: '/1', fire_img: '/2' } }],
  ['pages/activity/christmas/get', 'act/year/receive', { lists: [{ icon: '/1' }] }],
  [
    'pages/activity/christmas/index',
    'act/year/index',
    { info: { back_img: '/1', back1: '/2', back2: '/3' } },
  ],
  ['pages/activity/double11/get', 'act/eleven/receive', { lists: [{ items: [{ image: '/1' }] }] }],
  [
    'pages/activity/double11/index',
    'act/eleven/index',
    {
      info: { back_img: '/1', card_image: '/2' },
      cards: [{}],
      pdfs: [{ image: '/3' }],
      lists: [{ images: [{ image: '/4' }] }],
      ones: [{ image: '/5' }],
      discounts: [{ image: '/6' }],
    },
  ],
  ['pages/activity/double12/index', 'act/twelve/index', { info: { back_img: '/1' } }],
  ['pages/activity/fall/get', 'act/fall/receive', { lists: [{ icon: '/1' }] }],
  ['pages/activity/fall/index', 'act/fall/index', { gifts: [{ icon: '/1' }] }],
  ['pages/activity/groupWelfare/index', 'act/wed/halloween', { lists: [{ image: '/1' }] }],
  [
    'pages/activity/lantern/index',
    'act/year/lantern',
    { lists: [{ image: '/1' }], share: { back_img: '/2', flower_img: '/3', lantern_img: '/4' } },
  ],
  ['pages/activity/national/index', 'act/moon/national', { info: { back_img: '/1' } }],
  [
    'pages/activity/presale/index',
    'act/normal/presale',
    { info: { id: 5, back1: '/1', back2: '/2', back3: '/3' } },
  ],
  ['pages/activity/qixi/index', 'act/qxi/index', { info: { back_img: '/1' } }],
  ['pages/activity/seckill/get', 'act/wed/courses', { lists: [{ cover_img: '/1' }] }],
  ['pages/activity/seckill/index', 'act/wed/index', { info: { back_img: '/1' } }],
  ['pages/activity/spring/get', 'act/dragon/receive', { lists: [{ icon: '/1' }] }],
  [
    'pages/activity/spring/index',
    'act/dragon/index',
    {
      lists: [{ icon: '/1', image: '/2', children: [] }],
      share: { top_img: '/3', back_img: '/4', er_code: '/5' },
    },
  ],
  ['pages/activity/summer/index', 'act/summer/index', { lists: [{ icon: '/1' }], ms: [{ icon: '/2' }] }],
  ['pages/activity/thanks/get', 'act/thanks/receive', { lists: [{ icon: '/1' }] }],
  [
    'pages/activity/thanks/index',
    'act/thanks/index',
    {
      gifts: [{ icon: '/1' }],
      product: { name: '甲', icon: '/2' },
      lists: [{ icon: '/3' }],
      share: { back_img: '/4' },
    },
  ],
  [
    'pages/activity/videoWelfare/principal',
    'scene/principal',
    { info: { status: 1, image: '/1' }, lists: [{ image: '/2' }] },
  ],
  [
    'pages/activity/weekLottery/get',
    'act/summer/lottery_receive',
    { status: 1, info: { title: '课', image: '/1' } },
  ],
  [
    'pages/activity/welfare/index',
    'act/moon/welfare',
    { lists: [{ icon: '/1' }], share: { back_img: '/2' } },
  ],
  [
    'pages/activity/woman/index',
    'act/women/index',
    { lists: [{ name: '课', back_image: '/1', image: '/2' }] },
  ],
])('%s (%s) shows the pictures of %j', async (route, path, data) => {
  const page = await openPage(`/${route}`, { edition: 'web', answers: { [path]: data } })
  // `getAttribute` returns the address as the page wrote it, whereas the property `src` would make
  // it a full one. What follows a "?" is cut off, so parameters added to a picture don't matter.
  const shown = [...page.root.querySelectorAll('img')].map(
    picture => picture.getAttribute('src')?.split('?')[0],
  )
  // Collects the expected addresses from the answer itself: `{ back_img: '/1', fire_img: '/2' }`
  // gives "/1" and "/2". The pattern reads a single digit, so a row can use at most "/1" to "/9".
  // The page may show further pictures, and the order doesn't matter.
  expect(shown).toEqual(expect.arrayContaining(JSON.stringify(data).match(/\/\d/g)!))
})

// The last column is the `type` that must be sent. The server's list offers only type 7, so the
// pages that send 2 don't take it from this list.
test.each([
  ['pages/activity/qixi/index', 'qxi/index', 'qxi/type_action', 7],
  ['pages/activity/teacher/index', 'teachers/index', 'teachers/type_action', 7],
  ['pages/activity/weekLottery/index', 'summer/lottery', 'summer/lottery_type', 2],
  ['pages/activity/welfare/group?id=5&type=1', 'moon/info', 'moon/type_action', 2],
])('on %s (%s), users without an exam choose one (%s: %i)', async (route, path, action, type) => {
  // The type 0 in `info` means that the user has no exam yet, which makes the page ask for one.
  const page = await openPage(`/${route}`, {
    edition: 'web',
    answers: { [`act/${path}`]: { info: { type: 0 }, types: [{ type: 7, name: '药师' }] } },
  })
  // Confirms without choosing first, so the entry that is marked at the start gets sent.
  await page.tap('确认')
  expect(page.sent(action).map(({ fields }) => fields)).toEqual([{ type }])
})

// Each row: the page, its endpoint, what the page needs in addition to `answer` before it shows
// the button, and the button itself as words or a selector.
test.each([
  ['achievement/share', 'achievement/recruit', {}, '立即分享'],
  ['fall/index', 'fall/index', { tasks: [{ btn: '去分享' }] }, '去分享'],
  ['groupWelfare/index', 'wed/halloween', { lists: [{ id: 9, receive_status: 1 }] }, '立即领取'],
  ['qixi/index', 'qxi/index', { tops: [{ id: 1, status: 1 }] }, '.gifts button'],
  ['spring/get', 'dragon/receive', { lists: [{ id: 1 }] }, '立即领取'],
  ['teacher/index', 'teachers/index', {}, '免费领取'],
  ['weekLottery/index', 'summer/lottery', {}, '分享得次数'],
  ['woman/get', 'women/receive', { lists: [{ id: 1 }] }, '立即领取'],
])('on %s (%s: %j), "%s" asks for a share', async (route, path, data, button) => {
  // The row's data replaces whole fields of `answer`: a row with its own `info` would lose the id
  // and type that `answer` has there.
  const page = await openPage(`/pages/activity/${route}`, {
    edition: 'web',
    answers: { [`act/${path}`]: { ...answer, ...data } },
  })
  await page.tap(button)
  // The hint tells the user to open WeChat's own menu, because a page in the browser can't share
  // by itself (see `sharePage`).
  expect(page.text()).toContain('点击右上角分享到朋友圈')
})

// The `sid` in the address is the friend who sent the link. It has to reach the request for the QR
// code, or the server couldn't tell whose link led to the offer.
test.each([
  ['pages/activity/summer/index', 'summer/index', 'summer/scan'],
  ['pages/activity/welfare/index', 'moon/welfare', 'moon/scan'],
])('%s (%s): an offer opens its own QR code, with the id of the link’s sender', async (route, list, scan) => {
  const page = await openPage(`/${route}?sid=3`, {
    edition: 'web',
    answers: {
      [`act/${list}`]: { lists: [5, 6].map(id => ({ id, type: 1 })) },
      [`act/${scan}`]: { info: { er_code: '/qr', content: '/offer' }, frees: ['阿美领取了'] },
    },
  })
  await page.tap('立即领取')
  // Both offers have a button with these words, and the tap hits the last one, so the id is 6 and
  // not 5. The ids are strings, as values from an address are.
  expect(page.sent(scan).map(({ fields }) => fields)).toEqual([{ id: '6', sid: '3' }])
  expect(page.text()).toContain('阿美领取了')
  for (const picture of ['/qr', '/offer']) expect(page.find(`img[src="${picture}"]`)).toBeDefined()
})

/**
 * The answers for all rows of the next table. A page uses those for its own endpoints and ignores
 * the rest. The ids are chosen so that an opened route shows which entry was tapped: task 4 has
 * the course 30 + 4 = 34, and trial book 6 has the course 70 + 6 = 76.
 */
const answers = {
  'act/achievement/buy_status ': { status: 1 },
  'scene/principal': {
    info: { status: 1 },
    lists: [5, 6].map(id => ({ image: '', path: `/pages/goods/detail?id=${id}` })),
  },
  'act/fall/index': {
    tasks: [1, 2, 3, 4, 5, 6].map(n => ({ name: `任务${n}`, btn: `去${n}`, course_id: 30 + n })),
  },
  'act/moon/welfare': { lists: [{ id: 5 }, { id: 6 }] },
  'act/normal/try': { lists: [5, 6].map(id => ({ id, course_id: 70 + id, buy_status: 1 })) },
  'act/summer/info': { product: { name: '商品', buy_status: 1 }, info: { type: 2 } },
  'act/teachers/index': { info: { type: 2, buy_status: 1 } },
  'act/thanks/index': { gifts: [{ name: '课', status: 2, btn: '去学习' }] },
}

// Each row: the opened page, what is tapped, and the route that must open. Where several elements
// fit, words hit the last one and a selector hits the first: "立即学习" on the trial page opens the
// course 76 of the second book, while `.offer` on the welfare page opens the offer 5.
test.each([
  ['pages/activity/achievement/index', '上传我的成绩', '/pages/activity/achievement/publish'],
  ['pages/activity/achievement/member', '已购买，去学习', '/pages/members/members'],
  ['pages/activity/fall/index', '学习提醒', '/pages/setting/awake'],
  ['pages/activity/fall/index', '立即学习', '/pages/practice/practice?type=0'],
  ['pages/activity/fall/index', '去4', '/pages/video_class/video_class?id=34'],
  ['pages/activity/fall/index', '去5', '/pages/examination_mock/month'],
  ['pages/activity/fall/index', '去6', '/pages/goodsmore/goodsmore'],
  ['pages/activity/free/video', '拿证必看', '/pages/activity/double12/index'],
  ['pages/activity/free/video', '立即学习', '/pages/books_index/books_index?id=76'],
  ['pages/activity/lottery', '[aria-label=首页]', '/pages/index/index'],
  ['pages/activity/moon/index', '前往会员中心学习', '/pages/members/members'],
  ['pages/activity/qixi/index', '立即秒杀', '/pages/tabbar/member/openVip'],
  ['pages/activity/summer/group?id=5&type=3', '领取成功 立即学习', '/pages/study/study'],
  ['pages/activity/summer/group?id=5&type=4', '立即学习', '/pages/study/study'],
  ['pages/activity/teacher/index', '.free button', '/pages/study/study'],
  ['pages/activity/thanks/index', '去学习', '/pages/study/study'],
  ['pages/activity/videoWelfare/principal?id=3', '.offer + .offer', '/pages/goods/detail?id=6'],
  ['pages/activity/videoWelfare/principal?id=3', '立即学习', '/pages/me/learn'],
  ['pages/activity/videoWelfare/videoWelfare', '会员中心', '/pages/members/members'],
  ['pages/activity/videoWelfare/videoWelfare', '立即学习', '/pages/me/learn'],
  ['pages/activity/videoWelfare/videoWelfare', '课程详情', '/pages/course_purchase/course?id=124'],
  ['pages/activity/videoWelfare/videoWelfare?type=2', '立即报名', '/pages/course_purchase/course?id=148'],
  ['pages/activity/weekLottery/index', '免费课程', '/pages/course_purchase/course?id=1674'],
  ['pages/activity/welfare/index', '.banner', '/pages/activity/national/index'],
  ['pages/activity/welfare/index?sid=3', '.offer', '/pages/activity/welfare/scan?id=5&sid=3'],
])('on %s, "%s" opens %s', async (url, target, opened) => {
  // The query belongs to the route, not to the file, so it has to go before ".vue" is added.
  const file = `${url.split('?')[0]}.vue`
  const pages = { ...emptyPages, [`./${file}`]: () => import(/* @vite-ignore */ `../../${file}`) }
  const page = await openPage(`/${url}`, { edition: 'web', pages, answers })
  await page.tap(target)
  expect(page.opened()).toBe(opened)
})

test('free trials belong to the chosen exam, and the QR code names the tapped book', async () => {
  // The names of the books contain the type that was asked for, so "书42" can only come from a list
  // that was loaded for type 4, after the change of the exam.
  const page = await openPage('/pages/activity/free/video', {
    edition: 'web',
    pages: { ...emptyPages, './pages/activity/free/video.vue': () => import('./free/video.vue') },
    answers: {
      'act/normal/try': ({ fields: { type } }: any) => ({
        types: [exam, { type: 4, title: '主管', try_id: 41 }],
        lists: [1, 2].map(id => ({ id, course_id: 70 + id, name: `书${type}${id}`, try_num: 12 })),
        share: { er_code: '/qr' },
      }),
    },
  })
  await page.tap('护士')
  await page.tap('主管')
  await page.tap('确认')
  expect(page.text()).toContain('12课时')
  // Each of the two books has this button. The tap hits that of the second book, so the card has
  // to name 书42 and not 书41.
  await page.tap('免费激活')
  const card = page.find('.qr-card')!
  expect([card.textContent, card.querySelector('img')!.getAttribute('src')]).toEqual([
    expect.stringContaining('「书42」'),
    '/qr',
  ])
  await page.tap('《一站通关课》试学')
  // 41 is the `try_id` of 主管. If the page still used the exam 护士, the route would end in 31.
  expect(page.opened()).toBe('/pages/video_class/video_class?id=41')
})

// The tap on the button must only ask for the share. The QR code of the gift appears once WeChat
// reports that the user has shared the page.
test('the free gift of a teacher’s link is handed out after a share', async () => {
  // `info` replaces the one in `answer`. Its type 2 means that the user already has an exam, so no
  // choice of an exam gets in the way of the button.
  const page = await openPage('/pages/activity/teacher/index?receive=1', {
    edition: 'web',
    answers: { 'act/teachers/index': { ...answer, info: { type: 2, er_code: '/qr' } } },
  })
  expect(page.sent('teachers/index')[0]!.fields).toEqual({ receive: '1' })
  await page.tap('免费领取')
  expect(page.find('img[src="/qr"]')).toBeUndefined()
  // Plays the part of WeChat, which calls this function after a share.
  wechat.offered.success()
  await page.settle()
  expect(page.find('img[src="/qr"]')).toBeDefined()
  // The result of the share also closes the hint. That can take a moment, so the check is repeated
  // until the hint is gone.
  await vi.waitFor(() => expect(page.find('点击右上角分享到朋友圈')).toBeUndefined())
})
