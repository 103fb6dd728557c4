/*
 * Tests the pages around the short video feed: the lists of videos, followed teachers and
 * collected items, the search, and the pages of a teacher and of a collection. Most tests use
 * `open`, which lets a sample server answer and replaces single answers where a test needs a
 * failure, a delay or fixed data. They then tap through a page and check the address that opens,
 * the requests sent or the text shown. Several go on to another page and back, to check that the
 * list takes over changes made there.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { createSampleServer } from '../../../server/sampleServer'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

/**
 * Created once for the file. `open` passes requests to it, and `answers` take the place of its
 * answers for the paths that they name.
 */
const server = await createSampleServer()
const open = (page: string, answers = {}) =>
  openPage(`/pages/short_video/${page}`, { answers, server: request => server.fetch(request) })

// The query tells the feed which list to continue. With types 2 and 3, `id` is the teacher or the
// collection and `vid` the video, while with types 1 and 5 `id` is the video itself.
test.each([
  ['index_list', '?id=702&type=1'],
  ['myfollow', '?type=1&id=702'],
  ['teacherinfo?id=9001', '?type=2&id=9001&vid=719'],
  ['collections?id=801', '?type=3&id=801&vid=705'],
  ['collect', '?type=5&id=703'],
])('a card on %s opens the feed with its video and its list', async (page, query) => {
  const { root, opened } = await open(page)
  // Clicks the second card, so a feed that merely started at the beginning of the list would not
  // match the expected id.
  root.querySelectorAll<HTMLElement>('.open')[1]!.click()
  expect(opened()).toBe(`/pages/short_video/short_video${query}`)
})

test.each([
  ['index_list', ['周敏老师'], 'short_video/teacherinfo?id=9002'],
  ['myfollow', ['周敏老师'], 'short_video/teacherinfo?id=9002'],
  ['myfollow', ['精彩推荐'], 'index/index'],
  ['myfollow', ['[aria-label=返回]'], 'index/index'],
  ['teacherinfo?id=9001', ['.compilations li:nth-child(3) button'], 'short_video/collections?id=803'],
  ['teacherinfo?id=9001', ['.few li:nth-child(2) .product'], 'course_purchase/course?id=203'],
  ['teacherinfo?id=9001', ['查看更多'], 'short_video/workslists?id=9001'],
  ['teacherinfo?id=9001', ['[aria-label=首页]'], 'index/index'],
  ['workslists?id=9001', ['题库1', '.product'], 'course_purchase/course?id=101'],
  ['workslists?id=9001', ['#app li:nth-child(5) .product'], 'course_purchase/course?id=213'],
  ['collect', ['.compilation'], 'short_video/collections?id=801'],
  ['collect', ['合集', '.row'], 'short_video/collections?id=801'],
  ['collections?id=803', ['陈静老师'], 'short_video/teacherinfo?id=9001'],
  ['collections?id=803', ['[aria-label=陈静老师]'], 'short_video/teacherinfo?id=9001'],
])('%s: a tap on %j leads to %s', async (page, taps, url) => {
  const { tap, opened } = await open(page)
  // The taps build on each other: in some rows, the first one switches to the tab that holds the
  // target of the second.
  for (const target of taps) await tap(target)
  expect(opened()).toBe(`/pages/${url}`)
})

test('the list loads a second page although the answers do not say that there is one', async () => {
  const { root, text } = await open('index_list')
  const videos = [...root.querySelectorAll('.open')].map(({ textContent }) => textContent)
  // The set drops equal texts, so loading the same page twice would not raise the count.
  expect(new Set(videos).size).toBeGreaterThan(10)
  expect(text()).toMatch(/血糖监测的四个时间点血糖监测860 次学习/)
})

test.each([
  ['myfollow', '我的关注', 'vod/follow_video', /第1页.*第2页/],
  ['collect', '视频', 'vod/collect_video', /第1页.*第2页/],
  ['collect', '合集', 'vod/collect_compilation', /第1页.*更新至7集.*第2页/],
  ['searchvideo', '搜索', 'vod/search', /第1页.*第2页/],
])('%s, %s: the rows come page by page', async (page, target, path, shown) => {
  // Here `page` is the page number in the request, not the path under test. Page 1 is answered
  // with `more: 1` and page 2 with `more: 0`, so loading ends after two pages.
  const rows = ({ fields: { page } }: SentRequest) => ({
    lists: [{ id: page, description: `第${page}页`, title: `第${page}页`, video_num: 7 }],
    more: Number(page < 2),
  })
  const { find, tap, text, type } = await open(page, { [path]: rows })
  // Only a page with an input needs text before the tap. The others just switch to the tab.
  if (find('input')) await type('input', '第')
  await tap(target)
  await vi.waitFor(() => expect(text()).toMatch(shown))
})

