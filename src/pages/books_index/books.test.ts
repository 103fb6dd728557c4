import { expect, onTestFinished, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()

const pages = {
  ...emptyPages,
  './pages/books_index/books_index.vue': () => import('./books_index.vue'),
  './pages/books_index/books_section.vue': () => import('./books_section.vue'),
  './pages/books_index/books_detail.vue': () => import('./books_detail.vue'),
  './pages/books_index/rich_detail.vue': () => import('./rich_detail.vue'),
}

const chapter = { id: 21, name: '循环', node_type: 1, try_num: '0', lock_status: '0', share_status: '1' }
const notes = { id: 31, name: '笔记', ebook_type: '1', try_num: '0', lock_status: '0', share_status: '0' }
const handout = { ...notes, id: 32, name: '讲义', ebook_type: '', ebook_url: 'https://files.cn/a.pdf' }

const openBook = (url: string, info: object = {}, options: PageOptions = {}) =>
  openPage(`/pages/books_index/${url}`, {
    ...options,
    pages,
    answers: {
      'ebook/chapter': ({ fields }: SentRequest) => ({
        info: { id: fields.id, title: '内科', buy_status: '1', ...info },
        lists: [{ ...handout, node_type: 2, node_num: 1 }, chapter, { ...chapter, id: 22, name: '呼吸' }],
      }),
      'ebook/chapter_second': ({ fields }: SentRequest) => ({
        info: { id: fields.course_id, title: '内科', buy_status: '1', ...info },
        lists: [notes, handout],
      }),
      ...options.answers,
    },
  })

test('the mark "last read" shows only in the book opened last, even if another book is closed after it', async () => {
  const info = {
    cover_img: '/inner.png',
    read_num: '12',
    node_num: '3',
    effective_time: '2027-12-31',
    chapter_name: '第二章 循环',
  }
  const { tap, find, storage, settle, root, stack, sent } = await openBook('books_index?id=7', info)
  const marked = () =>
    [...root.querySelectorAll('.frame:not([style*=none]) [aria-label=上次阅读]')].map(
      sign => sign.closest('.row')!.textContent,
    )
  expect(root.textContent).toMatch(/内科阅读人数：12人.*共3章节.*有效期：2027-12-31.*讲义.*1节/)
  expect(root.textContent).not.toMatch(/去购买|暂无内容/)
  expect(find('img[src="/inner.png"]')).toBeDefined()
  await tap('循环')
  await settle()
  expect(stack().at(-1)).toBe('/pages/books_index/books_section?course_id=7&chapter_id=21')
  expect(sent('ebook/chapter_second')[0]!.fields).toEqual({ course_id: '7', chapter_id: '21' })
  expect(root.textContent).toContain('第二章 循环')
  await tap('讲义')
  expect(stack().at(-1)).toBe('/pages/books_index/books_detail?sid=32')
  back()
  await settle()
  expect(marked()).toEqual(['讲义'])

  push('/pages/books_index/books_index?id=8')
  await settle()
  expect(marked()).toEqual([])
  await tap('循环')
  await tap('笔记')
  expect(stack().at(-1)).toBe('/pages/books_index/rich_detail?sid=31')
  back(4)
  await settle()
  expect(storage.get('book')).toMatchObject([{ course_id: 8, chapter: { id: 21 }, chapterLastId: 31 }])
  expect(marked()).toEqual([])

  push('/pages/books_index/books_index?id=8')
  await settle()
  expect(marked()).toEqual(['2循环'])
  await tap('循环')
  expect(marked()).toEqual(['笔记'])
})

test('a locked chapter tells how to unlock it and leads to the sale page; its share button only shares', async () => {
  const { root, tap, find, stack, text, storage, settle } = await openBook(
    'books_index?id=7&sce=3',
    { buy_status: '0', cover_img: '/inner.png' },
    { edition: 'web' },
  )
  root.querySelectorAll<HTMLElement>('[aria-label=分享]')[1]!.click()
  await settle()
  expect(text()).toContain('好友点击后即可免费阅读')
  expect(wechat.offered).toMatchObject({ title: '内科', img_url: expect.stringMatching(/\/inner\.png$/) })
  expect(decodeURIComponent(wechat.offered.link)).toMatch(
    /#\/pages\/course_purchase\/course\?id=7&cid=22&pid=10001$/,
  )
  expect(text()).not.toContain('你当前未购买')
  expect(stack()).toHaveLength(1)
  expect(find('[aria-label=下载]')).toBeUndefined()
  await tap('讲义')
  expect(text()).toContain('你当前未购买本文档，无法阅读取消')
  await tap('取消')
  await tap('循环')
  expect(text()).toContain('(本章节可分享后阅读)')
  for (const button of ['立即购买', '去购买']) {
    await tap(button)
    expect(stack().slice(1)).toEqual(['/pages/course_purchase/course?id=7&sce=3'])
    back()
    await settle()
  }
  expect(storage.get('book')).toBeUndefined()
})

test('a free trial opens, but isn’t marked as last read; buying the book removes all locks', async () => {
  const info = { buy_status: '0' }
  const trial = { ...notes, try_num: '1' }
  const book = { 'ebook/chapter_second': () => ({ info: { id: 7, ...info }, lists: [trial, handout] }) }
  const { tap, settle, root, storage, stack } = await openBook(
    'books_section?course_id=7&chapter_id=21',
    {},
    {
      answers: book,
      storage: { book: [{ course_id: 7, chapter: { id: 21 } }] },
    },
  )
  expect(root.querySelectorAll('[aria-label=未解锁]')).toHaveLength(1)
  await tap('笔记')
  expect(stack().at(-1)).toContain('rich_detail?sid=31')
  expect(storage.get('book')).toEqual([{ course_id: 7, chapter: { id: 21 } }])
  info.buy_status = '1'
  back()
  await settle()
  expect(root.querySelector('[aria-label=未解锁]')).toBeNull()
  await tap('[aria-label=联系老师]')
  expect(root.textContent).toContain('扫码添加老师微信')
})

const chapterUrl = 'books_section?course_id=7&chapter_id=21'
const downloading = '[aria-label=下载][aria-busy=true]'

test('a double tap saves a book once, under its title; after a failure, the next tap tries again', async () => {
  const saveFile = vi.fn(async () => true)
  window.phoneHost = { saveFile }
  onTestFinished(() => {
    delete window.phoneHost
  })
  const download = held()
  const answers = { 'a.pdf': download.answer }
  const { tap, find, toast, sent, settle, stack } = await openBook(chapterUrl, {}, { answers })
  for (const [file, words] of [
    ['offline', '文件保存失败'],
    [{}, '保存成功'],
  ]) {
    await tap('[aria-label=下载]')
    await tap('[aria-label=下载]')
    expect(find(downloading)).toBeTruthy()
    download.next(file)
    await settle()
    expect([toast(), find(downloading)]).toEqual([words, undefined])
  }
  expect([sent('a.pdf').length, stack().length]).toEqual([2, 1])
  expect(saveFile.mock.calls).toEqual([['讲义.pdf', expect.any(Blob)]])
})

test('a browser downloads a book by itself; a web page inside the app gives the file to the app', async () => {
  const leave = vi.spyOn(location, 'assign').mockImplementation(() => {})
  const browser = await openBook(chapterUrl, {}, { edition: 'web' })
  await browser.tap('[aria-label=下载]')
  expect(leave.mock.calls).toEqual([['https://files.cn/a.pdf']])

  const inside = await openBook(chapterUrl, {}, { edition: 'web', insideApp: true })
  const post = vi.spyOn(window.parent, 'postMessage')
  await inside.tap('[aria-label=下载]')
  const file = { signal: 'file', name: '讲义.pdf', file: expect.any(Blob) }
  expect(post).toHaveBeenCalledWith(file, location.origin)
  expect(leave).toHaveBeenCalledTimes(1)
})

test('in WeChat, which can’t download files, a book’s address is copied for another browser', async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('MicroMessenger/8.0')
  const copy = vi.spyOn(navigator.clipboard, 'writeText').mockResolvedValue()
  const { tap, toast } = await openBook(chapterUrl, {}, { edition: 'web' })
  await tap('[aria-label=下载]')
  expect(copy).toHaveBeenCalledWith('https://files.cn/a.pdf')
  expect(toast()).toBe('链接已复制，请在浏览器中打开')
  agent.mockRestore()
})

