import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

const main = { id: 7, nickname: '小林', avatar: '/a.png' }
const other = { token: 'other', id: 8, nickname: '阿美' }

test.each<
  [string, { user: object | null; carried: string; expected: object; taken?: string; insideApp?: true }]
>([
  ['a new visitor', { user: null, carried: '&code=qadunew', expected: { token: 'new', ...main } }],
  [
    'another user of the app',
    {
      user: other,
      taken: 'older',
      insideApp: true,
      carried: '?&code=qadunew&avatar=/b.png&id=9',
      expected: { token: 'new', ...main },
    },
  ],
  ['a stranger’s link', { user: other, carried: '&code=qadunew&id=9', expected: other }],
  [
    'the same user, who has a new name',
    {
      user: { ...other, token: 'new', level: 2 },
      carried: '&code=qadunew&nickname=阿丽&avatar=',
      expected: { ...other, token: 'new', level: 2, nickname: '阿丽' },
    },
  ],
  [
    'a reload after someone else signed in',
    {
      user: other,
      taken: 'new',
      insideApp: true,
      carried: '&code=qadunew',
      expected: { ...main, token: 'other' },
    },
  ],
  ['a link of a guest', { user: other, carried: '&code=qadu', expected: other }],
  ['an authorization code of WeChat', { user: other, carried: '&code=071new', expected: other }],
])('%s', async (_, { user, taken, insideApp, carried, expected }) => {
  const page = await openPage(`/pages/me/help_center?id=5${carried}`, {
    edition: 'web',
    user: user as Record<string, unknown>,
    insideApp,
    storage: { taken_token: taken },
    answers: { 'center/main': { info: main }, 'base/problem': { tops: [], lists: [] } },
  })
  expect(page.storage.get('user')).toEqual(expected)
})

test.each([
  ['a name that was changed in the app reaches its web pages', main, '小林'],
  ['an empty list in place of a record takes no name away', [], '旧名'],
])('%s', async (_, info, nickname) => {
  const page = await openPage('/pages/me/help_center?code=qadunew', {
    edition: 'web',
    insideApp: true,
    user: { ...main, token: 'new', nickname: '旧名' },
    answers: { 'center/main': { info }, 'base/problem': { tops: [], lists: [] } },
  })
  expect(page.storage.get('user')).toEqual({ ...main, token: 'new', nickname })
})

test('what the pages kept for one user never meets the next', async () => {
  const kept = async (code: string) => {
    const page = await openPage(`/pages/me/help_center?code=qadu${code}`, {
      edition: 'web',
      insideApp: true,
      user: other,
      storage: { recordList: [{ current: 0 }] },
      answers: { 'center/main': { info: main }, 'base/problem': { tops: [], lists: [] } },
    })
    return page.storage.get('recordList')
  }
  expect(await kept('other')).toEqual([{ current: 0 }])
  expect(await kept('new')).toBeUndefined()
})

test('after an expired session, what the pages kept waits for its user, and goes when another one comes', async () => {
  const kept = async (id: number) => {
    const page = await openPage('/pages/me/help_center', {
      edition: 'web',
      insideApp: true,
      user: { ...other, id: 7 },
      storage: { video: [{ course_id: 1 }] },
      answers: { 'base/problem': { code: 401 }, 'center/main': { info: { ...main, id: 7 } } },
    })
    expect([page.storage.get('user'), page.storage.get('video')]).toEqual([undefined, [{ course_id: 1 }]])
    const next = await openPage('/pages/me/help_center?code=qadunew', {
      edition: 'web',
      insideApp: true,
      user: null,
      answers: { 'base/problem': {}, 'center/main': { info: { ...main, id } } },
    })
    expect(next.storage.get('user')).toMatchObject({ token: 'new', id })
    return next.storage.get('video')
  }
  expect(await kept(7)).toEqual([{ course_id: 1 }])
  expect(await kept(8)).toBeUndefined()
})

test('the page neither waits for the rest of the record nor speaks of its failure', async () => {
  const page = await openPage('/pages/me/help_center?code=qadunew', {
    edition: 'web',
    user: null,
    answers: { 'center/main': 'offline', 'base/problem': { tops: [{ id: 1, name: '问题1' }], lists: [] } },
  })
  expect(page.text()).toContain('问题1')
  expect(page.dialog()).toBeUndefined()
  expect(page.sent('base/problem')[0]!.headers.authorization).toBe('new')
  expect(page.storage.get('user')).toEqual({ token: 'new' })
})
