/*
 * Runs the keepers from `keeperOf` against replaced versions of `fetch` that are slow, lose
 * requests, hang or refuse. A keeper sends each saved answer, lists in `unsaved()` what the server
 * hasn't confirmed, and merges this with the server's answers in `load`. `clearKeepers` plays the
 * end of the app: whatever a later keeper still knows must come from the device's storage.
 */
import { expect, test, vi } from 'vitest'
import type { CachedAnswers } from '@/modules/questions/questions'
import { endSession } from '@/request/session'
import { dialogs } from '@/runtime/feedback'
import { storage } from '@/runtime/storage'
import { held } from '../../../tests/held'
import { clearKeepers, keeperOf } from './answerKeeper'

/** Gives random numbers. For the same `seed` they are the same in each run, so that a failure can be repeated. */
function chance(seed: number) {
  // The state must never be 0, or all later numbers would be 0, so seeds start at 1. With seed 1,
  // the first state is 48271, and `next(10)` gives 1. The products stay far below 2^53, so they
  // are exact.
  let state = seed
  return (below: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}

/**
 * Simulates a server on a weak network: a request and its reply take up to 3 s each, and one time in ten, the request
 * or the reply gets lost.
 */
function slowServer(next: (below: number) => number) {
  // Each change replaces this object instead of altering it. A reply that `ask` has already read
  // therefore keeps the old answers while it is on its way.
  let kept: Record<string, unknown> = {}
  const wait = () => new Promise(resolve => setTimeout(resolve, next(3000)))
  // This runs twice per request, with a chance of 1 in 20 each time, which makes about one in ten
  // together.
  const lose = () => {
    if (next(20) === 0) throw new TypeError('Failed to fetch')
  }
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    const { exam_id, answer, chapter_id, ...figures } = JSON.parse(body)
    await wait()
    // A loss here leaves the server unchanged. A loss after the second wait comes too late: the
    // server has stored the answer, but the sender sees the same failure.
    lose()
    if (address.endsWith('_del')) kept = {}
    else kept = { ...kept, ...figures, [exam_id]: answer }
    await wait()
    lose()
    return new Response('{"code":1}')
  })
  // The answers are read halfway, so they may be outdated when they arrive. Unlike the requests
  // above, this one never gets lost.
  async function ask() {
    await wait()
    const lists = Object.keys(kept).length ? (kept as CachedAnswers) : undefined
    await wait()
    return { code: 1 as const, msg: '', data: { lists } }
  }
  return { kept: () => kept, ask }
}

test.each(['exam', 'practice'] as const)(
  'however late requests arrive or get lost, the server ends up with the last answers of the current attempt: %s',
  async kind => {
    vi.useFakeTimers()
    for (let seed = 1; seed <= 500; seed++) {
      // One generator drives both the delays and the user's actions, so a seed repeats the whole
      // run.
      const next = chance(seed)
      const { kept, ask } = slowServer(next)
      const keeper = keeperOf(kind, seed)
      let tapped: Record<string, unknown> = {}
      for (let i = 1; i <= 15; i++) {
        // Of ten values, 0 clears the set, 1 loads it, 2 and 3 send everything again, and 4 to 9
        // give an answer.
        const act = next(10)
        if (act === 0) {
          tapped = {}
          // The clock has to move while `clear` is pending, because simulated replies arrive only
          // as fake time passes.
          await Promise.all([keeper.clear(), vi.advanceTimersByTimeAsync(5000)])
        } else if (act === 1) keeper.load(ask)
        else if (act < 4) keeper.sendAll()
        else {
          // With only three questions, the same one is soon answered again while its earlier
          // request is still under way. The step number serves as the answer, so an outdated one
          // is recognisable.
          const exam_id = next(3)
          const figures = kind === 'exam' ? { exam_time: i } : undefined
          tapped = { ...tapped, ...figures, [exam_id]: `${i}` }
          keeper.save({ exam_id, answer: `${i}` }, figures)
        }
        await vi.advanceTimersByTimeAsync(next(1500))
      }
      // Answers that the server doesn't have yet are still on the device.
      expect({ ...(keeper.isClearing ? {} : kept()), ...keeper.unsaved() }).toEqual(tapped)
      for (let i = 0; i < 10; i++) {
        await vi.advanceTimersByTimeAsync(60_000)
        keeper.goOn()
      }
      // Now `unsaved()` isn't added: the server alone must have everything.
      expect(kept(), `seed ${seed}`).toEqual(tapped)
    }
  },
)

const loseAll = () => vi.fn(() => Promise.reject(new TypeError('Failed to fetch')))