const detail = (info: object) => openBook('books_detail?sid=32', {}, { answers: { 'ebook/info': { info } } })

test('the viewer gets a PDF’s whole address, with its query and Chinese letters', async () => {
  const address = 'https://files.cn/讲义&图表.pdf?v=2&t=1'
  const { root, text, sent } = await detail({ name: '讲义', buy_status: '1', ebook_url: address })
  expect(sent('ebook/info')[0]!.fields).toEqual({ id: '32' })
  const viewer = new URL(root.querySelector('iframe')!.getAttribute('src')!, location.origin)
  expect(viewer.pathname).toBe('/hybrid/html/web/viewer.html')
  expect(viewer.searchParams.get('file')).toBe(address)
  expect(text()).toContain('讲义')
})

test('the page of an unbought PDF closes by itself, unless the user has opened another page by then', async () => {
  vi.useFakeTimers()
  const { toast, stack, root } = await detail({ buy_status: '0', ebook_url: 'https://files.cn/a.pdf' })
  expect(toast()).toBe('未购买不可查看')
  expect(root.querySelector('iframe')).toBeNull()
  push('/pages/me/help_center')
  push('/pages/me/medal')
  vi.advanceTimersByTime(2000)
  expect(stack()).toHaveLength(3)

  const again = await detail({ buy_status: '0' })
  vi.advanceTimersByTime(2000)
  expect(again.stack()).toEqual(['/pages/index/index'])
})

