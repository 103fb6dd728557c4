/*
 * Drives `usePagedList` with loaders whose answers the tests can delay, reorder or fail. Loaders
 * get a page number, counted from 1, and a request function; an answer of undefined means that the
 * page didn't load. Most of the cases concern what overlaps: resets, renewals, further pages and
 * deletions that shift rows between pages. `serverWith` plays a server whose rows move up after a
 * deletion, and `longList` one with many pages and slow answers. With fake timers, calls of the
 * list aren't awaited before the clock moves, as they would never finish.
 */
import { expect, test, vi } from 'vitest'
import { toRaw } from 'vue'
import { $http, $quiet, type Http } from '@/request/api'
import { held } from '../../../tests/held'
import { type PageOfList, pageByLength, pageOf, usePagedList } from './usePagedList'

test('a reset drops late answers to earlier requests, and after a failed reset the next try loads page 1', async () => {
  const late = held<PageOfList<string>>()
  const asked: number[] = []
  const list = usePagedList<string>(page => {
    asked.push(page)
    return late.answer()
  })
  // Answers the request that was sent at this place, counted from 0, then gives the list a turn to
  // take the answer in.
  const answer = async (place: number, page: PageOfList<string>) => {
    late.waiting[place]!(page)
    await Promise.resolve()
  }

  list.next()
  list.next()
  expect(asked, 'one request at a time').toEqual([1])
  list.reset()
  // The answers come in reverse order. If the older one counted, its `last: true` would also turn
  // the state from 'idle' to 'end'.
  await answer(1, { items: ['new'], last: false })
  await answer(0, { items: ['late'], last: true })
  expect([list.items.value, list.state.value]).toEqual([['new'], 'idle'])

  // With `keep`, the old rows stay visible while page 1 loads again, and they survive a failure.
  // The answer after that replaces them instead of adding to them.
  list.reset({ keep: true })
  await answer(2, undefined)
  expect([list.items.value, list.state.value]).toEqual([['new'], 'failed'])
  list.next()
  await answer(3, { items: ['newer'], last: true })
  expect([list.items.value, list.state.value]).toEqual([['newer'], 'end'])
  list.next()
  expect(asked).toEqual([1, 1, 1, 1])

  // Asks for the page after the last one although the list has ended. If that fails, the state
  // goes back to 'end', not to 'failed'.
  list.lookFurther()
  await answer(4, undefined)
  expect([asked.at(-1), list.state.value], 'nothing more known than before').toEqual([2, 'end'])

  list.reset()
  expect(list.items.value, 'nothing of before while the new rows are on their way').toEqual([])
})

test('an error in the loader counts as a failed request, and an empty page ends the list even if the server announced more', async () => {
  // Keeps the expected error out of the test's output and counts it: the list must report it once.
  const error = vi.spyOn(console, 'error').mockImplementation(() => {})
  const answers: (() => PageOfList<string>)[] = [
    () => ({ items: ['a'], last: false }),
    () => {
      throw new TypeError('lists is null')
    },
    () => ({ items: [], last: false }),
    () => ({ items: ['b'], last: true }),
  ]
  const asked: number[] = []
  const list = usePagedList<string>(page => {
    asked.push(page)
    // This loader isn't async, so its error is thrown straight into the list instead of arriving
    // as a rejected promise. The cast lets it return plain pages too.
    return answers[asked.length - 1]!() as unknown as Promise<PageOfList<string>>
  })
  await list.next()
  await list.next()
  expect([list.items.value, list.state.value, error.mock.calls.length]).toEqual([['a'], 'failed', 1])
  await list.next()
  await list.next()
  expect([asked, list.state.value]).toEqual([[1, 2, 2], 'end'])
  // The empty page didn't count as loaded, so page 2 is asked for once more, and now its row is
  // added.
  await list.lookFurther()
  expect([asked.at(-1), list.items.value]).toEqual([2, ['a', 'b']])
})

