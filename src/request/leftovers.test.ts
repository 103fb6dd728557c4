/*
 * Checks who can read a stored value as sessions change. `signIn` writes the `user` record, from
 * which `leftover` works out the owner at each store and read, so the order of sign-ins and stores
 * decides the results. The tests share one `storage`, which is therefore cleared after each.
 */
import { afterEach, expect, test } from 'vitest'
import { storage } from '@/runtime/storage'
import { isNumeric, isText, listOf, recordWith } from '@/utils/shapes'
import { clearDevice, leftover } from './leftovers'
import { endSession, forgetOthers } from './session'

afterEach(() => storage.clear())

const signIn = (token: string, id?: number) => storage.set('user', { token, id })

test('only the user who stored a value can read it, and `take` deletes it', () => {
  const seat = leftover('seat', isText)
  signIn('a', 1)
  seat.store('12')
  expect([seat.read(), seat.take(), seat.take()]).toEqual(['12', '12', undefined])

  seat.store('13')
  endSession()
  expect(seat.read(), 'the session has ended').toBe('13')
  forgetOthers(1)
  signIn('a2', 1)
  // The token differs, but when both owners have an id, only the ids are compared.
  expect(seat.read(), 'the same user again').toBe('13')
  signIn('b', 2)
  expect(seat.read()).toBeUndefined()
  // Without an id, the sessions are compared: the hash of `a` is 7 * 31 + 97 = 314, that of `b` is
  // 315.
  signIn('b')
  expect(seat.read(), 'another one, known by the session alone').toBeUndefined()
  seat.store('14')
  signIn('b', 2)
  expect(seat.read(), 'the id is known later').toBe('14')
})

test('a value that a guest has stored can be read after signing in only with `forNext`', () => {
  const [own, way] = [leftover('own', isText), leftover('way', isText, { forNext: what => what === 'x' })]
  for (const { store } of [own, way]) store('x')
  expect([own.read(), way.read()]).toEqual(['x', 'x'])
  signIn('a', 1)
  expect([own.read(), way.read()]).toEqual([undefined, 'x'])
  way.store('y')
  // `y` was stored by a signed-in user, not by a guest, so `forNext` isn't even asked.
  signIn('b', 2)
  expect(way.read()).toBeUndefined()
})

test('with `inTab`, other browser tabs can’t read a value, and `storage.clear` keeps it', () => {
  const way = leftover('tabs_way', isText, { inTab: true })
  way.store('x')
  storage.clear()
  expect(way.read()).toBe('x')
  // Each tab has its own `sessionStorage`, so emptying it stands in for opening another tab.
  sessionStorage.clear()
  expect(way.read(), 'in another tab').toBeUndefined()
})

test.each([[{}], [[{ id: 'x' }]], [[null]], ['[]'], [null]])('stored %j is not read as a list', stored => {
  const list = leftover('list', listOf(recordWith<{ id: number }>({ id: isNumeric })))
  storage.set('list', stored)
  expect(list.read()).toBeUndefined()
  // Written without an owner, so it counts as the current user's, and the text `7` comes back
  // unconverted.
  storage.set('list', [{ id: '7' }])
  expect(list.read(), 'of a former version').toEqual([{ id: '7' }])
})

test.each(['open_payments', 'posted_orders'])(
  '%s, which keep a user from paying twice, stay while another user is signed in; other data is deleted',
  key => {
    const payments = leftover(key, isText)
    const seat = leftover('seat', isText)
    const userIs = (id: number) => {
      forgetOthers(id)
      signIn(`of ${id}`, id)
    }
    userIs(1)
    payments.store('of the first')
    seat.store('12')
    endSession()
    clearDevice()
    userIs(2)
    expect([payments.read(), seat.read()]).toEqual([undefined, undefined])
    // With the key `open_payments`, this goes to `open_payments.2`, so the first user's record
    // under `open_payments.1` isn't overwritten.
    payments.store('of the second')
    endSession()
    userIs(1)
    expect([payments.read(), seat.read()]).toEqual(['of the first', undefined])
    expect(Object.keys(localStorage).filter(name => !name.includes(key) && !name.includes('user'))).toEqual(
      [],
    )
  },
)
