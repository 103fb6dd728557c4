/*
 * Runs the short video page against an in-memory sample server, taps what lies over a video and
 * checks where the app goes or what it sends. All tests share that one server, while `open` loads
 * the page anew for each case.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import { settings } from '@/config/settings'
import { createSampleServer } from '../../../server/sampleServer'
import { openPage } from '../../../tests/openPage'

const server = await createSampleServer()
const open = (id: number) =>
  openPage(`/pages/short_video/short_video?type=1&id=${id}`, { server: request => server.fetch(request) })

test.each([
  [704, '[aria-label=搜索]', 'short_video/searchvideo'],
  [704, '我的关注', 'short_video/myfollow'],
  [704, '[aria-label=我的收藏]', 'short_video/collect'],
  [704, '@孙晓燕老师', 'short_video/teacherinfo?id=9004'],
  [704, '[aria-label=孙晓燕老师的主页]', 'short_video/teacherinfo?id=9004'],
  [704, '手术室里的考点', 'short_video/collections?id=806'],
  [704, '护理操作口袋书（基础/急救/专科）', 'goods/detail?id=503'],
  [701, '.product', 'course_purchase/course?id=101'],
])('over the video %i, %s leads to %s', async (id, target, url) => {
  const { tap, opened } = await open(id)
  await tap(target)
  expect(opened()).toBe(`/pages/${url}`)
})

test('a shared video is a link to the web edition, and a share is counted only if the user didn’t cancel it', async () => {
  settings.webUrl = 'https://web.example'
  onTestFinished(() => {
    settings.webUrl = location.origin
    delete window.phoneHost
  })
  // Only sharing to "moments" succeeds. The promise for "friend" resolves to false, which stands
  // for a share that the user cancelled.
  const share = vi.fn(async (target: string) => target === 'moments')
  window.phoneHost = { share }
  const { find, sent, tap, toast } = await open(704)
  for (const way of ['[aria-label=关闭]', '.mask']) {
    await tap('[alt=分享]')
    await tap(way)
    expect(find('.mask')).toBeUndefined()
  }
  // The complaint comes last, since the toast checked below must be its own.
  for (const target of ['微信', '朋友圈', '复制链接', '举报']) {
    await tap('[alt=分享]')
    await tap(target)
    expect(find('.mask'), target).toBeUndefined()
  }
  const href = 'https://web.example/#/pages/tabbar/video?share=1&type=1&id=704'
  const content = {
    title: '@孙晓燕老师',
    summary: expect.stringContaining('无菌技术'),
    imageUrl: expect.any(String),
    href,
  }
  // Closing the card and copying the link never reach the host's `share`, so two calls remain.
  expect(share.mock.calls).toEqual([
    ['friend', content],
    ['moments', content],
  ])
  // Two shares were offered, but one was cancelled, so one is counted.
  expect(sent('vod/share_action').map(({ fields }) => fields)).toEqual([{ id: 704 }])
  expect(toast()).toBe('举报成功，我们将对该视频进行审核')
  // `report` first asks this endpoint for a feedback type, then posts the text, so the last
  // request holds the content.
  expect(sent('center/feedback').at(-1)!.fields.content).toBe('举报短视频：704')
})
