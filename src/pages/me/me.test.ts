import { expect, test, vi } from 'vitest'
import { back } from '@/runtime/stack'
import { openPage } from '../../../tests/openPage'

const info = {
  vip_level: 2,
  nickname: '小林',
  verify_status: 1,
  mobile: '138****8000',
  mobile_full: '13800138000',
  day_num: 42,
}

test('the tab never says more than it knows: a dead network, a gift taken back', async () => {
  const answers: Record<string, unknown> = { 'home/center': 'offline', 'base/qrcode': { qrcode: '/qr.png' } }
  const page = await openPage('/pages/me/me', { answers })
  expect(page.find('.loading')).toBeUndefined()
  expect(page.text()).not.toContain('审核中')

  async function comeBack(answer: unknown) {
    answers['home/center'] = answer
    await page.tap('功能设置')
    back()
    await page.settle()
  }
  await comeBack({ info: { ...info, verify_status: 0 }, welfare: { title: '礼包' } })
  expect(page.text()).toContain('(审核中)')
  expect(page.text()).toContain('礼包')
  for (const welfare of [null, false, '']) {
    await comeBack({ info, welfare })
    expect(page.text()).not.toContain('立即激活')
  }
  expect(page.text()).not.toContain('审核中')
  expect(page.sent('base/qrcode')).toHaveLength(1)
  await comeBack('offline')
  expect(page.text()).toContain('小林')

  const banner = (url: string) => ({ image: '/b.png', url })
  await comeBack({ info: { ...info, vip_level: null }, lists: [banner('/1'), banner('/2')] })
  expect(page.text()).not.toContain('普通用户')
  await comeBack({ info, lists: [banner('/3')] })
  expect(page.root.querySelectorAll('.advert')).toHaveLength(1)
})

test('a banner carries the session of who is signed in now', async () => {
  const page = await openPage('/pages/me/me', {
    pages: {
      './pages/me/me.vue': () => import('./me.vue'),
      './pages/webview/index.vue': () => import('../webview/index.vue'),
    },
    answers: { 'home/center': { info, lists: [{ image: '/b.png', url: 'https://act.example/?id=1' }] } },
  })
  page.storage.set('user', { id: 8, token: 'other' })
  await page.tap('.advert')
  expect(page.storage.get('jump_url')).toBe('https://act.example/?id=1?&code=qaduother')
  expect(page.sent('base/advert_view').map(({ fields }) => fields)).toEqual([{ type: 1 }])
})

test('coins are sold by the app on iPhones alone; a browser there shows what became of them', async () => {
  const agent = vi.spyOn(navigator, 'userAgent', 'get')
  const answers = { 'home/center': { info: { ...info, balance: '30.00' } } }
  const open = async (edition: 'app' | 'web', system: string) => {
    agent.mockReturnValue(system)
    const page = await openPage('/pages/me/me', { edition, answers })
    if (!page.find('.coins')) return undefined
    expect(page.text()).toContain('我的医学币：30.00')
    await page.tap('.coins')
    return page.top().route
  }
  expect(await open('app', 'iPhone')).toBe('pages/recharge/recharge')
  expect(await open('web', 'iPhone')).toBe('pages/rechargeRecord/rechargeRecord')
  expect(await open('web', 'Android')).toBeUndefined()
  agent.mockRestore()
})