test('a list marked `aside` shows no message if loading fails, unless the user has asked for the rows', async () => {
  const asked: boolean[] = []
  let isLost = true
  const list = usePagedList<string>(
    async (_, request) => {
      asked.push(request === $quiet)
      return isLost ? undefined : { items: ['a'], last: false }
    },
    { aside: true },
  )
  await list.next()
  await list.next($http)
  isLost = false
  await list.next($http)
  await list.next()
  // `splice(0)` also empties the array, so the next check sees just the requests made after this
  // one. The last `true` shows that passing `$http` once doesn't make later calls loud.
  expect(asked.splice(0), 'again after a failure').toEqual([true, false, false, true])
  isLost = true
  // A reset without an argument still counts as asked for by the user: it doesn't use `$quiet`.
  // Its failure leaves both rows in place.
  await list.reset({ keep: true })
  expect([asked, list.items.value]).toEqual([[false], ['a', 'a']])
  isLost = false
  await list.reset()
  isLost = true
  // Unlike a reset with `keep`, `change` doesn't hold on to the old rows, so a failure leaves the
  // list empty.
  await list.change()
  expect([list.items.value, list.state.value], 'other rows').toEqual([[], 'failed'])
})

test('a list keeps the `info` of its first page while more pages load; a renewal brings a new one', async () => {
  let answers = 0
  const list = usePagedList<object, string>(async page => ({
    // The first two rows share an id, as rows of different kinds may. The last two have no id and the same content.
    items: [{ id: 1, kind: 'a' }, { id: 1, kind: 'b' }, { money: 5 }, { money: 5 }],
    last: page === 2,
    info: `${page} of answer ${++answers}`,
  }))
  await list.next()
  await list.next()
  expect(list.info.value).toBe('1 of answer 1')
  // `structuredClone` can't copy Vue's proxies, so the array and each row are unwrapped first. A
  // copy is needed because a renewal may write into the same row objects.
  const rows = structuredClone(toRaw(list.items.value).map(toRaw))
  await list.renew()
  // The renewal loads both pages again, as answers 3 and 4, and the `info` comes from its page 1.
  expect(list.info.value).toBe('1 of answer 3')
  expect(list.items.value).toEqual(rows)
  expect(new Set(list.items.value).size, 'objects, which are the keys of the rows').toBe(8)
})

test('if the server’s answer to an earlier request comes after a reset, its rows and `info` are dropped', async () => {
  const answers: ((total: number) => void)[] = []
  const list = usePagedList<string, number>(
    () => new Promise(resolve => answers.push(info => resolve({ items: [`of ${info}`], last: true, info }))),
  )
  const first = list.reset()
  const second = list.reset()
  // The second request is answered first, so the first answer arrives when the list already has
  // newer rows.
  answers[1]!(2)
  await second
  answers[0]!(1)
  await first
  expect([list.info.value, list.items.value]).toEqual([2, ['of 2']])
})

test('a row deleted while the list begins anew doesn’t come back with the answer; other rows stay', async () => {
  const rows = [1, 2, 3].map(id => ({ id }))
  const list = usePagedList(async () => ({ items: rows, last: true }))
  await list.next()
  const again = list.reset({ keep: true })
  list.shrink(Promise.resolve(), 2)
  // The reset is already under way, and its answer still contains row 1, as if the server had read
  // its rows before the deletion.
  list.drop(rows[0]!)
  await again
  expect(list.items.value.map(({ id }) => id)).toEqual([2, 3])
})

const size = 3

/** A list on a server. `drop` deletes a row there, so the rows after it move up, maybe to an earlier page. */
function serverWith(count: number) {
  let rows = Array.from({ length: count }, (_, id) => ({ id }))
  const read = (page: number) => ({
    items: rows.slice(size * (page - 1), size * page),
    last: size * page >= rows.length,
  })
  // Builds a new array, so pages that were read earlier keep their rows, like answers already
  // sent.
  const drop = (id: number) => {
    rows = rows.filter(row => row.id !== id)
  }
  return { read, drop }
}