test.each([
  ['index_list', ['/cover.png', '/face.png'], /陈静/],
  ['myfollow', ['/face.png', '/cover.png', '/face.png', '/book.png'], /陈静.*陈静\d+年前口袋书.*一分钟/],
  ['collect', ['/cover.png', '/book.png'], /口袋书/],
  ['collections?id=1', ['/face.png', '/cover.png', '/book.png'], /陈静.*口袋书/],
  ['teacherinfo?id=1', ['/ground.png', '/face.png', '/cover.png', '/book.png'], /陈静.*口袋书/],
])('%s shows the pictures %j, and %s', async (page, pictures, words) => {
  const shown = { avatar: '/face.png', cover_url: '/cover.png', product_image: '/book.png' }
  const names = { name: '陈静', nickname: '陈静', product_title: '口袋书', compilation_title: '一分钟' }
  // One record with the fields of videos, teachers, products and collections answers each request,
  // whatever its path. Its `create_time` of 1 lies decades back, which gives the "年前" in the
  // expected text.
  const record = { ...shown, ...names, id: 1, background: '/ground.png', create_time: 1 }
  const { root, text } = await openPage(`/pages/short_video/${page}`, {
    server: () => Response.json({ code: 1, data: { info: record, lists: [record], more: 0 } }),
  })
  const sources = [...root.querySelectorAll('img')].map(picture => picture.getAttribute('src')!)
  // Leaves out the app's own icons under `/static/`, so that only pictures from the record are
  // compared, in the order in which they stand on the page.
  expect(sources.filter(source => !source.startsWith('/static/'))).toEqual(pictures)
  expect(text()).toMatch(words)
})

test('a tap on a found video opens the feed with the search text, and repeating the same search sends no new request', async () => {
  const { opened, sent, tap, text, type } = await open('searchvideo')
  await type('input', '心电图')
  await tap('搜索')
  await tap('搜索')
  await tap('[aria-label=清空]')
  expect(text()).toContain('搜索记录')
  await type('input', '心电图')
  await tap('搜索')
  // One request covers all three searches: the repeated tap, and the same text typed again after
  // the field was cleared, are both served from what was already found.
  expect(sent('vod/search')).toHaveLength(1)
  await type('input', '别的')
  await tap('.open')
  expect(opened()).toBe('/pages/short_video/short_video?type=4&vid=701&keyword=心电图')

  // The search text outlives the page: a newly opened search page offers it, and a tap puts it
  // back into the field.
  const later = await open('searchvideo')
  await later.tap('心电图')
  expect((later.find('input') as HTMLInputElement).value).toBe('心电图')
  await later.tap('.author')
  expect(later.opened()).toBe('/pages/short_video/teacherinfo?id=9001')

  const last = await open('searchvideo')
  for (const button of ['[aria-label=删除搜索记录]', '删除全部']) await last.tap(button)
  expect(last.text()).not.toContain('心电图')
})

test('a search that failed does not claim that nothing matches', async () => {
  const { sent, tap, text, type } = await open('searchvideo', {
    'vod/search': ({ fields }: SentRequest) =>
      fields.keyword === '血糖' ? 'offline' : { lists: [], more: 0 },
  })
  // An empty result comes first, so that its message is on the page when the next search fails.
  // The failure must replace it.
  await type('input', '没有')
  await tap('搜索')
  expect(text()).toContain('暂无匹配视频')
  await type('input', '血糖')
  await tap('搜索')
  expect(sent('vod/search')).toHaveLength(2)
  expect(text()).toContain('加载失败，点击重试')
  expect(text()).not.toContain('暂无匹配视频')
})

