import { afterEach, vi } from 'vitest'
import { closePage } from './openPage'

afterEach(async () => {
  await closePage()
  localStorage.clear()
  vi.useRealTimers()
  vi.restoreAllMocks()
})
