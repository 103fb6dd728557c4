/*
 * Checks the news and question pages, where content comes from outside and answers may be slow.
 * For news, the tests follow which links may leave the app and where the page goes afterwards. For
 * questions, they hold answers back to see that nothing is sent twice, shown too early or replaced
 * by an older answer. Variables read by the answer functions let a test change the server's state
 * while a page is open.
 */
import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

const item = { id: 1, title: '一篇文章', create_time: '2027-01-06', read_num: '52', image: '', type: '0' }
const site = 'https://news.example/a?b=c'

test('news load by category; their links open without the session, and only if they are web addresses', async () => {
  // Browsers return null from `window.open` when a popup is blocked; returning a window makes the
  // call look successful.
  const opened = vi.spyOn(window, 'open').mockReturnValue(window)
  const lists = [
    item,
    { ...item, id: 2, title: '外链', type: '1', url: site },
    { ...item, id: 3, title: '空链', type: '1', url: '' },
    { ...item, id: 4, title: '坏链', type: '1', url: 'javascript:alert(1)' },
  ]
  const options = {
    answers: { 'message/information': { categories: [{ id: '7', name: '政策' }], lists, more: '0' } },
  }
  const web = await openPage('/pages/message_center/hotspot', { edition: 'web', ...options })
  // All four entries have a read count of 52, but the three links don't show theirs.
  expect(web.text().match(/52/g)).toHaveLength(1)
  for (const title of ['外链', '空链', '坏链']) await web.tap(title)
  // The empty and the `javascript:` address open nothing, and the good one is passed on exactly as
  // it came, with no session added.
  expect(opened.mock.calls.map(([address]) => address)).toEqual([site])
  await web.tap('政策')
  await web.tap('全部')
  // The first load names no category, whereas choosing 全部 later sends "0".
  expect(web.sent('message/information').map(({ fields }) => fields.type)).toEqual([undefined, '7', '0'])

  const app = await openPage('/pages/message_center/hotspot', options)
  for (const title of ['空链', '坏链']) await app.tap(title)
  expect(app.stack()).toHaveLength(1)
  await app.tap('外链')
  expect(app.opened()).toBe(site)
  back()
  await app.settle()
  await app.tap('一篇文章')
  expect(app.opened()).toBe('/pages/message_center/hotspot_detail?id=1')
})

test('an article’s link is framed only if it’s a web address; other articles come after all comments', async () => {
  let url = site
  // The comments fail at first and load on the retry, which shows that the other articles wait for
  // them.
  let thread: unknown = 'offline'
  const open = () =>
    openPage('/pages/message_center/hotspot_detail?id=1', {
      answers: {
        'message/information_info': {
          info: { title: '一篇文章', read_num: '52', url, content: '<img src=x onerror=alert(1)>正文' },
          items: [{ ...item, id: 2, title: '外链', type: '1', url: site }],
        },
        'talk/information': () => thread,
      },
    })
  const page = await open()
  expect(page.root.querySelector('iframe')!.getAttribute('src')).toBe(site)
  await page.tap('打开网页')
  expect(page.opened()).toBe(site)
  back()
  await page.settle()
  // The article's HTML is shown without its event handlers; the `onerror` from the answer must not
  // reach the page.
  expect(page.root.innerHTML).not.toContain('onerror')
  expect(page.text()).not.toContain('热点推荐')
  thread = { lists: [], total_page: '0' }
  await page.tap('.again')
  expect(page.text()).toMatch(/暂无留言.*热点推荐/)
  await page.tap('外链')
  // The next article takes the place of this one, so the stack stays one page deep however many
  // are read in a row.
  expect(page.stack()).toEqual(['/pages/message_center/hotspot_detail?id=2'])
  await page.tap('更多行业资讯')
  expect(page.stack()).toEqual(['/pages/message_center/hotspot'])

  url = 'javascript:alert(1)'
  expect((await open()).root.querySelector('iframe')).toBeNull()
})

test('two taps send a question once, exactly as it was typed', async () => {
  const { answer: takeQuestion, next } = held()
  const { tap, type, sent, settle, toast, find, text } = await openPage('/pages/message_center/question', {
    answers: {
      'message/question': { lists: [], more: 0 },
      'message/question_action': takeQuestion,
    },
  })
  await tap('我的提问')
  await tap('我要提问')
  await type('textarea', ' ')
  // The first round is refused and the second accepted. In each, the second tap comes while the
  // request is pending and must not send another, so two requests are expected from four taps.
  for (const answer of [{ code: 0, msg: '请输入问题' }, null]) {
    await tap('.send')
    await tap('.send')
    expect((find('textarea') as HTMLTextAreaElement).value).toBe(' ')
    next(answer)
    await settle()
  }
  expect(toast()).toBe('提问成功！')
  await tap('全部提问')
  expect(sent('question_action').map(({ method, fields }) => [method, fields])).toEqual(
    Array(2).fill(['POST', { content: ' ' }]),
  )
  // The second "1" is the user's own list loading again after the question was accepted.
  expect(sent('message/question').map(({ fields }: SentRequest) => fields.type)).toEqual(['0', '1', '1', '0'])
  expect(text()).not.toContain('暂无')
})

test('after a change of order, the answers on screen stay until those in the new order have arrived', async () => {
  const { answer, waiting } = held()
  const answers = (content: string) => ({
    lists: [{ id: 1, member_id: 5, nickname: '阿敏', avatar: '', content, like_num: 0, replies: [] }],
    more: 0,
  })
  const page = await openPage('/pages/message_center/question_detail?id=1&pid=9', {
    answers: {
      'message/question_info': { info: { content: '怎么背？', nickname: '大白', comment_num: 1 } },
      'talk/question': ({ fields }: SentRequest) =>
        fields.type === '1' && !waiting.length ? answers('最热的') : answer(),
    },
  })
  // The first load in the order 最热 was answered at once. From now on requests are held, so
  // `waiting` fills with 最新, 最热 and 最新.
  await page.tap('最新')
  expect(page.text()).toContain('最热的')
  await page.tap('最热')
  await page.tap('最新')
  waiting[2]!(answers('最新的'))
  // The oldest request asked for the same order as the newest, so comparing the order isn't enough
  // to recognise it as outdated. The page has to know which request was its last.
  waiting[0]!(answers('迟到的'))
  await page.settle()
  expect(page.text()).toContain('最新的')
  expect(page.text()).not.toMatch(/最热的|迟到的/)
})

test('the list counts an answer that was just written', async () => {
  const info = { id: 5, content: '怎么背？', nickname: '大白', avatar: '', num: 0, comment_num: 0 }
  const page = await openPage('/pages/message_center/question', {
    answers: {
      'message/question': () => ({ lists: [info], more: 0 }),
      'message/question_info': () => ({ info }),
      'talk/question_action'() {
        // The list and the question share this object, so the new count reaches the list with its
        // next answer.
        info.num++
        return null
      },
    },
  })
  await page.tap('.question')
  expect(page.text()).toMatch(/怎么背？\s*大白/)
  await page.tap('添加回答')
  await page.type('textarea', '每天背')
  await page.tap('发送')
  back()
  await page.settle()
  expect(page.text()).toMatch(/大白.*1条回答/)
})
