import { expect, test, vi } from 'vitest'
import { push } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const kept = { token: 'kept', id: 8, nickname: '阿美', mobile: '13900139000' }

test.each([
  [1, '注销当前手机号账户：'],
  [2, '注销新输入手机号账户：'],
])('the chosen account is cancelled, and only once: type %i', async (type, choice) => {
  vi.useFakeTimers()
  const clash = { mobile: '13800138000', input_mobile: '13900139000', sms_code: '012345' }
  const answers: Record<string, unknown> = {
    'home/center': { info: { nickname: '小林同学' } },
    'center/mobile': { code: 2, data: { info: clash } },
    'center/logout': 'offline',
  }
  const page = await openPage('/pages/me/me', { answers })
  push('/pages/bindPhone/changephone')
  await page.settle()
  await page.type('input[type=tel]', clash.input_mobile)
  await page.type('input[autocomplete=one-time-code]', clash.sms_code)
  await page.tap('立即更换')
  await page.tap('自主注销')
  await page.tap('取消')
  expect(page.top().route).toBe('pages/bindPhone/changephone')
  await page.tap('自主注销')
  await page.tap(choice + clash[type === 1 ? 'mobile' : 'input_mobile'])
  expect(page.find('[aria-pressed=true]:has(.van-icon)')?.textContent).toContain(choice)
  await page.tap('确定注销')

  await page.tap('.warning button')
  expect(page.storage.get('user')).toMatchObject({ token: 'sample-user' })
  answers['center/logout'] = { code: 1, msg: '注销成功', data: { info: kept } }
  answers['home/center'] = { info: { nickname: kept.nickname } }
  await page.tap('.warning button')
  await page.tap('.warning button')
  expect(page.sent('center/logout').map(({ fields }) => fields)).toEqual(
    Array(2).fill({ mobile: clash.input_mobile, code: clash.sms_code, type }),
  )
  expect(page.storage.get('user')).toEqual(kept)

  vi.advanceTimersByTime(1500)
  await page.settle()
  expect(page.stack()).toEqual(['/pages/me/me'])
  expect(page.root.textContent).toContain(kept.nickname)
  expect(page.root.textContent).not.toContain('小林同学')
})

test.each([
  ['the other account is gone', 2, { mobile_full: '13900139000' }, '/pages/me/me'],
  ['the user’s own account is gone', 1, undefined, '/pages/login/login'],
])('if the answer to a cancellation is lost, the page finds out that %s', async (_, type, info, end) => {
  vi.useFakeTimers()
  const signedOut = { code: 401 }
  let isDone = false
  const page = await openPage('/pages/bindPhone/logout', {
    storage: {
      logoutInfo: { mobile: '13800138000', input_mobile: '13900139000', sms_code: '012345' },
    },
    answers: {
      'home/center': () => (info ? { info } : signedOut),
      'center/logout': () => {
        if (isDone) return info ? { code: 0, msg: '该手机号没有其他账号' } : signedOut
        isDone = true
        return 'offline'
      },
    },
  })
  if (type === 2) await page.tap('注销新输入手机号账户：13900139000')
  await page.tap('确定注销')
  await page.tap('.warning button')
  expect(page.dialog(), 'what was done says nothing of the network').toBeUndefined()
  vi.advanceTimersByTime(1500)
  await page.settle()
  expect([page.stack().at(-1), page.storage.get<{ mobile: string }>('user')?.mobile]).toEqual([
    end,
    info?.mobile_full,
  ])
})
