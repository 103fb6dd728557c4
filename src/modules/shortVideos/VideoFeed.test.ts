/*
 * Drives the short video feed through whole pages, with made-up server answers and simulated
 * swipes, taps and player events. `openFeed` opens a feed page and adds helpers to swipe, to list
 * the videos that play and to address the video on screen. The tests follow playback and view
 * counts, the loading of further pages, sharing, and the sheet with comments and replies. Many of
 * them hold back an answer or let it fail, as the feed must stay right when answers come late, in
 * another order or not at all.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import { back, push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { openPage, type PageOptions, type SentRequest } from '../../../tests/openPage'
import { insideWechat } from '../../../tests/wechat'

const wechat = insideWechat()
const height = 800

beforeEach(() => {
  // Every element measures 800 px in height here, so the scroll position of a video is its index
  // times `height`.
  vi.spyOn(HTMLElement.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 390, height))
  // Calls back as soon as an element is observed, as browsers do.
  vi.stubGlobal(
    'ResizeObserver',
    class {
      /**
       * The callback itself is stored under the name `observe`. So when the page calls
       * `observe(element)`, it runs its own callback at once.
       */
      constructor(readonly observe: () => void) {}
      disconnect() {}
    },
  )
})

/**
 * Ids and counts are strings here, but the tests below expect numbers such as 1 in the fields of
 * actions. So the feed has to convert them.
 */
const video = (id: number, more = {}) => ({
  id: String(id),
  user_id: '9',
  nickname: `老师${id}`,
  description: `视频${id}`,
  play_url: `/${id}.mp4`,
  cover_url: `/${id}.png`,
  comment_num: '0',
  follow_status: '0',
  topic: [],
  ...more,
})

const comment = (id: number, content: string, more = {}) => ({
  id,
  nickname: `考友${id}`,
  avatar: `/face${id}.png`,
  content,
  create_time: 1,
  like_num: 0,
  like_status: 0,
  reply_num: 0,
  ...more,
})

async function openFeed(answers: PageOptions['answers'] = {}, url = '/pages/short_video/short_video?type=1') {
  await import('@/pages/short_video/short_video.vue')
  await import('@/pages/tabbar/video.vue')
  const page = await openPage(url, {
    edition: 'web',
    answers: { 'vod/index_play': { lists: [1, 2, 3].map(id => video(id)), more: 0 }, ...answers },
  })
  const pager = () => page.root.querySelector<HTMLElement>('.pager')!
  return {
    ...page,
    /** Swipes until the video at this position fills the screen. */
    async swipeTo(at: number) {
      // Setting `scrollTop` and firing `scroll` stands for the swipe. Position 2, for example,
      // lies at 1600 px and shows the third video.
      pager().scrollTop = at * height
      pager().dispatchEvent(new Event('scroll'))
      await page.settle()
    },
    playing: () =>
      [...page.root.querySelectorAll('video')]
        .filter(({ paused }) => !paused)
        .map(player => player.getAttribute('src')),
    // Places that aren't on screen are `inert`. Without this filter, a selector could match the
    // same button of a neighbouring video.
    inCurrent: (selector: string) => `.place:not([inert]) ${selector}`,
  }
}

test.each([
  ['type=1&id=2', 'vod/index_play'],
  ['type=2&id=9&vid=2', 'vod/teacher_play'],
  ['type=3&id=8&vid=2', 'vod/compilation_play'],
  ['type=4&vid=2&keyword=心电图', 'vod/search_play'],
  ['type=5&id=2', 'vod/collect_play'],
])('a feed with the query %s loads its videos from %s', async (query, path) => {
  const { sent } = await openFeed({}, `/pages/short_video/short_video?${query}`)
  // `type` chooses the path, and the rest of the query must reach the server under the same names.
  // `toMatchObject` allows further fields, such as the page number.
  const { type, ...asked } = Object.fromEntries(new URLSearchParams(query))
  expect(sent(path)[0]!.fields).toMatchObject(asked)
})

type Step = number | 'next' | 'before' | 'cover'