test('the last tap on "收藏合集" counts, even if the server’s answers come in another order', async () => {
  // `held` keeps the answers back. `waiting[0]` answers the first request, `waiting[1]` the
  // second, in whatever order the test calls them.
  const { answer, waiting } = held()
  const { find, sent, settle, tap, text, toast } = await open('collections?id=802', {
    'vod/compilation_collect': answer,
  })
  const pressed = () => find('button[aria-pressed]')!.getAttribute('aria-pressed')
  expect(text()).toContain('3.4k播放|更新至1集')
  expect(pressed()).toBe('false')
  await tap('收藏合集')
  await tap('收藏合集')
  expect(sent('vod/compilation_collect')[0]!.fields).toEqual({ id: 802 })
  // The second tap took the collection back, and its answer arrives first. The late answer to the
  // first tap, with status 1, must then change nothing.
  waiting[1]!({ status: '0' })
  await settle()
  expect(toast()).toBe('已取消收藏')
  waiting[0]!({ status: '1' })
  await settle()
  expect(pressed()).toBe('false')
  await tap('收藏合集')
  waiting[2]!({ status: '1' })
  await settle()
  expect([toast(), pressed()]).toEqual(['收藏成功', 'true'])
})

test('a double tap doesn’t follow a teacher twice, and a complaint about a teacher is made only once', async () => {
  const { answer, waiting } = held()
  const refused = { code: 0, msg: '稍后再试' }
  let isBusy = true
  const { find, sent, settle, tap, toast } = await open('teacherinfo?id=9004', {
    'center/feedback': ({ method }: SentRequest) => (isBusy && method === 'POST' ? refused : undefined),
    'vod/follow_action': answer,
  })
  await tap('.follow')
  // Unlike the button for collections, this one ignores a tap while a request is under way, so
  // only one request is sent.
  await tap('.follow')
  expect(sent('vod/follow_action').map(({ fields }) => fields)).toEqual([{ id: 9004 }])
  waiting[0]!({ status: '1' })
  await settle()
  expect([toast(), find('.follow')!.textContent]).toEqual(['已关注', '已关注'])
  await tap('.follow')
  waiting[1]!({ status: '0' })
  await settle()
  expect([toast(), find('.follow')!.textContent]).toEqual(['已取消关注', '关注'])

  // The first report is refused and may be repeated, the second is accepted, and the third is
  // stopped by the page itself. That is why only two POST requests are counted below.
  for (const words of [refused.msg, '举报成功，我们将对该老师进行审核', '已举报成功,请勿重复提交']) {
    await tap('[aria-label=更多]')
    await tap('举报')
    await settle()
    expect(toast()).toBe(words)
    // Matters only after the first round: from then on, the answer above is `undefined`, which
    // leaves the request to the sample server.
    isBusy = false
  }
  const reports = sent('center/feedback').filter(({ method }) => method === 'POST')
  expect(reports.map(({ fields }) => fields.content)).toEqual(Array(2).fill('举报老师：9004'))
})

test('the videos of a teacher can be searched and sorted by date', async () => {
  const { root, sent, settle, tap, text, type } = await open('teacherinfo?id=9001', {
    'vod/teacher': {
      info: {
        name: '陈静',
        signature: '讲成故事',
        labels: ['主任护师'],
        like_num: 1,
        collect_num: 2,
        follow_num: 3,
        followed_num: 4,
      },
    },
  })
  expect(text()).toMatch(/陈静\s*主任护师\s*讲成故事\s*1\s*赞赏量2\s*收藏量3\s*播放量4\s*关注量.*988 次学习/)
  // "00:12999" is two values side by side: the duration 00:12 and the 999 likes.
  expect(text()).toMatch(/置顶5小时前2027护士资格考试.*三分钟记住.*心电图循环.*00:12999/)
  expect(text().match(/置顶/g)).toHaveLength(1)
  expect(sent('vod/courses')[0]!.fields).toMatchObject({ id: '9001', page: '1' })
  await tap('时间升序')
  await type('input', '补钾')
  root.querySelector('form')!.dispatchEvent(new Event('submit'))
  await settle()
  // Each entry joins the sort order and the keyword of one request. The last one shows that a
  // search keeps the chosen order.
  expect(sent('vod/dynamic').map(({ fields }) => `${fields.sort}${fields.keyword}`)).toEqual([
    '0',
    '1',
    '1补钾',
  ])
  expect(text()).toContain('补钾四不宜')
  expect(text()).not.toContain('高钾血症')
  await tap('时间降序')
  expect(sent('vod/dynamic').at(-1)!.fields.sort).toBe('0')
})

