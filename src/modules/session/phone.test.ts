/*
 * Tests the cleaning of typed and pasted numbers, first by itself and then in the phone fields of
 * the pages. The last test covers a change of number whose answer got lost.
 */
import { expect, test } from 'vitest'
import { openPage } from '../../../tests/openPage'
import { cleanNumber, cleanPhone } from './phone'

/**
 * Invisible marks for the direction of text, which can surround a copied phone number. `\p{Cf}` in
 * `cleanNumber` matches them.
 */
const [fromLeft, end] = ['\u202D', '\u202C']

test.each([
  ['+86 138 0013 8000', '13800138000'],
  [`${fromLeft}+86 138-0013-8000${end}`, '13800138000'],
  [`${fromLeft}138 0013 8000${end}`, '13800138000'],
  ['\uFEFF138\u00A00013\u20118000\u200E\n', '13800138000'],
  ['+8613800138000', '13800138000'],
  // Only blanks, dashes, invisible characters and +86 are removed. Mistakes stay: the user sees them, and the number is
  // refused when it is submitted.
  ['138001138000', '138001138000'],
  ['+86 1380013800', '1380013800'],
  ['8613800138000', '8613800138000'],
  ['+852 5123 4567', '+85251234567'],
  ['1380013800a', '1380013800a'],
])('a phone field reads %j as %j', (text, number) => {
  expect(cleanPhone(text)).toBe(number)
})

test('an identity number keeps its X, and a 19th character is ignored', () => {
  const number = '32010219900101002X'
  // The length counts after cleaning: 22 characters shrink to 18, which is just allowed.
  expect(cleanNumber(`${fromLeft}320102 19900101 002X${end}`, '', 18)).toBe(number)
  // With 19 characters, the result is the text from before, not the first 18 characters of the new
  // one.
  expect(cleanNumber(`${number}1`, number, 18)).toBe(number)
})

// Each row has the address, the taps that lead to the phone field, the button that submits, and
// the page's own words for a wrong number.
test.each([
  ['/pages/lesson_get_2/lesson_get_2', [], 'button[type=submit]', '请填写正确的手机号码！'],
  ['/pages/lesson_get_3/lesson_get_3', [], 'button[type=submit]', '请填写正确的手机号码！'],
  ['/pages/course_purchase/paySucess?order_id=1', [], 'button[type=submit]', '请填写正确的手机号'],
  ['/pages/setting/setting', ['账号注销', '确定注销'], '.warning .phone ~ button', '请输入正确的手机号'],
  ['/pages/bindPhone/bindPhone', [], '获取验证码', '请输入正确手机号'],
  ['/pages/subscribe/toexam?id=7&gid=3', ['进入考试', '.agree'], '保存', '请确认手机号格式'],
  ['/pages/activity/achievement/teacher', [], '立即上传', '请输入正确手机号'],
])(
  'on %s, a pasted number is cleaned, and one with twelve digits is refused',
  async (url, taps, button, words) => {
    const page = await openPage(url, {
      answers: {
        'scene/tiktok': {},
        'scene/exclusive': { count: 1 },
        'course/pay_success': { info: { type: 0 } },
        'examination/exam': { info: { status: 1 }, lists: [{ id: 1 }] },
        'simulation/personal': { info: { username: '林一' } },
      },
    })
    for (const name of taps) await page.tap(name)
    const field = 'input[type=tel]'
    await page.type(field, `${fromLeft}+86 138-0013-8000${end}`)
    expect(page.find(field)).toHaveProperty('value', '13800138000')
    // The field keeps all twelve digits. `testPhone` wants exactly eleven, so the user gets a
    // message instead of a number cut to somebody else's.
    await page.type(field, '138001138000')
    expect(page.find(field)).toHaveProperty('value', '138001138000')
    // Opening the page has already sent requests, so only the count from here on tells whether the
    // tap sent one.
    const before = page.requests.length
    await page.tap(button)
    expect(page.toast()).toBe(words)
    expect(page.requests).toHaveLength(before)
  },
)

// The typed number is 13900139000 in both cases. `userWithNumber` returns a user only if the
// server reports that same number. With 13800138000 the change didn't arrive, and the stored user
// has to keep the old number.
test.each(['13800138000', '13900139000'])(
  'if the answer is lost, the app takes over the number that the server has: %s',
  async mobile_full => {
    // The change itself gets no answer, but the request that looks up the user's current number
    // does.
    const page = await openPage('/pages/bindPhone/changephone', {
      answers: { 'center/mobile': 'offline', 'home/center': { info: { mobile_full } } },
    })
    await page.type('input[type=tel]', '13900139000')
    await page.type('input[autocomplete=one-time-code]', '123456')
    await page.tap('立即更换')
    expect(page.storage.get('user')).toMatchObject({ mobile: mobile_full })
  },
)
