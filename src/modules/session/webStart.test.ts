import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

const main = { id: 7, nickname: '小林', avatar: '/a.png' }
const other = { token: 'other', id: 8, nickname: '阿美' }

test.each([
  ['a new visitor', null, {}, '&code=qadunew', { token: 'new', ...main }],
  [
    'another user',
    other,
    { taken_token: 'older' },
    '?&code=qadunew&avatar=/b.png&id=9',
    { token: 'new', ...main },
  ],
  ['the same user', { ...other, token: 'new' }, {}, '&code=qadunew', { ...other, token: 'new' }],
  ['a reload after someone else signed in', other, { taken_token: 'new' }, '&code=qadunew', other],
  ['a link of a guest', other, {}, '&code=qadu', other],
  ['an authorization code of WeChat', other, {}, '&code=071new', other],
])('%s', async (_, user, storage, carried, expected) => {
  const page = await openPage(`/pages/me/help_center?id=5${carried}`, {
    edition: 'web',
    user,
    storage,
    answers: { 'center/main': { info: main }, 'base/problem': { tops: [], lists: [] } },
  })
  expect(page.storage.get('user')).toEqual(expected)
})

test('what the pages kept for one user never meets the next', async () => {
  const kept = async (code: string) => {
    const page = await openPage(`/pages/me/help_center?code=qadu${code}`, {
      edition: 'web',
      user: other,
      storage: { recordList: [{ current: 0 }] },
      answers: { 'center/main': { info: main }, 'base/problem': { tops: [], lists: [] } },
    })
    return page.storage.get('recordList')
  }
  expect(await kept('other')).toEqual([{ current: 0 }])
  expect(await kept('new')).toBeUndefined()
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