test.each([
  ['before the next page is requested', 'before'],
  ['before the server has read the next page', 'early'],
  ['after the server has read the next page', 'late'],
])('no row is skipped or doubled when others are deleted %s', async (_, when) => {
  // Example for `[1]`: rows 0 to 5 are loaded, then row 6 moves up to the end of page 2. Asking
  // just for page 3 would bring 7, 8 and 9 and skip 6. With four rows gone, 6 even moves to page
  // 1.
  for (const gone of [[1], [0, 2], [0, 1, 2, 3]]) {
    const server = serverWith(11)
    const leave = () => {
      for (const id of gone) {
        server.drop(id)
        list.shrink(Promise.resolve())
        // Row 2 leaves the server but isn't dropped from the list, so it has to stay visible. The
        // expected ids below therefore include it.
        if (id !== 2) list.drop({ id })
      }
    }
    let during: typeof leave | undefined
    const list = usePagedList(async page => {
      const act = during
      // Cleared before it is called, so the deletions happen during one request and not again when
      // the list loads further pages.
      during = undefined
      if (when === 'early') act?.()
      const answer = server.read(page)
      if (when === 'late') act?.()
      return answer
    })
    await list.next()
    await list.next()
    if (when === 'before') leave()
    else during = leave
    while (list.state.value !== 'end') await list.next()
    // Sorted because rows that moved to an earlier page may be added out of order. A doubled row
    // would still show up as a repeated id.
    const ids = list.items.value.map(({ id }) => id).sort((a, b) => a - b)
    expect(ids).toEqual(
      Array.from({ length: 11 }, (_, id) => id).filter(id => id === 2 || !gone.includes(id)),
    )
  }
})

