import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'

test('a reward counts as claimed by the second try, too', async () => {
  let isOffline = true
  const reward = {
    id: 4,
    title: '邀请1位好友',
    type: 1,
    name: '口诀',
    image: '',
    finish_num: 2,
    people_num: 1,
  }
  const page = await openPage('/pages/share/share_get', {
    answers: {
      'invite/gift': { lists: [{ ...reward, status: 1, object_type: 1, object_ids: 9 }], total_page: 1 },
      'invite/receive_action': () => (isOffline ? 'offline' : {}),
    },
  })
  const claim = () => page.tap('.sheet .submit')
  await page.tap('立即领取')
  await claim()
  page.dialog()!.answer('ok')
  await page.settle()
  expect(page.find('已领取')).toBeUndefined()
  isOffline = false
  await claim()
  expect(page.toast()).toBe('领取成功!')
  expect(page.find('已领取')).toBeTruthy()
})
