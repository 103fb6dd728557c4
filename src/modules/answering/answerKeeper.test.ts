import { expect, test, vi } from 'vitest'
import { keeperOf } from './answerKeeper'

/** Chance that repeats itself. */
function chance(seed: number) {
  let state = seed
  return (below: number) => {
    state = (state * 48_271) % 2_147_483_647
    return state % below
  }
}

/** Each request takes up to 3 s there and back, and one in ten is lost on either way. */
function slowServer(next: (below: number) => number) {
  let kept: Record<string, unknown> = {}
  const wait = () => new Promise(resolve => setTimeout(resolve, next(3000)))
  const lose = () => {
    if (next(20) === 0) throw new TypeError('Failed to fetch')
  }
  vi.stubGlobal('fetch', async (address: string, { body }: { body: string }) => {
    const { exam_id, answer, chapter_id, ...figures } = JSON.parse(body)
    await wait()
    lose()
    if (address.endsWith('_del')) kept = {}
    else kept = { ...kept, ...figures, [exam_id]: answer }
    await wait()
    lose()
    return new Response('{"code":1}')
  })
  return () => kept
}

test.each(['exam', 'practice'] as const)(
  'whatever comes late or gets lost, a set kept for %s holds what was answered last, and nothing of an attempt before',
  async kind => {
    vi.useFakeTimers()
    for (let seed = 1; seed <= 500; seed++) {
      const next = chance(seed)
      const kept = slowServer(next)
      const keeper = keeperOf(kind, seed)
      let tapped: Record<string, unknown> = {}
      for (let i = 1; i <= 15; i++) {
        const act = next(10)
        if (act === 0) {
          tapped = {}
          await Promise.all([keeper.clear(), vi.advanceTimersByTimeAsync(5000)])
        } else if (act < 4) keeper.sendAll({ atOnce: true })
        else {
          const exam_id = next(3)
          const figures = kind === 'exam' ? { exam_time: i } : undefined
          tapped = { ...tapped, ...figures, [exam_id]: `${i}` }
          keeper.save({ exam_id, answer: `${i}` }, figures)
        }
        await vi.advanceTimersByTimeAsync(next(1500))
      }
      // Where the server doesn't know it yet, the device does.
      expect({ ...(keeper.isClearing ? {} : kept()), ...keeper.unsaved() }).toEqual(tapped)
      for (let i = 0; i < 10; i++) {
        await vi.advanceTimersByTimeAsync(60_000)
        keeper.sendAll()
      }
      expect(kept(), `seed ${seed}`).toEqual(tapped)
    }
  },
)
