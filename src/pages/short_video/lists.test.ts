import { expect, test } from 'vitest'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage, type SentRequest } from '../../../tests/openPage'

const server = await createSampleServer()
const open = (page: string, answers = {}) =>
  openPage(`/pages/short_video/${page}`, { answers, server: request => server.fetch(request) })

test.each([
  ['index_list', '?id=702&type=1'],
  ['myfollow', '?type=1&id=702'],
  ['teacherinfo?id=9001', '?type=2&id=9001&vid=719'],
  ['collections?id=801', '?type=3&id=801&vid=705'],
  ['collect', '?type=5&id=703'],
])('a card of %s gives the feed its video and where it stands', async (page, query) => {
  const { root, opened } = await open(page)
  root.querySelectorAll<HTMLElement>('.open')[1]!.click()
  expect(opened()).toBe(`/pages/short_video/short_video${query}`)
})

test('the list goes on past its first page, though no answer speaks of another one', async () => {
  const { root } = await open('index_list')
  expect(root.querySelectorAll('.open').length).toBeGreaterThan(10)
})

test('a search: cards go with the hits on screen, and hidden hits come back without a request', async () => {
  const { opened, sent, tap, text, type } = await open('searchvideo')
  await type('input', '心电图')
  await tap('搜索')
  await tap('搜索')
  await tap('[aria-label=清空]')
  expect(text()).toContain('搜索记录')
  await type('input', '心电图')
  await tap('搜索')
  expect(sent('vod/search')).toHaveLength(1)
  await type('input', '别的')
  await tap('.open')
  expect(opened()).toBe('/pages/short_video/short_video?type=4&vid=701&keyword=心电图')

  const later = await open('searchvideo')
  await later.tap('心电图')
  await later.tap('.author')
  expect(later.opened()).toBe('/pages/short_video/teacherinfo?id=9001')
})

test('a search that failed does not claim that nothing matches', async () => {
  const { sent, tap, text, type } = await open('searchvideo', {
    'vod/search': ({ fields }: SentRequest) =>
      fields.keyword === '血糖' ? 'offline' : { lists: [], more: 0 },
  })
  await type('input', '没有')
  await tap('搜索')
  expect(text()).toContain('暂无匹配视频')
  await type('input', '血糖')
  await tap('搜索')
  expect(sent('vod/search')).toHaveLength(2)
  expect(text()).toContain('加载失败，点击重试')
  expect(text()).not.toContain('暂无匹配视频')
})

test('the last tap decides, whichever answer comes last', async () => {
  const waiting: ((status: unknown) => void)[] = []
  const { find, settle, tap, toast } = await open('collections?id=802', {
    'vod/compilation_collect': () => new Promise(resolve => waiting.push(resolve)),
  })
  const pressed = () => find('button[aria-pressed]')!.getAttribute('aria-pressed')
  expect(pressed()).toBe('false')
  await tap('收藏合集')
  await tap('收藏合集')
  waiting[1]!({ status: '0' })
  await settle()
  expect(toast()).toBe('已取消收藏')
  waiting[0]!({ status: '1' })
  await settle()
  expect(pressed()).toBe('false')
})

test('a teacher is followed by one request at a time, and reported once', async () => {
  const waiting: ((status: unknown) => void)[] = []
  const { find, sent, settle, tap, toast } = await open('teacherinfo?id=9004', {
    'vod/follow_action': () => new Promise(resolve => waiting.push(resolve)),
  })
  await tap('.follow')
  await tap('.follow')
  expect(sent('vod/follow_action')).toHaveLength(1)
  waiting[0]!({ status: '1' })
  await settle()
  expect([toast(), find('.follow')!.textContent]).toEqual(['已关注', '已关注'])

  for (const words of ['举报成功，我们将对该老师进行审核', '已举报成功,请勿重复提交']) {
    await tap('[aria-label=更多]')
    await tap('举报')
    await settle()
    expect(toast()).toBe(words)
  }
  expect(sent('center/feedback').filter(({ method }) => method === 'POST')).toMatchObject([
    { fields: { content: '举报老师：9004' } },
  ])
})
