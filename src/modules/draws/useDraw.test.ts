/*
 * Drives `useDraw` without a page through two draws for each kind of answer, and checks where the
 * wheel lands, what `done` receives and that the next draw is free to begin.
 */
import { expect, test, vi } from 'vitest'
import { ref } from 'vue'
import type { ServerAnswer } from '@/request/api'
import { useDraw } from './useDraw'

type Result = { id: string | number }
const success = (id: string | number): ServerAnswer<Result> => ({ code: 1, msg: '', data: { id } })

// The id is sent as the text '12', but `done` is expected to get the number 12, so `recordOf` must
// have converted it on the way. The last column is empty where `done` isn't called.
test.each<[string, ServerAnswer<Result>, number | undefined, unknown[]]>([
  ['a prize', success('12'), 1, [{ id: 12 }, { id: 12, name: '乙' }]],
  ['a prize that is not on show', success(99), undefined, [{ id: 99 }, undefined]],
  ['a refusal', { code: 0, msg: '', data: null }, undefined, []],
  ['a dead network', undefined, undefined, []],
])('after %s, the draw ends and the next one can begin', async (_, answer, landing, ended) => {
  const done = vi.fn()
  const post = vi.fn(async () => answer)
  const prizes = ref([
    { id: 11, name: '甲' },
    { id: 12, name: '乙' },
  ])
  const draw = useDraw<{ id: number; name: string }, Result>({ prizes, post, prizeId: ({ id }) => id, done })
  for (let i = 1; i <= 2; i++) {
    // The first call marks the draw as busy before it waits for anything, so the second returns at
    // once and `post` runs once per round.
    draw.start()
    await draw.start()
    await Promise.resolve()
    await vi.waitFor(() => expect(draw.landing).toBe(landing))
    expect(post).toHaveBeenCalledTimes(i)
    if (landing !== undefined) {
      expect(draw.busy).toBe(true)
      expect(done).toHaveBeenCalledTimes(i - 1)
      await draw.rested()
    }
    await vi.waitFor(() => expect(draw.busy).toBe(false))
    expect(draw.landing, 'free to turn to the same prize again').toBeUndefined()
    expect(done.mock.calls.at(-1) ?? []).toEqual(ended)
  }
})
