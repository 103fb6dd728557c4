import { expect, test, vi } from 'vitest'
import { emptyPages, openPage } from '../../../tests/openPage'
import { startToday } from './startToday'

test.each([{ code: 0, msg: '请稍后再试' }, 'offline'])(
  'no practice opens before the server has told which: %j',
  async answer => {
    await openPage('/pages/index/index', { pages: emptyPages, answers: { 'every/basic': answer } })
    const open = vi.fn()
    await startToday(open)
    expect(open).not.toHaveBeenCalled()
  },
)
