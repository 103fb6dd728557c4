/*
 * Tests four pages of the membership area as a user sees them: which lessons of a course open, how
 * a search keeps its tab, how a common question unfolds and what the feedback form asks for. The
 * tests give canned server answers to `openPage`, then tap and type, and read the stack, the
 * toasts and the dialogs. Where the page under test is added to `emptyPages`, the other pages come
 * from that set, and a tap is judged by the address it opens.
 */
import { expect, test } from 'vitest'
import { back } from '@/runtime/stack'
import { emptyPages, openPage, type SentRequest } from '../../../../tests/openPage'

const chapters = [
  { id: 1, name: '题库', type: 1, items: [] },
  {
    id: 2,
    name: '内科',
    type: 3,
    items: [
      { id: 31, name: '心衰', type: 3, vip_status: 1 },
      { id: 32, name: '休克', type: 3, vip_status: 0 },
      { id: 33, name: '讲义', type: 7, vip_status: 0 },
      { id: 34, name: '真题', type: 1, vip_status: 0 },
    ],
  },
]
const heartFailure = '/pages/video_class/detail?course_id=101&chapter_id=31'
/**
 * The course test compares `theirs` with this array by identity, so the rows with full access have
 * to pass `all` itself, not a copy.
 */
const all = [
  heartFailure,
  '/pages/video_class/detail?course_id=101&chapter_id=32',
  '/pages/books_index/books_detail?sid=33',
]

test.each([
  ['a user without membership', {}, []],
  ['a member whose membership has ended', { vip_type: 0 }, []],
  ['a member with access to some lessons', { vip_type: 1 }, [heartFailure]],
  ['a member with access to all lessons', { vip_type: 2 }, all],
  ['a user who has bought the course', { buy_status: 1 }, all],
])('a course for members opens only the right lessons for %s', async (_, owned, theirs) => {
  const url = '/pages/tabbar/member/goodsDetails?id=101'
  const page = await openPage(url, {
    edition: 'web',
    answers: {
      'card/course': {
        info: { id: 101, type: 3, title: '内科精讲', cover_img: '/c.png', ...owned },
        lists: chapters,
      },
    },
    pages: { ...emptyPages, './pages/tabbar/member/goodsDetails.vue': () => import('./goodsDetails.vue') },
  })
  expect(page.find('img[src$="/c.png"]')).toBeDefined()
  expect(page.find('内科精讲')).toBeDefined()
  const opened: string[] = []
  async function open(target: string) {
    await page.tap(target)
    // One page on the stack means that the tap opened nothing, so the refusal has to be on show.
    // Otherwise the address is noted and the page is closed again for the next tap.
    if (page.stack().length === 1) return expect(page.toast()).toBe('请先开通会员')
    opened.push(page.top().url)
    back()
    await page.settle()
  }
  await page.tap('内科')
  for (const lesson of ['心衰', '休克', '讲义']) await open(lesson)
  expect(opened).toEqual(theirs)
  for (const bank of ['题库', '真题']) {
    await page.tap(bank)
    expect(page.dialog()?.title, bank).toBe(theirs === all ? '题库练习' : undefined)
    page.dialog()?.answer('ok')
  }
  await open('购买课程')
  // A `vip_type` of 0 counts like a missing one: the user is offered to join, not to renew.
  await open('vip_type' in owned && owned.vip_type ? '续费会员' : '开通会员')
  expect(opened.slice(-2)).toEqual(['/pages/course_purchase/course?id=101', '/pages/tabbar/member/openVip'])
})

test.each([
  [0, '笔记', '试卷'],
  [1, '试卷', '笔记'],
])(
  'a link of type %i begins with "%s", and a search stays on the tab that was chosen',
  async (type, first, other) => {
    const page = await openPage(`/pages/tabbar/member/vipExclusive?type=${type}`, {
      answers: {
        'card/exclusive': ({ fields: { keyword } }: SentRequest) => ({
          lists: ['课程', '试卷', '笔记'].map((name, i) => ({
            name,
            value: [1, 3, 4][i],
            items: (keyword === '兽医' ? [] : [1, 2]).map(n => ({
              id: 10 * i + n,
              title: `${name}${n}${keyword}`,
              sale_num: 100 + n,
            })),
          })),
        }),
      },
      pages: { ...emptyPages, './pages/tabbar/member/vipExclusive.vue': () => import('./vipExclusive.vue') },
    })
    expect(page.text()).toMatch(new RegExp(`${first}1\\s*学习人数:101`))
    await page.type('input', '兽医')
    await page.tap(other)
    await page.tap('搜索')
    expect(page.find('.empty')).toBeDefined()
    await page.type('input', '儿科')
    await page.tap('搜索')
    expect(page.find('[aria-current=true]')?.textContent).toBe(other)
    await page.tap(`${other}2儿科`)
    // An item's id is ten times the index of its group plus its number: the second note is 10 * 2
    // + 2 = 22, the second paper 10 * 1 + 2 = 12.
    expect(page.top().url).toBe(`/pages/tabbar/member/goodsDetails?id=${type ? 22 : 12}`)
  },
)

test('of the common questions, the one that is tapped opens', async () => {
  const lists = ['怎么续费', '怎么退款'].map(title => ({ title, content: `答${title}` }))
  const page = await openPage('/pages/tabbar/member/commonProblem', {
    answers: { 'card/problem': { lists } },
  })
  expect(page.find('.empty')).toBeUndefined()
  await page.tap('怎么退款')
  expect(page.find('.problem.open')?.textContent).toMatch(/怎么退款\s*答怎么退款/)
})

test('the feedback form says which field is missing or wrong', async () => {
  const page = await openPage('/pages/tabbar/member/feedback')
  // Returns the toast after a tap on the submit button. The form reports one problem at a time, in
  // the order type, description, phone.
  const submit = async () => {
    await page.tap('提交')
    return page.toast()
  }
  expect(await submit()).toBe('请选择问题类型')
  await page.tap('选择问题类型')
  await page.tap('确认')
  expect(page.top().presses, 'the types are closed').toBe(0)
  expect(await submit()).toBe('请输入问题描述')
  await page.type('textarea', '卡顿')
  expect(page.text()).toContain('2 / 300')
  expect(await submit()).toBe('请输入联系电话')
  // Ten digits, one short of a mobile number in mainland China.
  await page.type('input[type=tel]', '1380013800')
  expect(await submit()).toBe('请输入正确的手机号')
})
