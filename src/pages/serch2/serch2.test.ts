/*
 * Tests the question search by text and by photo, with answers that the tests hold back and
 * release one at a time. `openSearch` queues the searches, and `reply` answers the oldest one, so
 * a test can let answers arrive late, fail or overlap with a newer search. Other tests use `held`
 * to delay a single answer, such as the purchase status or the text read from a photo. Between the
 * steps they check hits, history, stored values and sent requests.
 */
import { expect, test, vi } from 'vitest'
import { held } from '../../../tests/held'
import { openPage, type SentRequest } from '../../../tests/openPage'

/**
 * The option contains a bare "<" that doesn't begin a tag. It must reach the screen as it is,
 * rather than be swallowed as markup.
 */
const question = (keyword: string, id: number) => ({
  id,
  name: `<p>${keyword}第${id}题</p>`,
  type: '1',
  option: [{ name: 'A', value: 'A', text: `PaO2<PaCO2${keyword}` }],
  answer: 'A',
  analyze: `${keyword}的要点`,
  iv_type: 3,
  img_video: '/stem.mp4',
  file_type: 2,
  analyze_file: '/analysis.mp3',
  collect_status: '0',
  more: '0',
})

/** Opens the page. Each search waits for its answer until the test calls `reply`. */
async function openSearch(bank: unknown = { info: { basic_title: '初级护师', buy_status: '1' } }) {
  // Searches in the order they were sent. The GET request to the same path, which loads the
  // question bank, is answered with `bank` and doesn't enter the queue.
  const waiting: { keyword: string; page: number; reply: (answer: unknown) => void }[] = []
  const page = await openPage('/pages/serch2/serch2', {
    answers: {
      'search/exams': ({ method, fields }: SentRequest) =>
        method === 'GET' ? bank : new Promise(reply => waiting.push({ ...(fields as any), reply })),
      'talk/exam_collect': { code: 1, msg: '收藏成功', data: { type: '1' } },
    },
  })
  async function reply(answer?: unknown) {
    const { keyword, page: number, reply } = waiting.shift()!
    // By default each page has one hit, whose id is the page number. Pages 1 and 2 announce more,
    // page 3 is the last.
    const hits = { lists: [question(keyword, number)], more: number < 3 ? '1' : '0' }
    reply(answer ?? hits)
    await vi.waitFor(() => page.settle())
    return `${keyword}${number}`
  }
  const search = async (text: string) => {
    await page.type('textarea', text)
    await page.tap('[aria-label=立即搜索]')
  }
  // Yields null rather than an empty array when no hit is shown, because `match` does.
  return { ...page, waiting, reply, search, hits: () => page.text().match(/\S第\d题/g) }
}

test('all hits belong to the same search, even if the user types another text or answers come late', async () => {
  const { search, reply, hits, type, root, waiting, tap, text, toast, top, sent, find } = await openSearch()
  await search('心')
  await search('肺')
  // Answers the search for 心, which the one for 肺 has already overtaken, so no hit may appear.
  await reply()
  expect(hits()).toBeNull()
  await reply()
  await type('textarea', '肾')
  await vi.waitFor(() => expect(waiting).toHaveLength(1))
  // The field already says 肾, but the second page must still be requested with the text that was
  // searched.
  expect(await reply()).toBe('肺2')
  await vi.waitFor(() => expect(waiting).toHaveLength(1))

  // A new search begins while more hits of the previous search are still loading. It fails without a network.
  await tap('[aria-label=立即搜索]')
  // This is the third page of 肺, which arrives after the search for 肾 has begun and is dropped.
  // The search for 肾 then fails, so the two old hits stay.
  await reply()
  await reply('offline')
  expect(hits()).toEqual(['肺第1题', '肺第2题'])
  const share = vi.fn(async () => true)
  window.phoneHost = { share }
  await tap('收藏')
  await tap('纠错')
  await tap('答案')
  await type('[placeholder^=请说明]', '应选B')
  await tap('提交')
  expect(sent('exam_rectify')[0]!.fields).toMatchObject({ exam_id: 2, label: '答案', content: '应选B' })
  await tap('分享')
  await vi.waitFor(() => tap('微信好友'))
  delete window.phoneHost
  expect(sent('exam_collect').map(({ fields }) => fields)).toMatchObject([{ exam_id: 2 }])
  // The quote after the 2 marks the end of the link, so an id like 20 wouldn't pass.
  expect(JSON.stringify(share.mock.calls)).toContain('analysis_one?id=2"')
  // The marks follow the search that the hits belong to, not the 肾 in the field.
  expect([...root.querySelectorAll('mark')].map(mark => mark.textContent)).toEqual(Array(4).fill('肺'))
  top().scrollTo(500)
  // Repeats the failed search. Its first answer replaces the old hits and moves the scroll
  // position from 500 back to 0.
  await tap('.again')
  await reply()
  expect(hits()).toEqual(['肾第1题'])
  expect(top().scroller!.scrollTop, 'at the first hit').toBe(0)
  expect(text()).toContain('在初级护师中搜索到的结果：已显示1条')
  expect(text()).toContain('A.PaO2<PaCO2肾')
  expect(text()).toMatch(/查看视频单选正确答案：A音频解析【解析】肾的要点/)
  await tap('查看视频')
  expect(root.querySelector('video')?.getAttribute('src')).toBe('/stem.mp4')

  // An empty search shows the history again, and late answers don't replace it.
  await search('')
  expect([toast(), hits()]).toEqual(['请输入关键词再搜索', null])
  // The next page of 肾 may still be waiting. Draining the queue lets it arrive after the empty
  // search, and also keeps it from being answered in place of the next search.
  while (waiting.length) await reply()
  expect(hits()).toBeNull()
  await tap('肺')
  await reply()
  expect(hits()).toEqual(['肺第1题'])

  await search('无')
  // Page 2 of 肺 can be ahead of this search in the queue, hence the loop.
  while (waiting.length) await reply({ lists: [] })
  expect(find('没有找到相关内容～')).toBeDefined()
})

