/*
 * Runs `startToday` on the home page with answers that must not lead to a practice, and checks
 * that its callback stays uncalled.
 */
import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { emptyPages, openPage } from '../../../tests/openPage'
import { startToday } from './startToday'

test.each([
  ['the server refuses', { code: 0, msg: '请稍后再试' }],
  ['the network is dead', 'offline'],
  [
    'the user has gone on before the answer',
    () => {
      // The page on top changes while the answer is under way, so status 1, which alone would open
      // today's questions, has no effect.
      push('/pages/me/medal')
      return { status: 1 }
    },
  ],
])('no practice opens when %s', async (_, answer) => {
  await openPage('/pages/index/index', { pages: emptyPages, answers: { 'every/basic': answer } })
  const open = vi.fn()
  await startToday(open)
  expect(open).not.toHaveBeenCalled()
})
