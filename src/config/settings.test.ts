/*
 * Checks how the second server's address follows from the environment.
 */
import { afterEach, expect, test, vi } from 'vitest'

afterEach(() => {
  vi.unstubAllEnvs()
})

test.each([
  ['', '', '/second'],
  ['https://api.example', '', 'https://api.example/second'],
  ['https://api.example', 'https://old.example', 'https://old.example'],
])('main server "%s", second server set to "%s": its address is %s', async (main, second, host) => {
  vi.stubEnv('VITE_API_HOST', main)
  vi.stubEnv('VITE_SECOND_HOST', second)
  // The settings are computed once, when their module loads, so each case needs a fresh copy.
  vi.resetModules()
  expect((await import('./settings')).settings.secondHost).toBe(host)
})
