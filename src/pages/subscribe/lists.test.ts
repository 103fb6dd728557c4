/*
 * Checks the pages that lead to an exam: the lists `subscribe` and `subscribe2`, and the entry
 * page `model` for groups. The tests cover where a tap leads for each exam status, which answer
 * wins when several requests overlap, and what link and title are offered for sharing.
 * `wechat.offered` holds the share offered last, so it is read after the page has set its own.
 */
import { expect, test } from 'vitest'
import { offerShare } from '@/modules/webpages/offerShare'
import { back, push } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

const pages = {
  ...emptyPages,
  './pages/subscribe/subscribe.vue': () => import('./subscribe.vue'),
  './pages/subscribe/subscribe2.vue': () => import('./subscribe2.vue'),
  './pages/subscribe/model.vue': () => import('./model.vue'),
  './pages/subscribe/toexam2.vue': () => import('./toexam2.vue'),
}

/**
 * The statuses are 1 for not started, 2 for running and 3 for ended; 9 is one the pages don't
 * know. Ids and numbers come partly as text and partly as numbers, and both must work.
 */
const exams = [
  { id: '71', name: '第四场', status: '1', chapter_id: '91', exam_num: '12' },
  { id: 72, name: '第三场', exam_time: '周六9点', status: 2, chapter_id: 92, exam_num: 34 },
  { id: 73, name: '第二场', status: 3, chapter_id: 93, exam_num: '' },
  { id: 74, name: '第一场', status: 9, chapter_id: 94, exam_num: 56 },
]
const subjects = { info: { id: 2 }, lists: [11, 3, 4, 5].map(id => ({ id, title: `科目${id}` })) }
/**
 * Its `tid` 6 differs from the 5 in the page links, so a target shows which of the two was used.
 */
const teacher = { title: '陈老师', tid: '6', share_status: '1', er_code: '/qr.png' }

const key = '/pages/subscribe/exam_dettail?chapter_id=93'
const cover = (id: number) => `/pages/subscribe/toexam2?id=${id}&tid=6&exam=1`
const stays = undefined

// A row and the button inside it are tapped separately. On `subscribe2` the row 第二场 opens the
// cover, but its button 查看解析 opens the answer key, and must not open the cover as well.
test.each([
  ['subscribe', '第四场', '未开始'],
  ['subscribe', '第三场', '考试结束后查看解析'],
  ['subscribe', '考试中', '考试结束后查看解析'],
  ['subscribe', '第二场', key],
  ['subscribe', '查看解析', key],
  ['subscribe', '第一场', stays],
  ['subscribe2?tid=5&exam=2', '第四场', '未开始'],
  ['subscribe2?tid=5&exam=2', '预约考试', stays],
  ['subscribe2?tid=5&exam=2', '第三场', cover(72)],
  ['subscribe2?tid=5&exam=2', '考试中', cover(72)],
  ['subscribe2?tid=5&exam=2', '第二场', cover(73)],
  ['subscribe2?tid=5&exam=2', '查看解析', key],
  ['subscribe2?tid=5&exam=2', '第一场', stays],
])('on %s, a tap on "%s" has this one outcome: %s', async (url, tapped, outcome) => {
  // The exams are served for subject 4 alone, the one named in `info`. A page that started with
  // the first subject, 11, would show none.
  const page = await openPage(`/pages/subscribe/${url}`, {
    edition: 'web',
    pages,
    answers: {
      'base/basic': { ...subjects, info: { id: 4 } },
      'examination/index': { info: null, lists: exams },
      'examination/middle': ({ fields: { type } }: SentRequest) =>
        type === '4' && { info: teacher, lists: exams },
    },
  })
  expect(page.text()).toMatch(/第三场周六9点.*考试人数：34/)
  expect(!!page.find('陈老师')).toBe(url !== 'subscribe')
  expect(page.text().match(/立即做题/g) ?? [], 'open exams').toHaveLength(url === 'subscribe' ? 0 : 2)
  await page.tap(tapped)
  const [, ...opened] = page.stack()
  // Opened pages and the toast go into one list, so a tap that caused both would fail.
  expect([...opened, ...(page.toast() ? [page.toast()] : [])]).toEqual(outcome ? [outcome] : [])
  expect(!!page.find('添加老师微信预约开考')).toBe(tapped === '预约考试')
  expect(!!page.find('img[src="/qr.png"]')).toBe(tapped === '预约考试')
})

