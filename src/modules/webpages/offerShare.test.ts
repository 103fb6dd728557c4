/*
 * Checks what pages hand to WeChat for sharing, using a fake WeChat whose `offered` holds the data
 * and callbacks it was given. The first test opens a table of pages one after the other and
 * compares the offer with each row; the second plays a finished share by calling the offered
 * callback.
 */
import { expect, test } from 'vitest'
import { redirectLink } from '@/platform/share'
import { renewScreen } from '@/runtime/visits'
import { openPage } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()
const { origin } = location
const ownPicture = `${origin}/static/main/mryl2.jpg`

test('even before a tap on “分享”, WeChat’s menu shares the page’s own title, text and link, and a picture that WeChat accepts', async () => {
  const sold = {
    title: '题库',
    feature: '高频考点',
    content: '',
    sale_num: 1,
    virtual_sale_num: 2,
    price: 1,
    score: 1,
  }
  // The two ids differ, so the expected links show which one a page shares: `record/detail` uses
  // `exam_id` 7, `vip-subject/error_list` uses `id` 500.
  const question = { id: 500, exam_id: 7, name: '题干', type: 1, answer: 'A', option: [] }
  const asked = { title: '小林同学邀请你来答题', link: 'pages/analysis_one/analysis_one?id=' }
  // The description is the article's text without tags, with the line break turned into a space,
  // and the picture is the article's first image.
  const article = '<h2>报名</h2>\n<p>1月6日起</p><img src="https://files.cn/news.png">'

  // A row without `link` expects the page's own address, and one without `picture` expects
  // `ownPicture`. The `/c.SVG?w=1` row relies on the latter: an SVG must be replaced, even with
  // capitals and a query, whereas `/b.png` is kept and only gets the origin in front.
  const pages: [
    url: string,
    answers: object,
    sent: { title: string; desc?: string; link?: string },
    picture?: string,
  ][] = [
    [
      'course_purchase/course?id=1&pid=5',
      { 'course/info': { info: { ...sold, cover_img: 'https://files.cn/a.jpg?w=1' } } },
      { title: '题库', desc: '高频考点' },
      'https://files.cn/a.jpg?w=1',
    ],
    [
      'goods/detail?id=2',
      { 'product/info': { info: { ...sold, cover_img: '', banner: ['/b.png'] } } },
      { title: '题库', desc: '高频考点' },
      `${origin}/b.png`,
    ],
    [
      'integral/detail?id=3',
      { 'integral/info': { info: { ...sold, feature: undefined, cover_img: '/c.SVG?w=1' } } },
      { title: '题库', desc: '' },
    ],
    [
      'message_center/hotspot_detail?id=4',
      { 'message/information_info': { info: { title: '考试时间', read_num: 1, content: article } } },
      { title: '考试时间', desc: '报名 1月6日起' },
      'https://files.cn/news.png',
    ],
    [
      'message_center/question_detail?id=5',
      { 'message/question_info': { info: { content: '能报名吗？' } } },
      {
        title: '小林同学邀请你回答问题',
        desc: '能报名吗？',
        link: 'pages/message_center/question_detail?id=5&pid=10001',
      },
    ],
    [
      'point/point?id=8&pid=5',
      // The page asked for exam point 8, but the server has answered with exam point 9. The shared link must name 9.
      { 'material/info': { info: { id: 9, title: '休克', content: '', image: 'https://files.cn/d.png' } } },
      { title: '小林同学邀请你一起学习考点', desc: '休克', link: 'pages/point/point?id=9' },
      'https://files.cn/d.png',
    ],
    ['analysis_one/analysis_one?id=6', {}, { ...asked, link: `${asked.link}6` }],
    [
      'record/detail?type=1',
      { 'record/wrong_exams': { lists: [question], total_num: 1 } },
      { ...asked, link: `${asked.link}7` },
    ],
    [
      'vip-subject/error_list?exam_id=3',
      { 'exam/wrong_exams': { lists: [question] } },
      { ...asked, link: `${asked.link}500` },
    ],
    [
      'group/group?sid=5',
      { 'group/index': { group: null } },
      { title: '我的小组', desc: '点击加入我的小组，一起学习吧！', link: 'pages/group/group?sid=10001' },
    ],
    [
      'contract/contract_detail?id=6',
      { 'contract/info': { info: { id: 6, status: 1 } } },
      { title: '电子协议 ', link: 'pages/contract/login?pid=10001' },
    ],
    ['me/help_center', {}, { title: '帮助中心', desc: '' }],
  ]
  for (const [url, answers, { link = `pages/${url}`, ...sent }, imgUrl = ownPicture] of pages) {
    const { settle } = await openPage(`/pages/${url}`, { edition: 'web', answers: { ...answers } })
    await settle()
    // `toMatchObject` compares just the fields it is given, so rows without `desc` leave the
    // description unchecked. The `url` names the failing row.
    expect(wechat.offered, url).toMatchObject({ ...sent, link: redirectLink(link), imgUrl })
  }
})

test('the hint to share closes after the share, even if the page has loaded anew meanwhile', async () => {
  const info = { content: '能报名吗？', comment_num: 1 }
  // Being a function, the answer is made afresh for each request: the count is 1 at first and 2
  // after `renewScreen`. The text 2条回答 thus proves that the page has really loaded again.
  const page = await openPage('/pages/message_center/question_detail?id=5', {
    edition: 'web',
    answers: { 'message/question_info': () => ({ info: { ...info, comment_num: info.comment_num++ } }) },
  })
  await page.tap('邀请回答')
  expect(page.find('.hint')).toBeDefined()
  renewScreen()
  await page.settle()
  expect(page.text()).toContain('2条回答')
  // `offered` is read only now, after the reload, so this calls the callback that WeChat would
  // hold at this moment. It must still close the hint that was opened before the reload.
  wechat.offered.success()
  await page.settle()
  expect(page.find('.hint')).toBeUndefined()
})
