/*
 * Opens the pages of the message center one at a time and checks what they show, where their rows
 * lead and which links they share. `open` mounts the real page between empty ones and lets the
 * shared sample server answer, except for paths to which a test gives an answer of its own. The
 * tables run one sequence of steps on several pages: open, tap or type, wait until the app has
 * settled, then compare the route or the text.
 */
import { expect, test, vi } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { emptyPages, openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

/**
 * Set up once for the file. The test of WeChat's menu reads from it the link that the page
 * offered.
 */
const wechat = insideWechat()
const server = await createSampleServer()
/**
 * Without the `eager` option, the glob gives functions that import a page when called. Its keys
 * look like "./rank.vue", so `file` in `open` must have the same form.
 */
const files = import.meta.glob('./*.vue')

/** Opens a page of this folder. All other pages are replaced by empty ones: the tests only check that they open. */
async function open(name: string, answers: PageOptions['answers'] = {}, edition?: PageOptions['edition']) {
  // `name` may carry a query, which is no part of the file name: "redress_detail?id=602" gives
  // "./redress_detail.vue".
  const file = `./${name.split('?')[0]}.vue`
  // The real page must come after `emptyPages` in `pages` to replace its empty namesake. `replace`
  // changes only the first dot, so "./rank.vue" becomes "./pages/message_center/rank.vue".
  const page = await openPage(`/pages/message_center/${name}`, {
    server: server.fetch,
    edition,
    answers,
    pages: { ...emptyPages, [file.replace('.', './pages/message_center')]: files[file]! },
  })
  // A function, not a list, so that `row` searches the buttons that exist at the moment of the
  // call. `row` takes the first match; a button without a label still matches by its text.
  const rows = () => [...page.root.querySelectorAll<HTMLElement>('button, [role=button]')]
  /** Finds a row by a part of its text or of its accessible name. */
  const row = (words: string) =>
    rows().find(button => `${button.getAttribute('aria-label')} ${button.textContent}`.includes(words))!
  return { ...page, row }
}

// Each case has the page, words on one of its rows, and the route that a tap must open. Ids such
// as 502 come from the sample server's data, so a change there can break these cases.
test.each([
  ['index', '考试流程', '/pages/message_center/examination'],
  ['index', '排行榜', '/pages/message_center/rank'],
  ['index', '热点资讯', '/pages/message_center/hotspot'],
  ['index', '问答助手', '/pages/message_center/question'],
  ['index', '我的纠错', '/pages/message_center/redress'],
  ['index', '做题报告', '/pages/message_center/report'],
  ['index', '系统消息', '/pages/message_center/message'],
  ['index', '获赞', '/pages/me/fork'],
  ['index', '我的粉丝', '/pages/message_center/fans'],
  ['index', '我的好友', '/pages/message_center/friend'],
  ['examination', '准考证打印', '/pages/message_center/examination_detail?type=2'],
  ['question', '左右心', '/pages/message_center/question_detail?id=502'],
  ['redress', '四定', '/pages/message_center/redress_detail?id=602'],
  ['redress_detail?id=602', '查看对应题目', '/pages/analysis_one/analysis_one?id=5'],
  ['friend', '添加好友', '/pages/message_center/followSerch'],
  ['friend', '大白同学的主页', '/pages/personal/personal?id=10005'],
  ['rank', '查看学习详情', '/pages/message_center/report'],
  ['report', '错题/笔记/收藏', '/pages/record/record'],
  ['report', '每日一练', '/pages/practice/practice'],
  ['report', '收获点赞', '/pages/me/fork'],
])('%s: “%s” leads to %s', async (name, words, url) => {
  const { row, settle, opened } = await open(name)
  row(words).click()
  await settle()
  expect(opened()).toBe(url)
})

/**
 * The own row has `name` instead of `nickname`, as the second tab needs. Its `status` of 1 means
 * that no reward is waiting.
 */
const ranking = {
  types: ['考友', '医院', '关注'].map(name => ({ name })),
  lists: [{ name: '云川中医院', correct_num: 9 }],
  mine: { num: 2, name: '江城儿童医院', correct_num: 7, status: 1 },
}

// The taps run in order and end at the button that opens the choice of targets. `pid` is joined
// with "&" if the shared route already has a query, as after "id=502", and with "?" if it has
// none, as in "/#/?pid=10001".
test.each([
  ['question_detail?id=502', ['邀请回答'], '/#/pages/message_center/question_detail?id=502&pid=10001'],
  ['rank', ['医院', '邀请同事/同学'], '/#/?pid=10001'],
  ['rank', ['关注', '邀请关注'], '/#/pages/personal/personal?id=10001&pid=10001'],
  ['rank', ['关注', '邀请同事关注'], '/#/?pid=10001'],
])('on %s, the invitation shared by %j leads friends to %s', async (name, taps, link) => {
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  const { tap } = await open(name, { 'message/ranking': { ...ranking, lists: [] } })
  for (const target of taps) await tap(target)
  // The choice of targets may appear late, so the tap is repeated until it no longer fails.
  await vi.waitFor(() => tap('微信好友'))
  // `window` outlives the test, so the fake host has to go before the next page opens.
  delete window.phoneHost
  expect(share).toHaveBeenCalledWith('friend', expect.objectContaining({ href: location.origin + link }))
})

test('WeChat’s menu shares the article on screen', async () => {
  const info = { title: '报名开始', content: '' }
  await open('hotspot_detail?id=7', { 'message/information_info': { info, items: [] } }, 'web')
  // The offered link carries the route as an encoded value, so the expected part is encoded too:
  // "message_center%2Fhotspot_detail%3Fid%3D7".
  expect(wechat.offered.link).toContain(encodeURIComponent('message_center/hotspot_detail?id=7'))
})

test('the ranking’s second tab lists hospitals and schools, and asks users without either to choose one', async () => {
  const { text, tap } = await open('rank', { 'message/ranking': ranking })
  await tap('医院')
  // The 2 before the user's own row is its `num`. The listed row has no number in the data, so its
  // 1 comes from its place in the list.
  expect(text()).toMatch(/2江城儿童医院7.*1云川中医院9/)

  const stranger = await open('rank', { 'message/ranking': { ...ranking, mine: null } })
  expect(stranger.text()).toContain('云川中医院')
  await stranger.tap('医院')
  await stranger.tap('完善我的医院(学校)')
  expect(stranger.opened()).toBe('/pages/me/profile')
})

// The patterns fix the order of the words as well as their presence. The last number counts the
// pictures of both rows together: 2 if a row shows its picture, 0 if it shows none.
test.each([
  ['message', 'message/notice', /昨天第1页.*第2页/, 0],
  ['hotspot', 'message/information', /第1页.*昨天.*第2页/, 2],
  ['question', 'message/question', /昨天.*第1页.*第2页/, 2],
  ['redress', 'message/rectify', /第1页.*昨天第5题.*第2页/, 0],
  ['question_detail?id=502', 'talk/question', /阿敏.*第1页.*第2页/, 2],
  ['followSerch', 'message/people_search', /阿敏.*阿敏/, 2],
])('%s: the rows come with their words and pictures, page by page', async (name, path, shown, pictures) => {
  const rows = ({ fields: { page } }: SentRequest) => {
    // The words come as HTML. A pattern like 昨天第1页 fails if the tag appears as text.
    const words = `<p>第${page}页</p>`
    const row = { title: words, content: words, nickname: '阿敏', create_time: '昨天', exam_name: '第5题' }
    // `more` is 1 for page 1 and 0 for page 2, so the list ends after two rows. The picture is
    // given as `avatar` and as `image`, since the pages differ in which one they show.
    return { lists: [{ id: page, ...row, avatar: '/a.png', image: '/a.png' }], more: Number(page < 2) }
  }
  const { find, root, text, type } = await open(name, { [path]: rows })
  if (find('input')) await type('input', '第')
  await vi.waitFor(() => expect(text()).toMatch(shown))
  expect(root.querySelectorAll('img[src="/a.png"]')).toHaveLength(pictures)
})

test('a user without friends can look for people to follow', async () => {
  const { tap, opened } = await open('friend', { 'message/friends': { lists: [], more: 0 } })
  await tap('关注好友')
  expect(opened()).toBe('/pages/message_center/followSerch')
})

test('a reported mistake is marked when there is news about it, and shows the verdict', async () => {
  // The row with `read_status` "1" is called 纠错0 and the one with "0" 纠错1. Only the latter may
  // carry the mark.
  const lists = ['1', '0'].map((read_status, id) => ({ id, content: `纠错${id}`, read_status }))
  const { row } = await open('redress', { 'message/rectify': { lists, more: 0 } })
  const isNew = lists.map(({ content }) => !!row(content).querySelector('[aria-label=未读]'))
  expect(isNew).toEqual([false, true])
  // The lookahead at the end makes sure that no verdict follows the text of a mistake that is
  // still open.
  expect((await open('redress_detail?id=601')).text()).toMatch(/【错别字】.*写了两遍(?!.*已采纳)/)
  const info = {
    ...{ exam_name: '题干', label: '答案错误', content: '应选 E', create_time: '3月1日' },
    ...{ status: 2, verify_reason: '解析已更正', update_time: '3月2日' },
  }
  const { text } = await open('redress_detail?id=602', { 'message/rectify_info': { info } })
  expect(text()).toMatch(/题干.*【答案错误】应选 E3月1日【已采纳】解析已更正3月2日/)
})

test('each stage of the exam shows its dates, and has a tab of its own in the guide', async () => {
  const info = {
    basic_name: '护师',
    apply_time: '1月',
    apply_way: '网上',
    apply_condition: '护理专业',
    site_time: '2月',
    site_material: '身份证',
    site_problem: '不能代办',
    print_time: '3月',
    print_way: '官网',
    exam_begin_time: '4月',
    exam_end_time: '5月',
    exam_content: '四科',
    exam_way: '机考',
    exam_change: '提前',
    inquiry_start_time: '6月',
    inquiry_finish_time: '7月',
    inquiry_way: '凭准考证',
  }
  const answers = { 'message/process': { info } }
  const { row } = await open('examination', answers)
  // The first three rows show a single date field. The last joins two, 6月 and 7月, to 6月至7月.
  const days = ['报名条件', '现场确认', '准考证打印', '成绩查询'].map(
    name => row(name).querySelector('time')!.textContent,
  )
  expect(days).toEqual(['1月', '2月', '3月', '6月至7月'])
  const { text, tap } = await open('examination_detail?type=1', answers)
  expect(text()).toMatch(/确认时间：2月所需材料身份证常见问题不能代办/)
  for (const [tab, words] of [
    ['准考证打印', /打印时间：3月打印方法官网/],
    ['考试安排', /开始时间：4月\s*结束时间：5月考试内容四科考试方式机考考试变动提前/],
    ['成绩查询', /开始时间：6月\s*结束时间：7月查分方法凭准考证/],
    ['报考条件', /报名时间：1月报名方式网上报名条件护理专业/],
  ] as const) {
    await tap(tab)
    expect(text()).toMatch(words)
  }
})

test('the report shows all figures, and those of a tapped day until another period is chosen', async () => {
  const info = {
    ...{ done_num: 90, correct_rate: 80, wrong_num: 18, note_num: 4, like_num: 7, every_num: 30 },
    every_rate: 60,
    day_section: '3月5日至6日',
  }
  // The number of questions equals the day of the month, so the text 3月5日共做5题 proves that the
  // first bar was tapped.
  const days = [5, 6].map(day => ({ date: `3月${day}日`, num: day, correct_rate: 50, week: day, day }))
  const people = [{ id: 5, nickname: '阿杰' }]
  const { find, root, text, tap, settle } = await open('report', {
    'message/exam_report': { info, days, people },
  })
  expect(text()).toMatch(
    /累计学习90题正确率80%.*\(3月5日至6日\).*18题 4题 7题.*30题 60%正确率.*可能认识的人.*收获点赞7/,
  )
  root.querySelector<HTMLElement>('.bars')!.click()
  await settle()
  expect(text()).toContain('3月5日共做5题，50%正确')
  await tap('.range')
  // A tap on the mask closes the choice of periods without choosing. The second round chooses one,
  // which also removes the words about the tapped day.
  await tap('.mask')
  expect(find('近30日')).toBeUndefined()
  await tap('.range')
  await tap('近30日')
  expect(text()).not.toContain('共做')
  expect(find('.range')!.textContent).toContain('近30日')
})