// A view counts after 5000 ms on one video. In the first case, 4900 + 200 passes that mark once,
// and 9000 more add nothing. In the second, videos 1 and 2 get 4000 each, which doesn't carry
// over, so the 5100 on video 3 give the single view. In the last, 2000 + 3100 add up although
// another page covers the feed.
test.each<[string, Step[], number[]]>([
  ['five seconds of watching count once', [4900, 200, 9000], [1]],
  ['four seconds don’t count', [4000, 'next', 4000, 'next', 5100], [3]],
  ['a video watched again counts again', [5100, 'next', 1000, 'before', 5100], [1, 1]],
  ['the time goes on under another page', [2000, 'cover', 3100], [1]],
])('views are counted correctly: %s', async (_, steps, viewed) => {
  const { swipeTo, sent } = await openFeed()
  vi.useFakeTimers()
  // Swipes away and back, so that the time spent on the first video is counted anew, now with the fake clock.
  await swipeTo(1)
  await swipeTo(0)
  let at = 0
  for (const step of steps) {
    if (typeof step === 'number') await vi.advanceTimersByTimeAsync(step)
    else if (step === 'cover') push('/pages/setting/setting')
    else await swipeTo((at += step === 'next' ? 1 : -1))
  }
  expect(sent('vod/view_action').map(({ fields }) => fields.id)).toEqual(viewed)
})

test('only the video on screen plays, and none while another page covers the feed', async () => {
  let arrive = () => {}
  // The list is held back until another page lies on top. This way the videos arrive while the
  // feed is covered, and even then none may start.
  const late = new Promise<void>(resolve => {
    arrive = resolve
  })
  const { playing, settle, swipeTo, root } = await openFeed({
    'vod/index_play': async () => {
      await late
      return { lists: [1, 2, 3, 4, 5].map(id => video(id)), more: 0 }
    },
  })
  push('/pages/setting/setting')
  await settle()
  arrive()
  await settle()
  expect(playing()).toEqual([])
  back()
  await settle()
  expect(playing()).toEqual(['/1.mp4'])
  for (const at of [1, 2, 3, 2]) {
    await swipeTo(at)
    expect(playing()).toEqual([`/${at + 1}.mp4`])
  }
  // Swipes faster than the page can draw.
  await Promise.all([1, 0, 1, 2, 3, 4].map(swipeTo))
  // The part of `swipeTo` before its `await` runs at once, so all six scroll events fire before
  // the page can draw. The last position is 4, which is the fifth video.
  expect(playing()).toEqual(['/5.mp4'])

  const players = [...root.querySelectorAll('video')]
  // The feed has three players and may give any of them any video, so the addresses are compared
  // sorted. An empty player's `null` sorts as the text "null", after the paths that start with a
  // slash.
  const addresses = () => players.map(player => player.getAttribute('src')).sort()
  players.find(({ paused }) => !paused)!.currentTime = 12
  push('/pages/setting/setting')
  await settle()
  expect(addresses(), 'a feed under another page keeps no video loaded').toEqual([null, null, null])
  back()
  await settle()
  expect(playing()).toEqual(['/5.mp4'])
  const player = players.find(({ paused }) => !paused)!
  // Imitates a browser that loads the address anew: the time is back at 0 and the metadata arrive.
  // The feed must then move the player to the 12 seconds it had before.
  player.currentTime = 0
  player.dispatchEvent(new Event('loadedmetadata'))
  expect(player.currentTime, 'it goes on where it was').toBe(12)
  // The neighbour gets its address later than the video on screen, hence the wait. Video 5 is the
  // last one, so there is just a neighbour before it, and the third player stays empty.
  await vi.waitFor(() => expect(addresses()).toEqual(['/4.mp4', '/5.mp4', null]))
})

test('the next video starts only when the finger lets go', async () => {
  const { find, playing, settle, swipeTo } = await openFeed()
  const pager = find('.pager')!
  pager.dispatchEvent(new Event('touchstart'))
  await swipeTo(1)
  // The scroll position has already reached the second video, but while the finger is down the
  // first one goes on.
  expect(playing()).toEqual(['/1.mp4'])
  pager.dispatchEvent(new Event('touchend'))
  await settle()
  expect(playing()).toEqual(['/2.mp4'])
})