test.each([
  ['before the next page is requested', false],
  ['while the next page is loading', true],
])('if a row is deleted %s, further pages wait for that; no other row is missing', async (_, overtakes) => {
  const server = serverWith(11)
  const asked: number[] = []
  const list = usePagedList(async page => {
    asked.push(page)
    return server.read(page)
  })
  await list.next()
  const overtaking = overtakes ? list.next() : undefined
  // A promise runs its function at once, so `answer` is already the real resolver when `shrink`
  // returns.
  let answer = () => {}
  list.shrink(new Promise<void>(resolve => (answer = resolve)))
  server.drop(1)
  await overtaking
  const before = asked.length
  // The deletion is still unanswered, so this call must not ask for a page yet: the list can't
  // know whether the server's rows have moved.
  const next = list.next()
  await Promise.resolve()
  expect(asked).toHaveLength(before)
  answer()
  await next
  while (list.state.value !== 'end') await list.next()
  const ids = list.items.value.map(({ id }) => id).sort((a, b) => a - b)
  // Row 1 is included: `shrink` just announces that the server's list gets shorter, and the test
  // never calls `drop` on the list.
  expect(ids).toEqual([0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
})

test('no row is skipped when another one is deleted while the list begins anew', async () => {
  const server = serverWith(7)
  let during: (() => void) | undefined
  const list = usePagedList(async page => {
    // Read before the deletion runs, so the answer still holds rows 0, 1 and 2, while row 3 has
    // moved to page 1. Page 2 now begins with row 4, and 3 would be skipped if the list didn't
    // look back.
    const answer = server.read(page)
    await during?.()
    during = undefined
    return answer
  })
  await list.next()
  list.shrink(
    new Promise<void>(answered => {
      // The deletion is answered from within the loader. A reset that waited for this answer
      // before loading page 1 would never finish.
      during = () => {
        server.drop(0)
        answered()
      }
    }),
  )
  await list.reset()
  list.drop({ id: 0 })
  while (list.state.value !== 'end') await list.next()
  expect(list.items.value.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6])
})

test('renewing a list keeps all its pages and row objects, and changes nothing if one page doesn’t load', async () => {
  const rows = Array.from({ length: 7 }, (_, id): { id: number; likes: number; badge?: string } => ({
    id,
    likes: 0,
    badge: '新',
  }))
  let isLost = false
  // Each answer is a fresh copy, as from a real server. So if a row object is the same after a
  // renewal, the list itself has kept it.
  const list = usePagedList(async page =>
    isLost && page === 2
      ? undefined
      : { items: structuredClone(rows.slice(3 * page - 3, 3 * page)), last: 3 * page >= rows.length },
  )
  await list.next()
  await list.next()
  const before = list.items.value
  rows.unshift({ id: 9, likes: 0 })
  // After the `unshift`, place 2 holds the row with id 1. Its new version has more likes and no
  // badge.
  rows[2] = { id: 1, likes: 5 }
  isLost = true
  await list.renew()
  expect([list.items.value, list.state.value]).toEqual([before, 'idle'])
  isLost = false
  await list.renew()
  // Two pages were loaded, so two are renewed: with row 9 in front, they end at row 4, and row 5
  // has moved to page 3.
  expect(list.items.value.map(({ id, likes }) => [id, likes])).toEqual([
    [9, 0],
    [0, 0],
    [1, 5],
    [2, 0],
    [3, 0],
    [4, 0],
  ])
  expect(list.items.value[1]).toBe(before[0])
  expect(list.items.value[2], 'with its new figures').toBe(before[1])
  // The old object has taken over the new likes and lost the badge that the new answer doesn't
  // contain.
  expect(before[1]).toEqual({ id: 1, likes: 5 })
  await list.next()
  expect([list.items.value.length, list.state.value]).toEqual([8, 'end'])
})

test('a renewal doesn’t disturb a first page that is still loading, and after a failed renewal no row is skipped', async () => {
  const server = serverWith(11)
  let isLost = false
  const list = usePagedList(async page => (isLost ? undefined : server.read(page)))
  const first = list.next()
  // Page 1 is still on its way here. The renewal must neither discard its answer nor leave the
  // list unstarted.
  await list.renew()
  await first
  expect([list.started.value, list.state.value]).toEqual([true, 'idle'])
  await list.next()
  server.drop(0)
  list.shrink(Promise.resolve())
  list.drop({ id: 0 })
  await Promise.resolve()
  isLost = true
  // Fails after the deletion has moved row 6 to page 2. The list must still remember that its
  // pages have shifted, or 6 would be missing below.
  await list.renew()
  isLost = false
  while (list.state.value !== 'end') await list.next()
  expect(list.items.value.map(({ id }) => id)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9, 10])
})

test('a row counts as deleted once the list is reloaded without it, up to a row behind it or to its end', async () => {
  const server = serverWith(11)
  const list = usePagedList(async page => server.read(page))
  // Announces a deletion, which the server carries out unless `wasDeleted` is false, then reloads
  // page 1 and asks whether the row is gone.
  const isGone = async (id: number, wasDeleted = true) => {
    list.shrink(Promise.resolve())
    if (wasDeleted) server.drop(id)
    await list.reset({ keep: true })
    return list.lacks({ id })
  }
  await list.next()
  expect(await isGone(1, false)).toBe(false)
  expect(await isGone(1)).toBe(true)
  // The list holds 0, 2 and 3, so no known row stood behind 3. After the reload it holds 0, 2 and
  // 4, which doesn't prove that 3 is gone.
  expect(await isGone(list.items.value.at(-1)!.id), 'it may stand on the next page').toBe(false)
  while (list.state.value !== 'end') await list.next()
  await list.renew()
  expect(list.lacks({ id: 1 })).toBe(true)
})