test('the exams on screen belong to the marked subject, even if an answer of the server is late or lost', async () => {
  // Holds the `resolve` of the newest request for each subject, so the test can answer in any
  // order.
  const waiting: Record<string, (answer: unknown) => void> = {}
  const page = await openPage('/pages/subscribe/subscribe2?tid=5', {
    edition: 'web',
    pages,
    answers: {
      'base/basic': subjects,
      'examination/middle': ({ fields }: { fields: { type: string } }) =>
        new Promise(resolve => {
          waiting[fields.type] = resolve
        }),
    },
  })
  const send = async (type: number, answer?: unknown) => {
    waiting[type]!(answer ?? { info: teacher, lists: [{ ...exams[1], name: `考试${type}` }] })
    await page.settle()
  }
  const marked = () => page.root.querySelector('nav .current')?.textContent?.trim()
  const isInert = () => !!page.root.querySelector('.exams[inert]')

  // No subject has the id 2 given in `info`, and the page starts with subject 3.
  await send(3)
  expect(marked()).toBe('科目3')
  await page.tap('科目4')
  // Until the new exams arrive, the old ones stay on screen but can't be used.
  expect(isInert()).toBe(true)
  await page.tap('科目5')
  // Subject 5 is answered first and 4 after it. The late answer must neither replace the exams nor
  // move the mark.
  await send(5)
  await send(4)
  expect([marked(), isInert()]).toEqual(['科目5', false])
  expect(page.text()).toContain('考试5')

  await page.tap('科目4')
  await send(4, 'offline')
  // After a lost answer the mark returns to subject 5, whose exams are still shown.
  expect([marked(), isInert()]).toEqual(['科目5', false])
  expect(page.text()).toContain('考试5')

  await page.tap('科目3')
  await send(3)
  expect([marked(), page.text().includes('考试3')], 'back to the first').toEqual(['科目3', true])
})

test('a link to the exam of a group opens it only if the link holds `cid` and `gid` and the exam could be loaded', async () => {
  let answer: unknown = 'offline'
  const options = { edition: 'web', pages, answers: { 'examination/info': () => answer } } as const
  const broken = await openPage('/pages/subscribe/model?cid=1', options)
  expect(broken.toast()).toBe('参数错误')
  await broken.tap('手机端（人机模拟）入口')
  // Without `gid` the tap sends no request at all.
  expect([broken.stack().length, broken.sent('info').length]).toEqual([1, 0])

  const page = await openPage('/pages/subscribe/model?cid=1&gid=3', options)
  // The page was opened while the server was out of reach, so the tap has to ask again to get the
  // id 7.
  answer = { info: { id: '7', basic_type: '3' } }
  await page.tap('手机端（人机模拟）入口')
  expect(page.stack().at(-1)).toBe('/pages/subscribe/toexam?id=7&gid=3')
  expect(page.sent('examination/info').at(-1)!.fields).toEqual({ cid: 1, gid: 3 })
  back()
  await page.settle()
  await page.tap('关注公众号')
  expect(page.find('长按识别二维码')).toBeDefined()
  await page.tap('回到首页')
  expect(page.stack()).toEqual(['/pages/index/index'])
})

test('shared links don’t hold the sender’s login, and lead to the right page', async () => {
  const shares: Record<string, string> = {}
  // The flag sets the server's `share_status`. It is the opposite of what the first two links say,
  // so the expected links show that exam=1 follows the server and not the page's own address.
  for (const [url, isFormal] of [
    ['subscribe2?tid=5', true],
    ['subscribe2?tid=5&exam=1', false],
    ['model?cid=1&gid=3', true],
    ['subscribe?left=1', true],
    ['toexam2?id=72&tid=5', true],
  ] as const) {
    // Adds login data to every address; none of it may turn up in the links below.
    await openPage(`/pages/subscribe/${url}&code=qadusecret&nickname=林`, {
      edition: 'web',
      pages,
      answers: {
        'base/basic': subjects,
        'examination/middle': { info: { ...teacher, share_status: isFormal ? '1' : '0' }, lists: [] },
        'examination/info': { info: { id: 7, basic_type: 4 } },
      },
    })
    // Keeps the route behind the hash, decoded so that it can be compared as plain text.
    shares[url] = decodeURIComponent(wechat.offered.link).split('#')[1]!
  }
  // `toexam2` shares the teacher's list, not the single exam.
  expect(shares).toEqual({
    'subscribe2?tid=5': '/pages/subscribe/subscribe2?tid=6&exam=1',
    'subscribe2?tid=5&exam=1': '/pages/subscribe/subscribe2?tid=6',
    'model?cid=1&gid=3': '/pages/subscribe/model?cid=1&gid=3',
    'subscribe?left=1': '/pages/subscribe/subscribe?pid=10001',
    'toexam2?id=72&tid=5': '/pages/subscribe/subscribe2?tid=5',
  })
})

test.each(['subscribe', 'subscribe2?tid=5', 'toexam2?id=72&tid=5'])(
  'back on %s, the menu sends it again',
  async url => {
    const { settle } = await openPage(`/pages/subscribe/${url}`, {
      edition: 'web',
      pages,
      answers: { 'base/basic': subjects, 'examination/middle': { info: teacher, lists: exams } },
    })
    const own = wechat.offered.title
    push('/pages/subscribe/artificial_exam')
    await settle()
    // Replaces the offer while another page is on top, so the title can only be right again if the
    // page renews it on return.
    offerShare('别的')
    back()
    await settle()
    expect(own).toMatch('全国模考')
    expect(wechat.offered.title).toBe(own)
  },
)