test('a shared video waits for a tap; the next ones do not', async () => {
  const { find, playing, tap, swipeTo, inCurrent } = await openFeed(
    {},
    '/pages/tabbar/video?share=1&type=1&id=1',
  )
  expect(playing()).toEqual([])
  await tap(inCurrent('.tap'))
  expect(playing()).toEqual(['/1.mp4'])
  await tap(inCurrent('.tap'))
  expect(playing(), 'another tap stops it').toEqual([])
  expect(find(inCurrent('.sign'))).toBeDefined()
  await swipeTo(1)
  expect(playing()).toEqual(['/2.mp4'])
})

test('a tap on a video that failed to load tries again', async () => {
  const { find, inCurrent, playing, settle, tap } = await openFeed()
  const player = find(inCurrent('video')) as HTMLVideoElement
  // Paused by hand, so that `playing` can only list this video again if the tap has really
  // restarted it.
  player.pause()
  player.dispatchEvent(new Event('error'))
  await settle()
  expect(find(inCurrent('.tap'))!.hasAttribute('aria-label'), 'its own words say it').toBe(false)
  await tap('视频加载失败，点击重试')
  expect(playing()).toEqual(['/1.mp4'])
})

test('the video jumps to where the finger leaves the seek bar', async () => {
  const { find, inCurrent, playing, settle, swipeTo } = await openFeed()
  expect(playing()).toEqual(['/1.mp4'])
  const player = find(inCurrent('video')) as HTMLVideoElement
  // `duration` can't be assigned, as it has no setter, so it is defined on this one player. With
  // 60 seconds in all, second 15 fills 25% of the bar.
  Object.defineProperty(player, 'duration', { value: 60 })
  player.currentTime = 15
  player.dispatchEvent(new Event('timeupdate'))
  await settle()
  expect(find(inCurrent('.slider .done'))!.style.width).toBe('25%')
  const bar = find(inCurrent('.slider'))!
  // An own method on the bar takes precedence over the mocked one that all elements share. On a
  // width of 100 px, the pointer at 50 means half of 60 seconds, which is 00:30.
  bar.getBoundingClientRect = () => new DOMRect(0, 0, 100, 17)
  for (const type of ['pointerdown', 'pointermove'])
    bar.dispatchEvent(new PointerEvent(type, { clientX: 50 }))
  await settle()
  expect(find(inCurrent('output'))!.textContent).toBe('00:30/01:00')
  bar.dispatchEvent(new PointerEvent('pointerup'))
  expect(player.currentTime).toBe(30)
  // These are events a player can fire when it loads and resumes. `waiting` comes after
  // `loadeddata`, so `playing` is what has to end the buffering sign.
  for (const type of ['emptied', 'loadeddata', 'waiting', 'playing']) player.dispatchEvent(new Event(type))
  await settle()
  expect(find(inCurrent('.buffering')), 'nothing is loading any more').toBeUndefined()
  expect(find(inCurrent('.cover'))!.style.display).toBe('none')
  await swipeTo(1)
  expect(player.currentTime, 'the next time it begins anew').toBe(0)
})

test('on an iPhone, the first tap also allows the videos before and after to play sound', async () => {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue('iPhone')
  const { swipeTo, tap, root, inCurrent } = await openFeed()
  // At position 1 there is a video on both sides, so the tap has two other players to reach.
  await swipeTo(1)
  const reached = new Set<Element>()
  // A `function` is needed here, because `this` is the player whose `load` was called. The set
  // must start empty after the swipe, so that it holds just the players reached by the tap.
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockImplementation(function (this: HTMLMediaElement) {
    reached.add(this)
  })
  await tap(inCurrent('.tap'))
  const others = [...root.querySelectorAll('.place[inert] video')]
  expect(others).toHaveLength(2)
  expect(others.filter(player => !reached.has(player))).toEqual([])
})