test('teachers that the user follows are shown even if they have no new videos', async () => {
  const none = { lists: [], more: 0 }
  const { root, settle, text } = await open('myfollow', { 'vod/follow_video': none })
  expect(text()).toContain('HOT周敏老师')
  // Scrolling the row of teachers loads more of them, independently of the empty list of videos.
  root.querySelector('ul')!.dispatchEvent(new Event('scroll'))
  await settle()
  expect(text(), 'more of them come').toContain('欧阳若兰老师')
  expect(text()).not.toContain('暂无关注')

  const page = await open('myfollow', { 'vod/follow_video': none, 'vod/follow_teacher': none })
  await page.tap('随便看看')
  // The start page replaces the whole stack here instead of being put on top of it.
  expect(page.stack()).toEqual(['/pages/index/index'])
})

test('a tap that loads a teacher’s works again without a network shows the network error', async () => {
  const { dialog, tap } = await open('teacherinfo?id=9001', { 'vod/courses': 'offline' })
  // A failure while the page opens is shown only in the list. The dialog is kept for a load that
  // the user asked for with a tap.
  expect(dialog()).toBeUndefined()
  await tap('加载失败，点击重试')
  expect(dialog()?.title).toBe('出错啦！')
})

test('a shared teacher’s link opens the teacher’s page', async () => {
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  const info = { name: '孙晓燕', signature: '专讲操作题', avatar: '/face.png' }
  const { find, tap } = await open('teacherinfo?id=9004', { 'vod/teacher': { info } })
  await tap('[aria-label=更多]')
  await tap('.menu .layer')
  expect(find('分享'), 'a tap beside the menu closes it').toBeUndefined()
  await tap('[aria-label=更多]')
  await tap('分享')
  // Repeats the tap until the button for WeChat friends is there.
  await vi.waitFor(() => tap('微信好友'))
  // Removed before the check, so that a failed check doesn't leave the stub to the tests that
  // follow.
  delete window.phoneHost
  expect(share).toHaveBeenCalledWith('friend', {
    title: '@孙晓燕',
    summary: '专讲操作题',
    imageUrl: expect.stringContaining('/face.png'),
    href: expect.stringContaining('/#/pages/short_video/teacherinfo?id=9004'),
  })
})

// `row` leads from the list to the next page, and `button` removes the entry there. The text "血糖"
// belongs to another entry, which proves that the list itself is still shown.
test.each([
  ['collect', '视频', '.open', '[alt=收藏]', '三分钟记住'],
  ['collect', '合集', '.row', '收藏合集', '心电图三分钟'],
  ['myfollow', '我的关注', '周敏老师', '.follow', '周敏老师'],
])(
  '%s, %s: an entry removed on the next page is gone when the user comes back',
  async (page, tab, row, button, words) => {
    const { settle, tap, text } = await open(page)
    await tap(tab)
    expect(text()).toContain(words)
    await tap(row)
    await tap(button)
    back()
    await settle()
    expect(text()).toContain('血糖')
    expect(text()).not.toContain(words)
  },
)

test.each([
  ['myfollow', /周敏.*血糖/],
  ['collect', /血糖/],
])('on the way back to %s without a network, its rows are still there', async (page, rows) => {
  const lists = [{ id: 1, name: '周敏', description: '血糖' }]
  let isOnline = true
  const { settle, tap, text } = await openPage(`/pages/short_video/${page}`, {
    // The server reads `isOnline` at each request. The rejected `TypeError` is what `fetch` gives
    // when the network fails.
    server: () =>
      isOnline ? Response.json({ code: 1, data: { lists, more: 0 } }) : Promise.reject(new TypeError()),
  })
  await tap('.open')
  isOnline = false
  back()
  await settle()
  expect(text()).toMatch(rows)
})

test('a like that the user gives in the video feed also counts on the video’s card in the list', async () => {
  const { settle, tap, text } = await open('teacherinfo?id=9001')
  expect(text()).toMatch(/三分钟记住.*00:12999/)
  await tap('.open')
  await tap('[alt=点赞]')
  back()
  await settle()
  // The like raises the count from 999 to 1000, which is shown as 1.0k, right after the duration
  // 00:12.
  expect(text()).toMatch(/三分钟记住.*00:121\.0k/)
})
