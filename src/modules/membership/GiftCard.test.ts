import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test.each([
  ['missing', null],
  ['refused', { code: 0 }],
  ['slow', () => new Promise(() => {})],
])('a waiting gift opens though its code is %s', async (_, code) => {
  const { tap, find } = await openPage('/pages/me/me', {
    answers: { 'home/center': { info: {}, welfare: { title: '礼包' } }, 'base/qrcode': code },
  })
  await tap('立即激活')
  expect(find('扫描进群立即激活使用')).toBeDefined()
})