test('a swipe to the last video loads the next page of the list; if that fails, the next swipe tries again', async () => {
  const asked: string[] = []
  const { swipeTo, root } = await openFeed({
    'vod/index_play': ({ fields }: SentRequest) => {
      // The first request brings videos 10 and 11. The first swipe asks for page 2, which fails,
      // so the second swipe to the same place must ask for page 2 again, not page 3. That third
      // request brings 30 and 31, which makes four rows.
      asked.push(fields.page)
      if (asked.length === 2) return { code: 0 }
      return { lists: [video(asked.length * 10), video(asked.length * 10 + 1)], more: 1 }
    },
  })
  await swipeTo(1)
  await swipeTo(1)
  expect(asked).toEqual(['1', '2', '2'])
  expect(root.querySelectorAll('.rows i')).toHaveLength(4)
})

test.each([{}, { guide_status: '0' }])(
  'a tap repeats a failed load, and a guide that was closed stays closed: %j',
  async info => {
    let asked = 0
    // `asked++` gives the old count to the condition, so request 1 fails. `video(asked)` already
    // sees the raised count, so request 2 brings video 2.
    const { tap, find, swipeTo, playing } = await openFeed(
      {
        'vod/index_play': () => (asked++ ? { lists: [video(asked)], more: 1, info } : 'offline'),
        'home/guide_cache': 'offline',
      },
      '/pages/tabbar/video?type=1',
    )
    await tap('加载失败，点击重试')
    expect([playing(), find('加载失败，点击重试')]).toEqual([['/2.mp4'], undefined])
    for (let picture = 1; picture <= 5; picture++) await tap('.guide img')
    expect(find('.guide')).toBeUndefined()
    // The single video is also the last one, so this swipe loads another page, the third request.
    // Its `info` is the same as before, and the guide must not open again because of it.
    await swipeTo(0)
    expect([asked, find('.guide')]).toEqual([3, undefined])
  },
)

