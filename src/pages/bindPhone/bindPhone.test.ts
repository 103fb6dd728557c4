import { expect, test, vi } from 'vitest'
import { wayBack } from '@/request/session'
import { pressBack } from '@/runtime/backKey'
import { push } from '@/runtime/stack'
import { held } from '../../../tests/held'
import { emptyPages, openPage } from '../../../tests/openPage'

const info = { token: 'bound', id: 7, nickname: '新同学', avatar: '', mobile: '13900139000' }
const phoneField = 'input[type=tel]'
const codeField = 'input[autocomplete=one-time-code]'

test('the next SMS code can be asked for after 60 real seconds, even if the phone slept meanwhile', async () => {
  vi.useFakeTimers()
  const answers: Record<string, unknown> = { 'authorize/sms': { code: 0, msg: '稍后再试' } }
  const page = await openPage('/pages/bindPhone/bindPhone', { answers })
  for (const wrong of ['', '12900139000', '1390013900', '113900139000', '1390013900a']) {
    await page.type(phoneField, wrong)
    await page.tap('获取验证码')
    expect(page.toast()).toBe('请输入正确手机号')
  }
  expect(page.sent('authorize/sms')).toHaveLength(0)

  await page.type(phoneField, ' 139 0013 9000')
  await page.tap('获取验证码')
  answers['authorize/sms'] = { code: 1 }
  await page.tap('获取验证码')
  expect(page.toast()).toBe('验证码已发送')
  expect(page.text()).toContain('59s')
  vi.setSystemTime(Date.now() + 40_000)
  vi.advanceTimersByTime(1000)
  await page.settle()
  expect(page.text()).toContain('18s')
  vi.advanceTimersByTime(19_000)
  await page.settle()
  expect(page.text()).toContain('获取验证码')
  expect(page.sent('authorize/sms').map(({ fields }) => fields)).toEqual([
    { mobile: '13900139000' },
    { mobile: '13900139000' },
  ])
})

test('if the number is taken, the user can type another or ask for a review; binding leads back', async () => {
  vi.useFakeTimers()
  const answers: Record<string, unknown> = { 'authorize/apply': 'offline' }
  const page = await openPage('/pages/bindPhone/bindPhone', { answers })
  wayBack.store('/pages/me/medal')
  await page.tap('立即绑定')
  expect(page.toast()).toBe('请输入手机号')
  await page.type(phoneField, '1390013900')
  await page.tap('立即绑定')
  expect(page.toast()).toBe('请输入验证码')
  await page.type(codeField, '012345')
  await page.tap('立即绑定')
  expect(page.toast()).toBe('请输入正确手机号')
  await page.type(phoneField, '13900139000')
  answers['authorize/mobile'] = { code: 0, msg: '验证码错误' }
  await page.tap('立即绑定')
  expect([page.toast(), page.find('提交申请')]).toEqual(['验证码错误', undefined])
  answers['authorize/mobile'] = { code: 2 }
  await page.tap('立即绑定')
  await page.tap('重新输入')
  for (const field of [phoneField, codeField]) expect(page.find(field)).toHaveProperty('value', '')
  expect(page.top().presses, 'nothing is asked any more').toBe(0)
  await page.type(phoneField, '13900139000')
  await page.type(codeField, '012345')
  await page.tap('立即绑定')

  await page.tap('提交申请')
  expect(page.dialog()?.title).toBe('出错啦！')
  const application = held()
  answers['authorize/apply'] = application.answer
  await page.tap('提交申请')
  await page.tap('提交申请')
  const sent = { method: 'POST', fields: { mobile: '13900139000' } }
  expect(page.sent('authorize/apply')).toMatchObject([sent, sent])
  application.next({ code: 1, msg: '已提交' })
  await page.settle()
  expect([page.toast(), page.top().presses]).toEqual(['已提交', 0])

  answers['authorize/mobile'] = { code: 1, msg: '绑定成功', data: { info } }
  await page.tap('立即绑定')
  await page.tap('立即绑定')
  expect(page.sent('authorize/mobile').map(({ fields }) => fields)).toEqual(
    Array(4).fill({ mobile: '13900139000', code: '012345' }),
  )
  expect(page.storage.get('user')).toEqual(info)
  vi.advanceTimersByTime(1000)
  expect(page.stack()).toEqual(['/pages/me/medal'])
})