test('200 answers given offline cause only 200 requests; later all answers arrive, a few at a time', async () => {
  vi.useFakeTimers()
  const tunnel = loseAll()
  vi.stubGlobal('fetch', tunnel)
  const keeper = keeperOf('exam', 'of a train')
  const tapped: Record<string, unknown> = {}
  for (let i = 1; i <= 200; i++) {
    Object.assign(tapped, { [i]: `${i}`, exam_time: i })
    keeper.save({ exam_id: i, answer: `${i}` }, { exam_time: i })
    await vi.advanceTimersByTimeAsync(1000)
  }
  // Sending all waiting answers again with each new one would take 1 + 2 + … + 200 = 20,100
  // requests.
  expect(tunnel).toHaveBeenCalledTimes(200)

  const { kept } = slowServer(chance(1))
  // `slowServer` has just replaced `fetch`. It must be kept here, before `line` takes its place
  // and counts the requests under way.
  const slow = fetch
  let underWay = 0
  let most = 0
  const line = vi.fn((...request: Parameters<typeof fetch>) => {
    most = Math.max(most, ++underWay)
    return slow(...request).finally(() => underWay--)
  })
  vi.stubGlobal('fetch', line)
  // The network is back, but loses one request in ten. If the last one gets lost, the next `online` event repeats it.
  for (let i = 0; i < 5; i++) {
    dispatchEvent(new Event('online'))
    await vi.advanceTimersByTimeAsync(200_000)
  }
  expect(kept()).toEqual(tapped)
  expect(keeper.unsaved()).toBeUndefined()
  // If one in ten is lost, 200 answers need about 222 requests, so 250 leaves some room.
  expect(line.mock.calls.length, 'one in ten is lost').toBeLessThan(250)
  expect([most > 1, most < 6]).toEqual([true, true])
})

test('leaving a set sends all waiting answers, unless the device is offline', async () => {
  const line = loseAll()
  vi.stubGlobal('fetch', line)
  const onLine = vi.spyOn(navigator, 'onLine', 'get')
  for (const [isOnline, tries] of [
    [true, 20],
    [false, 0],
  ] as const) {
    const keeper = keeperOf('exam', `left ${isOnline}`)
    for (let exam_id = 1; exam_id <= 20; exam_id++) {
      keeper.save({ exam_id, answer: 'A' })
      // Lets the failed request settle, so that the answer is waiting again before the next one is
      // given.
      await new Promise(resolve => setTimeout(resolve))
    }
    // Forgets the requests made by `save`, so that only those from `leave` count. They are checked
    // without waiting: `leave` must send them at once.
    line.mockClear()
    onLine.mockReturnValue(isOnline)
    keeper.leave()
    expect(line).toHaveBeenCalledTimes(tries)
  }
})

test('answers that get stuck on their way to the server don’t hold up the user’s other answers', async () => {
  const keeper = keeperOf('practice', 'on a weak line')
  async function give(from: number, to: number) {
    for (let exam_id = from; exam_id <= to; exam_id++) {
      keeper.save({ exam_id, answer: 'A' })
      await new Promise(resolve => setTimeout(resolve))
    }
  }
  vi.stubGlobal('fetch', loseAll())
  await give(1, 20)
  // These requests neither succeed nor fail, so answers 21 to 30 stay under way.
  vi.stubGlobal('fetch', () => new Promise(() => {}))
  await give(21, 30)
  const line = vi.fn(async () => new Response('{"code":1}'))
  vi.stubGlobal('fetch', line)
  await give(31, 31)
  // The 20 lost answers and the new one make 21. The ten stuck ones aren't sent a second time.
  await vi.waitFor(() => expect(line).toHaveBeenCalledTimes(21))
})

test('if the server never accepts one answer, the others still arrive, and the network dialog appears once per visit', async () => {
  let requests = 0
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    // This comes before the counter, so the loss of every third request concerns only the other
    // questions.
    if (JSON.parse(body).exam_id === 1) return new Response('<h1>502 Bad Gateway</h1>')
    if (++requests % 3 === 0) throw new TypeError('Failed to fetch')
    return new Response('{"code":1}')
  })
  dialogs.length = 0
  const keeper = keeperOf('practice', 'with one that is refused')
  let timesRead = 0
  async function give(from: number, to: number) {
    for (let exam_id = from; exam_id <= to; exam_id++) {
      keeper.save({ exam_id, answer: 'A' })
      await new Promise(resolve => setTimeout(resolve))
      timesRead += dialogs.length
      // Closes the dialog. Left open, it would be counted again after each further answer.
      dialogs[0]?.answer('ok')
    }
  }
  await give(1, 20)
  expect([Object.keys(keeper.unsaved()!).length < 4, timesRead]).toEqual([true, 1])
  // Loading again without `leave` is still the same visit, so the dialog must not come back. After
  // `leave`, it may appear once more.
  await keeper.load(told({ 2: 'A' }))
  await give(21, 40)
  expect(timesRead, 'the set is still open').toBe(1)
  keeper.leave()
  await keeper.load(told({ 2: 'A' }))
  await give(41, 60)
  expect(timesRead).toBe(2)
})

const told = (lists: Record<string, string | number> | null) => async () => ({
  code: 1 as const,
  msg: '',
  data: { lists: lists ?? undefined },
})