test('a PDF that is no longer offered shows a message instead of the viewer', async () => {
  const { toast, root, text } = await detail({ name: '讲义', buy_status: '1', ebook_url: '' })
  expect(toast()).toBe('该课程已下架')
  expect(root.querySelector('iframe')).toBeNull()
  expect(text()).toContain('暂无内容')
})

test('words hidden for reciting stay hidden while the document reloads, but not when the user comes back', async () => {
  const document = { name: '笔记', ebook_content: '先测<b style="color:#f00">心率</b>', ebook_color: '#f00' }
  let answer = () => {}
  const info = { ...document, buy_status: '0', free_status: '0', course_id: 7, price: '6.00' }
  const answers = {
    'ebook/content': () => new Promise(resolve => (answer = () => resolve({ info: { ...info } }))),
  }
  const { root, tap, toast, settle, stack, sent } = await openBook('rich_detail?sid=31', {}, { answers })
  expect(sent('ebook/content')[0]!.fields).toEqual({ id: '31' })
  const isCovered = () => !!root.querySelector('.rich b')!.getAttribute('style')!.includes('background')
  answer()
  await settle()
  expect(root.querySelector('h2')!.textContent).toBe('笔记')
  await tap('背诵模式')
  expect(toast()).toBe('请先购买')
  expect(isCovered()).toBe(false)
  await tap('¥6.00 立即解锁')
  expect(stack().at(-1)).toContain('/pages/course_purchase/course?id=7')

  for (const status of ['free_status', 'buy_status'] as const) {
    Object.assign(info, { free_status: '0', [status]: '1' })
    back()
    await settle()
    answer()
    await settle()
    await tap('背诵模式')
    expect(isCovered(), status).toBe(true)
    push('/pages/me/help_center')
    await settle()
  }
  back()
  await settle()
  expect(isCovered()).toBe(false)
  await tap('背诵模式')
  answer()
  await settle()
  expect(isCovered()).toBe(true)
  await tap('速记模式')
  expect(isCovered()).toBe(false)
  await tap('切换章节')
  expect(stack()).toEqual(['/pages/index/index'])
})