test('a number bound to another WeChat account is moved to the new account only after "更换"', async () => {
  const page = await openPage('/pages/bindPhone/newbindphone?lid=l1', {
    user: null,
    storage: { lid: 'l1' },
    answers: {
      'authorize/wechat_mobile': ({ fields }: { fields: { change?: number } }) =>
        fields.change ? { code: 1, msg: '绑定成功', data: { info } } : { code: 2 },
    },
  })
  await page.type(phoneField, '13900139000')
  await page.type(codeField, '123456')
  await page.tap('立即绑定')
  await page.tap('取消')
  expect(page.top().presses).toBe(0)
  await page.tap('立即绑定')
  pressBack()
  await page.settle()
  await page.tap('立即绑定')
  await page.tap('更换')
  expect(page.sent('wechat_mobile').map(({ fields }) => [fields.lid, fields.change])).toEqual([
    ...Array(3).fill(['l1', undefined]),
    ['l1', 1],
  ])
  expect(page.storage.get('user')).toEqual(info)
})

test('a number with 12 digits is refused, not cut; the dialog about a taken number closes only by button', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] })
  const answers: Record<string, unknown> = { 'center/mobile': { code: 2, data: { info: {} } } }
  const page = await openPage('/pages/bindPhone/mybindphone', { answers })
  expect(page.text()).toContain('13800138000')
  await page.tap('更换手机号')
  expect(page.text()).toContain('13800138000')
  await page.type(phoneField, '139001390001')
  await page.tap('获取验证码')
  expect(page.toast()).toBe('请输入正确手机号')
  expect(page.sent('authorize/sms')).toHaveLength(0)

  await page.type(codeField, '123456')
  await page.tap('立即更换')
  expect(page.sent('center/mobile')).toHaveLength(0)
  await page.type(phoneField, '13900139000')
  await page.tap('立即更换')
  await vi.advanceTimersByTimeAsync(1000)
  await page.tap('.van-overlay')
  await vi.advanceTimersByTimeAsync(1000)
  await page.tap('重新输入')
  expect(page.root.querySelector<HTMLInputElement>(phoneField)!.value).toBe('')

  await page.type(phoneField, info.mobile)
  await page.type(codeField, '123456')
  answers['center/mobile'] = { code: 1, data: { info } }
  await page.tap('立即更换')
  await vi.advanceTimersByTimeAsync(1000)
  expect([page.stack(), page.storage.get('user')]).toEqual([['/pages/me/me'], info])
})

test('a user who leaves while a number is being bound gets signed in, but isn’t led to another page', async () => {
  vi.useFakeTimers()
  let arrive = () => {}
  const page = await openPage('/pages/bindPhone/bindPhone', {
    answers: {
      'authorize/mobile': () =>
        new Promise(resolve => {
          arrive = () => resolve({ code: 1, msg: '绑定成功', data: { info } })
        }),
    },
    pages: { ...emptyPages, './pages/bindPhone/bindPhone.vue': () => import('./bindPhone.vue') },
  })
  await page.type(phoneField, '13900139000')
  await page.type(codeField, '123456')
  await page.tap('立即绑定')
  await page.tap('暂不绑定')
  push('/pages/me/medal')
  arrive()
  await page.settle()
  expect(page.storage.get('user')).toEqual(info)
  vi.advanceTimersByTime(1000)
  expect(page.stack()).toEqual(['/pages/index/index', '/pages/me/medal'])
})