test('the search history keeps each text once, in the order of the first searches, and texts can be deleted', async () => {
  const { search, tap, storage, reply, find } = await openSearch()
  for (const text of ['心', '肺', '心']) {
    await search(text)
    // The server refuses each search, yet the texts must be remembered. The second 心 neither adds
    // an entry nor moves the first one.
    await reply({ code: 0, msg: '繁忙' })
  }
  expect(storage.get('historyCache')).toEqual(['心', '肺'])
  await tap('[aria-label=删除搜索记录]')
  await tap('取消')
  expect(find('清空')).toBeUndefined()
  await tap('[aria-label=删除搜索记录]')
  await tap('[aria-label=删除肺]')
  // 肺 was still there to delete, so the earlier tap on "取消" removed nothing.
  expect(storage.get('historyCache')).toEqual(['心'])
  await tap('删除全部')
  await tap('清空')
  expect(storage.get('historyCache')).toEqual([])
  await search('肾')
  expect(find('删除全部')).toBeUndefined()
})

test.each([
  ['1', '收藏成功', undefined],
  ['0', undefined, '立即购买'],
])('with buy_status "%s", "收藏" waits until that status is loaded', async (buy_status, told, gate) => {
  // Holds back the answer about the question bank, so hits are on screen before the purchase
  // status is known.
  const known = held()
  const { search, reply, tap, toast, find, settle, sent, opened } = await openSearch(known.answer())
  await search('心')
  await reply()
  await tap('收藏')
  expect([sent('exam_collect').length, find('立即购买')]).toEqual([0, undefined])
  // Releases the status. The earlier tap on "收藏" now takes effect without a second one: "1" stars
  // the question, "0" offers the purchase.
  known.next({ info: { buy_status }, course: { id: 101, cover_img: '/c.png' } })
  await settle()
  expect([toast(), find('立即购买')?.textContent]).toEqual([told, gate])
  if (!gate) return
  expect(find('[src="/c.png"]')).toBeDefined()
  await tap('我再想想')
  expect(opened()).toBe('/pages/serch2/serch2')
  await tap('收藏')
  await tap(gate)
  expect(opened()).toBe('/pages/course_purchase/course?id=101')
})

test('the text read from a photo fills the search field unless the user typed meanwhile; a failure closes the loading sign', async () => {
  let read: unknown = { code: '1', data: { keyword: '急性心肌梗死' } }
  const { pick, root, type, toast, loading, settle, tap } = await openPage('/pages/serch2/serch2', {
    storage: { search_photo_checked: 1 },
    answers: { 'search/exams': ({ method }: SentRequest) => (method === 'GET' ? null : read) },
  })
  const field = () => root.querySelector('textarea')!.value
  await pick()
  await vi.waitFor(() => expect(field()).toBe('急性心肌梗死'))

  // The server's message is shown if it refused the photo. A success without text gets the general
  // message, since "请求成功" would mislead the user.
  for (const [answer, told] of [
    [{ code: '0', msg: '没有识别到文字' }, '没有识别到文字'],
    [{ code: 1, msg: '请求成功', data: { keyword: '' } }, '上传失败请重试！'],
    ['offline', '上传失败请重试！'],
  ] as const) {
    read = answer
    await pick()
    await vi.waitFor(() => expect(toast()).toBe(told))
    expect([loading(), field()]).toEqual([undefined, '急性心肌梗死'])
  }

  const reading = held()
  read = reading.answer()
  await pick()
  // The text now differs from what the field held when the photo was sent, so `recognize` drops
  // "晚了". The loading sign must close all the same.
  await type('textarea', '我自己写')
  reading.next({ keyword: '晚了' })
  await settle()
  expect([loading(), field()]).toEqual([undefined, '我自己写'])
  await tap('.clear')
  expect(field()).toBe('')
  // Tapping elsewhere on the page or starting a search must each hide the button for clearing the
  // field, even though the field is empty.
  for (const folds of ['.page', '[aria-label=立即搜索]']) {
    root.querySelector('textarea')!.dispatchEvent(new Event('focus'))
    await tap('textarea')
    await tap('.clear')
    await tap(folds)
    expect(root.querySelector('.clear'), folds).toBeNull()
  }
})

test('ticking "下次不再提示" switches off the tip before a photo only if the user then taps "我知道了"', async () => {
  const { tap, find, storage, root, pick, reply } = await openSearch()
  const isTicked = () => find('.van-checkbox')!.getAttribute('aria-checked')
  expect(root.querySelector('[capture]')).toBeNull()
  await tap('拍照识别搜索·搜题快人一步')
  await tap('下次不再提示')
  await tap('取消')
  // Cancelling keeps the tick for the next time the tip opens, but stores nothing.
  expect([isTicked(), storage.get('search_photo_checked')]).toEqual(['true', undefined])
  await vi.waitFor(() => expect(find('我知道了')).toBeUndefined())
  await tap('[aria-label=拍照搜索]')
  await pick()
  // The photo goes to the same path as a text search, so it waits in the same queue.
  await reply({ keyword: '心衰' })
  expect(root.querySelector('textarea')!.value).toBe('心衰')
  await tap('我知道了')
  expect(storage.get('search_photo_checked')).toBe(1)
  // With the tip switched off, the inputs that open the camera directly take the place of the
  // buttons that showed the tip.
  expect(root.querySelectorAll('[capture=environment]')).toHaveLength(3)
})
