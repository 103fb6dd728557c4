/*
 * Follows a friend's link to the sign-up page in both of its variants and fills in the form as a
 * user would, with canned server answers. The steps build on each other: the code and the subject
 * must be entered before the final tap, whose single request carries them all.
 */
import { expect, test, vi } from 'vitest'
import { pageFiles } from '@/pageFiles'
import { emptyPages, openPage } from '../../../tests/openPage'

test.each([
  ['/pages/share/register', undefined, '/pages/share/share2'],
  ['/pages/invite/register', 'invite2', '/pages/invite/index'],
])('a sign-up on %s tells the server the inviter and the chosen subject', async (route, path, next) => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  const info = { token: 't', id: 7, nickname: '新同学', avatar: '', mobile: '13900139000' }
  const page = await openPage(`${route}?invite_id=5&lid=l1`, {
    edition: 'web',
    user: null,
    storage: { lid: 'l1' },
    pages: { ...emptyPages, [`.${route}.vue`]: pageFiles[`.${route}.vue`]! },
    answers: {
      'authorize/invite': {
        invite: { nickname: '阿宁', avatar: '/ning.png', mobile: '138****8000' },
        basics: ['初级护师', '主管护师'].map((title, i) => ({ id: 11 + i, title })),
      },
      'authorize/wechat_mobile': { info },
    },
  })
  expect(page.text()).toMatch(/阿宁\s*138\*{4}8000/)
  expect(page.find('[src="/ning.png"]')).toBeDefined()
  // The first number is one digit short, so its tap must send nothing. The one `authorize/sms`
  // request expected below comes from the full number.
  for (const typed of ['1390013900', info.mobile]) {
    await page.type('input[type=tel]', typed)
    await page.tap('获取验证码')
  }
  expect(page.sent('authorize/sms')).toMatchObject([{ method: 'POST', fields: { mobile: info.mobile } }])
  await page.type('input[autocomplete=one-time-code]', '123456')
  for (const tapped of ['我的学科', '主管护师', '确认', '立即绑定']) await page.tap(tapped)
  expect(page.find('button.row b')?.textContent).toBe('主管护师')
  // `invite_id` is still text from the address, but `basic_type` is a number: 主管护师 has index 1, so
  // its id is 11 + 1 = 12.
  expect(page.sent('authorize/wechat_mobile').map(({ fields }) => fields)).toEqual([
    { lid: 'l1', invite_id: '5', basic_type: 12, path, mobile: info.mobile, code: '123456' },
  ])
  await vi.advanceTimersByTimeAsync(2000)
  expect(page.stack().at(-1)).toBe(next)
})
