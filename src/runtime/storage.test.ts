/*
 * Checks that `storage` still gives values back when the browser's storage is full, blocked or
 * missing, and that the two editions keep their values apart. Stubs are removed before `clear`
 * runs, so that the cleanup reaches the real `localStorage`.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { setEdition } from '@/config/edition'
import { storage } from './storage'

afterEach(() => {
  vi.unstubAllGlobals()
  storage.clear()
})

test('a value that the full storage refuses lasts until the app ends, and its older value doesn’t come back', () => {
  storage.set('jump_url', 'https://a.example')
  const { length } = localStorage
  const refuse = () => expect.fail('full')
  vi.stubGlobal(
    'localStorage',
    new Proxy(localStorage, {
      // Only `setItem` fails, so the old value can still be removed. The other methods are bound
      // to the real store, since they don't work with the proxy as `this`.
      get: (store, name) => (name === 'setItem' ? refuse : Reflect.get(store, name).bind(store)),
    }),
  )
  storage.set('jump_url', 'https://b.example')
  expect(storage.get('jump_url')).toBe('https://b.example')

  vi.unstubAllGlobals()
  expect([length, localStorage.length]).toEqual([1, 0])
  storage.set('jump_url', 'https://c.example')
  expect(storage.get('jump_url')).toBe('https://c.example')
  // This bypasses `storage`: a copy of the value left in memory would still be found by the next
  // `get`.
  localStorage.clear()
  expect(storage.get('jump_url')).toBeUndefined()
})

test.each([
  ['refuses it', () => vi.stubGlobal('localStorage', new Proxy({}, { get: () => expect.fail('refused') }))],
  ['has none', () => vi.stubGlobal('localStorage', null)],
])('the app remembers values even without storage: the browser %s', (_, close) => {
  close()
  expect(storage.get('user')).toBeUndefined()
  const user = { token: 'T' }
  storage.set('user', user)
  storage.set('page', '/pages/me/me')
  // The stored value is JSON text, so this change doesn't reach it.
  user.token = 'changed'
  expect(storage.get('user')).toEqual({ token: 'T' })
  storage.remove('page')
  expect(storage.get('page')).toBeUndefined()
  storage.clear()
  expect(storage.get('user')).toBeUndefined()
})

test('the phone app and the web edition each remember their own signed-in user', () => {
  setEdition('web')
  storage.set('user', { token: 'W' })
  setEdition('app')
  expect(storage.get('user')).toBeUndefined()
  storage.clear()
  setEdition('web')
  expect(storage.get('user')).toEqual({ token: 'W' })
})
