import { expect, test } from 'vitest'
import { context, origin, page, shown, tap, visible } from './phone'

/** Taps a button of a notice in the exam room, once the notice has faded in. */
async function answer(text: string) {
  await visible(text).last().waitFor()
  await page.waitForTimeout(500)
  await tap(text)
}

test('a newcomer follows a group’s link, signs up, takes the exam and gets a poster with the score', async () => {
  // The user's avatar fails to load. The poster has to be finished all the same, with the app's default avatar.
  await context.route('**/files/drawn/avatar/**', route => route.abort())
  await page.goto(`${origin}/#/pages/subscribe/model?cid=1&gid=21`)
  await page.getByRole('checkbox').tap()
  await tap('微信登录')
  await tap('允许（新用户）')
  await page.getByPlaceholder('请输入你的手机号').fill('13712345678')
  await page.getByPlaceholder('请输入你的验证码').fill('123456')
  await tap('立即绑定')
  await expect.poll(shown).toContain('/project/project')
  await tap('初级护师')
  await tap('确定')
  await expect.poll(shown).toBe('#/pages/subscribe/model?cid=1&gid=21')

  await tap('手机端（人机模拟）入口')
  await tap('进入考试')
  await page.getByPlaceholder('请输入姓名').fill('王小护')
  expect(await page.getByPlaceholder('请输入手机号').inputValue()).toBe('13712345678')
  await page.getByRole('checkbox').filter({ visible: true }).tap()
  await tap('保存')
  await page.getByText('报考信息', { exact: true }).waitFor({ state: 'hidden' })
  await tap('进入考试')
  for (const button of ['自动填写', '登录', '确认', '开始考试', '知道了']) await tap(button)
  await answer('知道了')
  await page.locator('.options button').first().tap()
  for (const button of ['交卷', '我要交卷', '确认']) await answer(button)

  const poster = page.getByAltText('成绩单')
  await poster.waitFor()
  const link = shown()
  expect(link).toMatch(/exam_result\?exam_id=\d+&gid=21/)
  // These words ask the user to save the poster by a long press. A press on the words has to reach the poster, too.
  const words = (await page.getByText('长按保存成绩单').boundingBox())!
  const pressed = () =>
    page.evaluate(
      ([x, y]) => document.elementFromPoint(x!, y!)?.getAttribute('alt'),
      [words.x + words.width / 2, words.y + words.height / 2],
    )
  await expect.poll(pressed).toBe('成绩单')

  await page.goBack()
  await expect.poll(() => page.locator('.frame:visible').innerText()).toMatch(/\d+分\s+查看考试结果/)
  await tap('查看考试结果')
  await expect.poll(shown).toBe(link)
})
