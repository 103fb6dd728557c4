/*
 * Shares a locked chapter, opens its link as a friend, and checks after a reload that the chapter
 * is unlocked.
 */
import { expect, test } from 'vitest'
import { context, open, page } from './phone'

test('a free chapter is unlocked after the user has shared its link and a friend has opened it', async () => {
  const chapter = page.getByRole('button', { name: '第三章 呼吸系统疾病的护理' })
  await open('/pages/free/more?id=105')
  await expect.poll(() => chapter.innerText()).toContain('分享解锁')
  await chapter.tap()
  await page.getByText('微信好友').tap()
  // Cuts the link out of the text around it: from "http" to the next white space.
  const [link] = (await page.getByText('/#/pages/free/free?').innerText()).match(/http\S+/)!

  // A page made by the browser itself gets a new context, so the friend shares no storage with the
  // user.
  const friend = await context.browser()!.newPage()
  await friend.goto(link)
  await friend.getByText('精选题库').waitFor()
  await friend.close()

  await page.reload()
  await expect.poll(() => chapter.innerText()).toContain('已解锁')
})