test('the browser’s menu shares the video on screen, also after a return to the page', async () => {
  const { find, inCurrent, swipeTo, settle, sent, tap } = await openFeed()
  await swipeTo(1)
  expect(wechat.offered).toMatchObject({ title: '@老师2', desc: '视频2' })
  expect(wechat.offered.link).toMatch(/#\/pages\/tabbar\/video\?share=1&type=1&id=2$/)
  // A second feed on top offers its own first video for sharing. After the way back, the lower
  // feed has to offer its current video again, although no swipe tells it to.
  push('/pages/tabbar/video?type=1')
  await settle()
  expect(wechat.offered.title).toBe('@老师1')
  back()
  await settle()
  expect(wechat.offered.title).toBe('@老师2')
  // Calls the handler that the page gave to WeChat for a completed share. The page then reports
  // the share to the server and raises the number from nothing to 1.
  wechat.offered.success()
  await settle()
  expect(sent('share_action').map(({ fields }) => fields.id)).toEqual([2])
  expect(find(inCurrent('.actions'))!.lastElementChild!.textContent!.trim()).toBe('1')

  const hint = '点击右上角分享到微信/朋友圈'
  await tap(inCurrent('[alt=分享]'))
  await tap('朋友圈')
  expect(find(hint)).toBeDefined()
  wechat.offered.success()
  // The second share must be counted, too, and it also closes the hint that the tap on the button
  // has opened.
  await vi.waitFor(() => expect([find(hint), sent('share_action').length]).toEqual([undefined, 2]))
})

test('no video is skipped when one leaves the user’s collection while the next page is loading', async () => {
  // Pages hold two videos, so page 2 is first 3 and 4. Once video 1 has left the collection, page
  // 2 is 4 and 5, and a feed that simply asks for the next page would miss video 3.
  const collection = [1, 2, 3, 4, 5, 6]
  let arrive = () => {}
  const { inCurrent, swipeTo, tap, settle, root } = await openFeed(
    {
      'vod/collect_play': ({ fields }: SentRequest) => {
        const end = 2 * Number(fields.page)
        return {
          lists: collection.slice(end - 2, end).map(id => video(id, { collect_status: 1 })),
          more: Number(end < collection.length),
        }
      },
      'vod/collect_action': async ({ fields }: SentRequest) => {
        // The server's list shrinks at once, but the answer waits for `arrive`. So the swipe to
        // the last loaded video asks for more while the removal is still unconfirmed.
        collection.splice(collection.indexOf(fields.id), 1)
        await new Promise<void>(resolve => {
          arrive = resolve
        })
        return { status: 0 }
      },
    },
    '/pages/short_video/short_video?type=5&id=1',
  )
  const rows = () => root.querySelectorAll('.rows i').length
  await tap(inCurrent('[alt=收藏]'))
  await swipeTo(1)
  arrive()
  await settle()
  // `rows()` is read again in each round, because swiping to the end makes the list longer.
  for (let at = 0; at < rows(); at++) await swipeTo(at)
  // All six videos are there, including number 1: a video that leaves the collection stays in the
  // open feed.
  expect(rows()).toBe(6)
  expect(collection).toEqual([2, 3, 4, 5, 6])
})

test('the sheet shows only comments on the current video, even if those on another one arrive later', async () => {
  // Holds the open requests by video id, so that the test can answer them in any order. Video 2 is
  // answered first, and the late comment on video 1 must not replace what the sheet shows.
  const answers: Record<string, (value: unknown) => void> = {}
  const { tap, inCurrent, swipeTo, text, settle } = await openFeed({
    'vod/comment': ({ fields }: SentRequest) =>
      new Promise(resolve => {
        answers[fields.id] = resolve
      }),
  })
  await tap(inCurrent('[alt=评论]'))
  await swipeTo(1)
  await tap(inCurrent('[alt=评论]'))
  answers[2]!({ lists: [comment(21, '说的是第二个')], more: 0 })
  await settle()
  answers[1]!({ lists: [comment(11, '说的是第一个')], more: 0 })
  await settle()
  expect(text()).toContain('说的是第二个')
  expect(text()).not.toContain('说的是第一个')
})

test('a reply is sent once and to the right comment, and what the user types meanwhile stays', async () => {
  const reply = held()
  const { tap, type, inCurrent, root, settle, sent, text } = await openFeed({
    'vod/comment': { lists: [comment(1, '甲', { reply_num: 1 }), comment(2, '乙')], more: 0 },
    // The replies to a comment fail to load, but the user can still write a reply.
    'vod/reply': { code: 0 },
    'vod/reply_action': reply.answer,
  })
  const send = () => {
    root.querySelector('form')!.dispatchEvent(new Event('submit'))
    return settle()
  }
  const field = () => root.querySelector<HTMLInputElement>('form input')!
  const answerTo = async (at: number) => {
    root.querySelectorAll<HTMLElement>('.answer')[at]!.click()
    await settle()
  }
  await tap(inCurrent('[alt=评论]'))
  await answerTo(0)
  expect(document.activeElement, 'one can type at once').toBe(field())
  await type('form input', '答甲')
  await send()
  // The first reply is still unanswered, so this second submit must send nothing.
  await send()
  await answerTo(1)
  await type('form input', '答乙')
  // The answer to the first reply arrives while the user is writing the second. It has to go below
  // comment 1 without emptying the field or changing whom the user replies to.
  reply.next({ result: comment(31, '答甲') })
  await settle()
  expect([field().value, field().placeholder]).toEqual(['答乙', '回复 @考友2：'])
  expect(root.querySelector('.replies')!.textContent).toMatch(/考友31答甲\d+年前/)
  expect(root.querySelector('.replies img[src="/face31.png"]')).not.toBeNull()
  // The video started with `comment_num` 0, so a reply counts among its comments.
  expect(text()).toContain('1条评伦')
  await send()
  // This time the reply fails, so its text stays in the field and can be sent again.
  reply.next({ code: 0 })
  await settle()
  expect([field().value, field().placeholder]).toEqual(['答乙', '回复 @考友2：'])
  expect(sent('reply_action').map(({ fields }) => [fields.comment_id, fields.content])).toEqual([
    [1, '答甲'],
    [2, '答乙'],
  ])
})

test('likes, favourites, comments and replies are sent for the right video or comment', async () => {
  const more = {
    topic: ['急救'],
    screen_status: 1,
    collect_status: 1,
    avatar: '/face.png',
    product_image: '/book.png',
  }
  // The four figures differ, so a number beside the wrong button would show.
  const figures = { ...more, like_num: 3, comment_num: 4, collect_num: 5, share_num: 6 }
  const { find, tap, type, inCurrent, root, settle, sent, swipeTo, toast } = await openFeed({
    'vod/index_play': { lists: [video(1), video(2, figures)], more: 0 },
    'vod/comment': ({ fields: { page } }: SentRequest) =>
      page === '1'
        ? { lists: [comment(1, '甲')], more: 1 }
        : { lists: [comment(2, '乙', { reply_num: 1 })], more: 0 },
    'vod/reply': { lists: [comment(21, '答乙')], more: 0 },
    'vod/like_action': { status: 1 },
    'vod/collect_action': { status: 0 },
    'vod/comment_action': { result: comment(3, '懂了') },
    'vod/comment_like': { status: 1 },
  })
  const send = async (text: string) => {
    await type('form input', text)
    root.querySelector('form')!.dispatchEvent(new Event('submit'))
    await settle()
  }
  await swipeTo(1)
  expect(find(inCurrent('.actions'))!.textContent).toMatch(/3\s*4\s*5\s*6/)
  expect(find(inCurrent('.facts'))!.textContent).toMatch(/视频2\s*急救/)
  for (const picture of ['/2.png', '/face.png', '/book.png'])
    expect(find(inCurrent(`img[src="${picture}"]`)), picture).toBeDefined()
  const player = find(inCurrent('video')) as HTMLVideoElement
  player.requestFullscreen = vi.fn(async () => {})
  await tap(inCurrent('.pill'))
  expect(player.requestFullscreen).toHaveBeenCalled()
  // Stands for the player having gone full screen. The property is set on `document` itself and
  // deleted below, which brings the browser's own one back for later tests.
  Object.defineProperty(document, 'fullscreenElement', { configurable: true, value: player })
  player.dispatchEvent(new Event('fullscreenchange'))
  await settle()
  Reflect.deleteProperty(document, 'fullscreenElement')
  expect(player.controls, 'without its panel, it needs some').toBe(true)
  for (const button of ['点赞', '收藏', '评论']) await tap(inCurrent(`[alt=${button}]`))
  // The like raises 3 to 4, and the collection drops from 5 to 4, because its answer has the
  // status 0. Comments stay at 4 and shares at 6.
  expect(find(inCurrent('.actions'))!.textContent, 'one like more, one collection less').toMatch(
    /4\s*4\s*4\s*6/,
  )
  await send('懂了')
  expect(toast()).toBe('评论成功')
  // The comment just sent has the id 3 and stands first in the list, so this first reply button
  // belongs to it.
  await tap('.answer')
  await send('补充')
  await tap('—— 展开更多评伦')
  for (const like of root.querySelectorAll<HTMLElement>('.list [alt=点赞]')) like.click()
  await tap('答乙')
  const liked = [...root.querySelectorAll('.list [aria-pressed=true]')]
  expect(liked.map(({ textContent }) => textContent!.trim())).toEqual(['1', '1', '1'])
  await send('对')
  const fieldsOf = (path: string) => sent(path).map(({ fields }) => fields)
  expect(fieldsOf('vod/like_action')).toEqual([{ id: 2 }])
  expect(fieldsOf('vod/collect_action')).toEqual([{ id: 2 }])
  expect(fieldsOf('vod/comment_action')).toEqual([{ id: 2, content: '懂了' }])
  // The likes were tapped from top to bottom, so the ids 3, 1, 2 also show the order: the new
  // comment first, then those of the two loaded pages.
  expect(fieldsOf('vod/comment_like')).toEqual([3, 1, 2].map(comment_id => ({ comment_id })))
  expect(fieldsOf('vod/reply')[0]!.comment_id).toBe('2')
  expect(fieldsOf('vod/reply_like')).toEqual([{ reply_id: 21 }])
  // An answer to a reply goes to the comment above it, here 2, and names the reply's author at the
  // start of the text.
  expect(fieldsOf('vod/reply_action')).toEqual([
    { comment_id: 3, content: '补充' },
    { comment_id: 2, content: '@考友21：对' },
  ])
})

test('a tap beside the field cancels a reply, but keeps a comment that was begun', async () => {
  const { tap, type, inCurrent, root } = await openFeed({
    'vod/comment': { lists: [comment(1, '甲')], more: 0 },
  })
  const field = () => root.querySelector<HTMLInputElement>('form input')!
  await tap(inCurrent('[alt=评论]'))
  await type('form input', '讲得真')
  await tap('.list')
  expect(field().value).toBe('讲得真')
  await tap('.answer')
  await type('form input', '答甲')
  // A reply in progress is dropped with its text, and the field turns back to comments on the
  // video. The comment begun above was kept after the same tap.
  await tap('.list')
  const comments = '积极参与和小伙伴们的讨论吧～'
  expect([field().value, field().placeholder]).toEqual(['', comments])
  await tap('.answer')
  // Closing the sheet must cancel the reply, too. Otherwise the next comment would go out as a
  // reply to comment 1.
  await tap('[aria-label=关闭]')
  await tap(inCurrent('[alt=评论]'))
  expect(field().placeholder).toBe(comments)
})

test('replies that fail to load show no error, and load when the comments are opened again', async () => {
  let isOffline = true
  const { tap, inCurrent, dialog, text, sent } = await openFeed({
    'vod/comment': { lists: [comment(1, '甲', { reply_num: 1 })], more: 0 },
    'vod/reply': () => (isOffline ? 'offline' : { lists: [comment(11, '答甲')] }),
  })
  await tap(inCurrent('[alt=评论]'))
  // The replies were requested as soon as the sheet opened. As they failed, there is neither an
  // error nor a button to show them.
  expect([sent('vod/reply').length, dialog(), text().includes('展开更多')]).toEqual([1, undefined, false])
  isOffline = false
  await tap('[aria-label=关闭]')
  await tap(inCurrent('[alt=评论]'))
  await tap('—— 展开更多评伦')
  // Opening the sheet again repeats the failed request for replies, while the comments already
  // loaded aren't requested a second time.
  expect([text().includes('答甲'), sent('vod/comment').length]).toEqual([true, 1])
  await tap('收起')
  expect(text()).not.toContain('答甲')
})

test('all replies can be read, though the server doesn’t say whether more follow', async () => {
  // The server hands out ten replies at a time, so page 1 ends with the tenth and page 2 brings
  // the last two. `more` is `null` on both and says nothing about what follows.
  const replies = Array.from({ length: 12 }, (_, i) => comment(11 + i, `答${i + 1}`))
  const { tap, inCurrent, text, find } = await openFeed({
    'vod/comment': { lists: [comment(1, '甲', { reply_num: '12' })], more: 0 },
    'vod/reply': ({ fields: { page } }: SentRequest) => ({
      lists: replies.slice(10 * page - 10, 10 * page),
      more: null,
    }),
  })
  await tap(inCurrent('[alt=评论]'))
  await tap('—— 展开更多评伦')
  expect(text()).not.toContain('答12')
  await tap('—— 展开更多评伦')
  // With all 12 replies shown, the button for more must be gone.
  expect([text().includes('答12'), find('—— 展开更多评伦')]).toEqual([true, undefined])
})

test('a followed teacher shows as followed on all their videos; a second tap changes nothing', async () => {
  const { inCurrent, root, settle, swipeTo, sent, toast } = await openFeed({
    'vod/follow_action': { status: '1' },
  })
  const badge = () => root.querySelector<HTMLElement>(inCurrent('[aria-label=关注]'))
  // Both clicks happen before the page can draw or the server can answer. So the badge is still
  // there for the second one, and the feed itself has to ignore it.
  badge()!.click()
  badge()!.click()
  await settle()
  expect([toast(), sent('follow_action').length]).toEqual(['关注成功', 1])
  // The next video has the same `user_id`, so its badge must vanish without a request of its own.
  await swipeTo(1)
  expect(badge()).toBeNull()
})
