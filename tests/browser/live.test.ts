import { expect, test } from 'vitest'
import { origin, page } from './phone'

const authorizations = async () =>
  ((await (await fetch(`${origin}/__log`)).json()) as { path: string }[]).filter(
    ({ path }) => path === 'live/authorize',
  ).length

test('back from WeChat, one password and one tap book a lesson; the next visit knows its visitor', async () => {
  const before = await authorizations()
  await page.goto(`${origin}/?code=sample-user&state=1#/pages/live/index`)
  await page.getByText('精选资料').waitFor()
  expect(new URL(page.url()).search).toBe('')
  await page.getByPlaceholder('输入密码预约').fill('hushi2027')
  await page.getByText('私密直播预约').tap()
  await page.getByText('长按扫码预约').waitFor()
  await page.getByText('会员卡').waitFor()

  await page.reload()
  await page.getByText('精选资料').waitFor()
  expect(await authorizations()).toBe(before + 1)
  await page.getByText('初级护师 高频考点题库').tap()
  await expect.poll(() => page.url()).toContain('/pages/course_purchase/course?id=104')
  await page.goBack()
  await page.getByText('精选资料').waitFor()
})