/** Loads a set for which the server has the answers `kept`, answers question 1 without a network, and ends the app. */
async function lose(
  set: number,
  kept: Record<string, string | number> | null,
  figures?: { exam_time: number },
) {
  vi.stubGlobal('fetch', loseAll())
  const keeper = keeperOf('exam', set)
  // Loading first tells the keeper what the server had before the unsent answer. Later, this shows
  // whether somebody else has changed it.
  await keeper.load(told(kept))
  for (const answer of ['B', 'C']) keeper.save({ exam_id: 1, answer }, figures)
  await vi.waitFor(() => expect(keeper.unsaved()).toBeDefined())
  clearKeepers()
}

// The device last saw 'A', then gave 'B' and 'C'. If the server has 'A' or 'B', 'C' is newer and
// wins; 'D' can only come from elsewhere and stays. Where both have an `exam_time`, 30 from the
// server prevails over 20.
test.each([
  ['the same as before', { 1: 'A', 2: 'A' }, { 1: 'C', 2: 'A', exam_time: 20 }],
  ['an earlier one that did arrive', { 1: 'B', 2: 'A', exam_time: 20 }, { 1: 'C', 2: 'A', exam_time: 20 }],
  ['a newer one from another phone', { 1: 'D', 2: 'A', exam_time: 30 }, { 1: 'D', 2: 'A', exam_time: 30 }],
  [
    'another question from another phone',
    { 1: 'A', 2: 'B', exam_time: 30 },
    { 1: 'C', 2: 'B', exam_time: 30 },
  ],
  ['nothing, as the exam was begun anew elsewhere', null, null],
])(
  'an unsent answer comes back unless the server has a newer one; the server has %s',
  async (_, kept, expected) => {
    await lose(1, { 1: 'A', 2: 'A' }, { exam_time: 20 })
    await lose(2, null)
    expect(await keeperOf('exam', 1).load(told(kept))).toEqual(expected)
    // This set had no answers on the server from the start, so their absence doesn't mean a new
    // beginning, and 'C' is kept.
    expect(await keeperOf('exam', 2).load(told(null)), 'that of another set').toEqual({ 1: 'C' })
  },
)

test('an answer that is given while the earlier ones are loaded again stays, and so does its next change', async () => {
  const keeper = keeperOf('exam', 1)
  await keeper.load(told({ 1: 'A' }))
  const late = held<Awaited<ReturnType<ReturnType<typeof told>>>>()
  const loaded = keeper.load(late.answer)
  vi.stubGlobal('fetch', async () => new Response('{"code":1}'))
  keeper.save({ exam_id: 1, answer: 'C' })
  await vi.waitFor(() => expect(keeper.unsaved()).toBeUndefined())
  // Only now does the reply arrive, with 'A' from before the change, although 'C' has been
  // confirmed meanwhile.
  late.next(await told({ 1: 'A' })())
  expect(await loaded).toEqual({ 1: 'C' })
  vi.stubGlobal('fetch', loseAll())
  keeper.save({ exam_id: 1, answer: 'B' })
  expect(await keeper.load(told({ 1: 'C' }))).toEqual({ 1: 'B' })
})

test.each([
  [20, { 1: 'C' }],
  [40, null],
])('unsent answers are restored for 30 days: after %i days', async (days, expected) => {
  await lose(1, null)
  vi.setSystemTime(Date.now() + days * 24 * 3600_000)
  expect(await keeperOf('exam', 1).load(told(null))).toEqual(expected)
})

test('if the server refuses to send the answers that it has, those on the device stay', async () => {
  await lose(1, { 1: 'A', 2: 'A' })
  const refuse = async () => ({ code: 0 as const, msg: '', data: [] })
  // A refusal must not be taken for an exam begun anew, which would discard 'C'. The second load
  // proves that it is still there.
  expect(await keeperOf('exam', 1).load(refuse)).toEqual({ 1: 'C' })
  expect(await keeperOf('exam', 1).load(told({ 1: 'A', 2: 'A' }))).toEqual({ 1: 'C', 2: 'A' })
})

test('once another user has signed in, unsaved answers of the former user are neither stored on the device nor sent', async () => {
  storage.set('user', { token: 'a', id: 1 })
  // Will hold the function that makes the pending request fail, so that the failure can come after
  // the change of user.
  let lose = () => {}
  const line = vi.fn(() => new Promise((_, reject) => (lose = () => reject(new TypeError()))))
  vi.stubGlobal('fetch', line)
  const keeper = keeperOf('practice', 1)
  keeper.save({ exam_id: 1, answer: 'A' })
  const left = () => storage.get('unsavedAnswers')
  endSession()
  expect(left(), 'for who comes back').toBeDefined()
  storage.clear()
  storage.set('user', { token: 'b', id: 2 })
  // The former user's request fails only now. Storing its answer again would put it among the new
  // user's data.
  lose()
  await new Promise(resolve => setTimeout(resolve))
  expect(keeper.unsaved()).toBeDefined()
  keeper.leave()
  // The one call is the request from `save`; `leave` must add none, as it would carry the new
  // user's session.
  expect(line).toHaveBeenCalledOnce()
  expect(left()).toBeUndefined()
  expect(await keeperOf('practice', 1).load(told(null))).toBeNull()
})