/** A list of 63 pages, 60 of which are already loaded. Each later answer takes as many ms as `delayOf` returns. */
async function longList(delayOf: (page: number, request: Http) => number) {
  const server = { rows: Array.from({ length: 63 * size }, (_, id) => ({ id, likes: 0 })), lost: 0 }
  let isSlow = false
  let waiting = 0
  let most = 0
  const list = usePagedList(async (page, request) => {
    // Copied before the delay: an answer shows the rows as they were when its request was sent,
    // whatever the test changes meanwhile.
    const items = structuredClone(server.rows.slice(size * (page - 1), size * page))
    const last = size * page >= server.rows.length
    // Counts the requests that are open at the same time and keeps the highest number.
    most = Math.max(most, ++waiting)
    if (isSlow) await new Promise(resolve => setTimeout(resolve, delayOf(page, request)))
    waiting--
    // Looked up after the delay, so a test can still make a page fail while it is loading. Pages
    // begin at 1, so 0 loses none.
    return server.lost === page ? undefined : { items, last }
  })
  for (let page = 0; page < 60; page++) await list.next()
  isSlow = true
  const ids = () => list.items.value.map(({ id }) => id)
  const idsOf = (pages: number) => server.rows.slice(0, size * pages).map(({ id }) => id)
  return { server, list, ids, idsOf, mostAtOnce: () => most }
}

test('a long list loads its next page even while 60 pages are renewed, which takes two seconds at most', async () => {
  vi.useFakeTimers()
  const { server, list, ids, idsOf, mostAtOnce } = await longList(() => 150)
  server.rows = server.rows.map(row => ({ ...row, likes: 1 }))
  const opened = list.items.value[100]
  list.renew()
  list.next()
  await vi.advanceTimersByTimeAsync(150)
  // Page 61 is shown as soon as its own answer is there, long before the renewal is through.
  expect([ids(), list.state.value]).toEqual([idsOf(61), 'idle'])
  // Two seconds have room for 13 rounds of 150 ms. Four requests at a time would renew 52 pages at
  // most, so 60 pages need at least five, and the limit below is six.
  await vi.advanceTimersByTimeAsync(1850)
  expect([ids(), list.state.value]).toEqual([idsOf(61), 'idle'])
  expect(list.items.value.every(({ likes }) => likes)).toBe(true)
  expect(list.items.value[100]).toBe(opened)
  expect(mostAtOnce(), 'connections of a browser to one host').toBeLessThanOrEqual(6)
})

test.each([
  ['early', 50],
  ['with the others', 2000],
  ['after all others', 60_000],
])('no row is lost if renewed pages come in any order and the next page comes %s', async (_, delay) => {
  vi.useFakeTimers()
  // Spreads the renewed pages over five delays: page 5 takes 100 ms, page 3 190, page 1 280, page
  // 4 370 and page 2 460. The next page isn't requested with `$quiet` and takes `delay` instead.
  const { server, list, ids, idsOf } = await longList((page, request) =>
    request === $quiet ? 100 + ((page * 7) % 5) * 90 : delay,
  )
  // Two of the loaded rows leave the server's list. The app knows only of the one that the user has deleted.
  server.rows.splice(4, 2)
  list.shrink(Promise.resolve())
  list.drop({ id: 4, likes: 0 })
  // Moves the clock by nothing, but lets the settled deletion reach the list before the renewal
  // starts.
  await vi.advanceTimersByTimeAsync(0)
  list.renew()
  list.next()
  await vi.runAllTimersAsync()
  while (list.state.value !== 'end') {
    list.next()
    await vi.runAllTimersAsync()
  }
  // 187 rows are left, so page 63 still exists, with a single row. The order is compared too.
  expect(ids()).toEqual(idsOf(63))
})

test('if a page of a long list can’t be loaded again, all old rows stay, with those that came meanwhile', async () => {
  vi.useFakeTimers()
  const { server, list, ids, idsOf } = await longList(() => 150)
  const before = idsOf(61)
  // Page 7 fails during the renewal, so none of the renewed pages may be used.
  server.lost = 7
  list.renew()
  list.next()
  await vi.advanceTimersByTimeAsync(150)
  // Pages that are read from now on are shifted by one row. Mixing them with the old ones would
  // lose or double rows, so even row 0 stays in the list.
  server.rows.splice(0, 1)
  await vi.runAllTimersAsync()
  expect([ids(), list.state.value]).toEqual([before, 'idle'])
})

test('a list that has become shorter on the server ends there, even if a later page was being loaded', async () => {
  vi.useFakeTimers()
  const { server, list, ids, idsOf } = await longList((_, request) => (request === $quiet ? 150 : 5000))
  // Asks for page 61 while the server still has its rows. The answer takes five seconds and comes
  // long after the renewal.
  list.next()
  server.rows.splice(20)
  // The request for page 9 fails. This doesn't matter, as the list now has only seven pages.
  server.lost = 9
  const renewal = list.renew()
  await vi.advanceTimersByTimeAsync(2000)
  await renewal
  expect([ids(), list.state.value]).toEqual([idsOf(7), 'end'])
  // Now page 61 arrives with three rows that the server no longer has. They must not be added
  // behind the new end.
  await vi.runAllTimersAsync()
  expect([ids(), list.state.value]).toEqual([idsOf(7), 'end'])
})

test('if the user reloads a list during an update in the background, only the reloaded rows are shown', async () => {
  vi.useFakeTimers()
  const { server, list, ids, idsOf } = await longList(() => 150)
  list.renew()
  // By now the first renewed pages have come and others are still loading, so the reset interrupts
  // a renewal that is half done.
  await vi.advanceTimersByTimeAsync(200)
  const others = [{ id: 1000, likes: 0 }]
  server.rows = others
  list.reset()
  await vi.runAllTimersAsync()
  expect([ids(), list.state.value]).toEqual([idsOf(1), 'end'])
})

test.each([
  ['before', 50],
  ['after', 500],
])(
  'if one of two requests for new rows fails %s the other has loaded them, the list still shows them',
  async (_, delay) => {
    vi.useFakeTimers()
    let rows = ['old']
    const list = usePagedList<string>(async (_, request) => {
      const items = rows
      // The first load answers without a timer, so it can be awaited although the clock stands
      // still.
      if (items[0] === 'old') return { items, last: true }
      await new Promise(resolve => setTimeout(resolve, request === $quiet ? 150 : delay))
      return request === $quiet ? { items, last: true } : undefined
    })
    await list.next()
    rows = ['new']
    // This request fails after `delay`, while the quiet one of the renewal brings the new row
    // after 150 ms. At 50 ms the failure comes first, at 500 ms last; neither may hide the row.
    list.change()
    list.renew()
    await vi.runAllTimersAsync()
    expect([list.items.value, list.started.value, list.state.value]).toEqual([['new'], true, 'end'])
  },
)

test.each<[string, (rows: string[], more: number) => PageOfList<string>]>([
  [
    'the server says that there are more',
    (lists, more) => pageOf({ code: 1, msg: '', data: { lists, more } }),
  ],
  ['its pages are full', rows => pageByLength(rows)],
])('a list loads further pages as long as %s', async (_, pageIn) => {
  // Both ways of finding the end must stop at page 3: there `more` is 3 - 3 = 0, and 3 rows are
  // fewer than a full page of 10.
  const sizes = [10, 10, 3]
  const list = usePagedList<string>(async page =>
    pageIn(
      Array.from({ length: sizes[page - 1]! }, (_, i) => `${page}-${i}`),
      3 - page,
    ),
  )
  // The fourth call comes after the end and adds nothing: 10 + 10 + 3 = 23 rows.
  for (let i = 0; i < 4; i++) await list.next()
  expect([list.items.value.length, list.state.value]).toEqual([23, 'end'])
})
